// A reward card: face down until it is opened.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/MatchTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/widgets/UICostButton.h"

namespace game {

class UICardItemView final : public View {
public:
    engine::Event<UICardItemView&> opened;      // a tap on the card
    engine::Event<UICardItemView&, int> bought; // on its price
    int cardIndex = 0;

    void Initialize(int index);                               // face down, blue
    void SetGoldCard(bool opensByVideo);                      // face down, gold
    void DisplayCardItem(const RewardItem& reward, bool now); // turned over; `now`: it has been already
    void SetInteractable(bool canOpen) { reacts = canOpen; }
    void SetOpenMethod(const MatchRewardCostData* cost); // what opens it without a video; null: nothing
    void PointAtPrice();                                 // where nothing else opens it
    bool IsOpen() const { return isOpen; }               // also while it turns

private:
    void OnClickCard() {
        if (reacts) opened.Raise(*this);
    }
    void ShowFace(const RewardItem& reward);

    bool reacts = false, isGold = false, isOpen = false;

    Part<engine::Button> card{this, "card", &UICardItemView::OnClickCard};
    Part<engine::Image> back{this, "card"};
    Part<> shine{this, "shine"}, video{this, "video"}, done{this, "done"};
    Part<EquipItemView> item{this, "item"};
    Part<UICostButton> price{this, "price"};
};

}
