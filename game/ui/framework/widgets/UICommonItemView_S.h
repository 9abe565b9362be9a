// A small cell for one reward.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class UICommonItemView_S final : public View {
public:
    void SetCurrency(CurrencyType type, std::int64_t num);
    void SetCard(int qualityId, int num);
    void SetFragment(int qualityId, int num);
    void SetChest(int boxId, int num);
    void SetOwned(bool owned);
    void SetRewardItem(const RewardItem& reward);
    void SetRewardItem(EItemType type, int numOrId);

private:
    void Show(const engine::Assets::Sprite& picture, const std::string& text);
    void SetEquip(int id);

    Part<engine::Image> icon{this, "icon"};
    Part<engine::Text> nameTxt{this, "name"};
    Part<> ownSign{this, "owned", Optional};
};

}
