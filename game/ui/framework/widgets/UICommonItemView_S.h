// A small cell for one reward: its picture, and below it how many, or its name.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class UICommonItemView_S final : public View {
public:
    void SetCurrency(CurrencyType type, std::int64_t num);
    void SetCard(int qualityId, int num);     // a ball of that class
    void SetFragment(int qualityId, int num); // shards for balls of that class
    void SetChest(int boxId, int num);
    // An id that no table has leaves the cell as it is.
    void SetRewardItem(const RewardItem& reward);
    void SetRewardItem(EItemType type, int numOrId); // the amount of money, or else the item's id; no shards
    void SetOwned(bool owned);                       // marks it as taken, until the cell shows something else

private:
    void Show(const engine::Assets::Sprite& picture, const std::string& text);
    void SetEquip(int id);

    Part<engine::Image> icon{this, "icon"};
    Part<engine::Text> nameTxt{this, "name"};
    Part<> ownSign{this, "owned", Optional};
};

}
