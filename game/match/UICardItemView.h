// A reward card in the result of a match (CardController): it lies face down until it is opened. It only
// shows and reports; CardController asks the server.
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
    engine::Event<UICardItemView&> tapped;
    engine::Event<UICardItemView&, int> priceTapped; // with the price that the player has seen
    int cardIndex = 0;

    void Initialize(int index);                               // shows it face down, blue
    void SetGoldCard(bool opensByVideo);                      // makes it gold after that
    void DisplayCardItem(const RewardItem& reward, bool now); // turns it over; `now`: without any movement
    void SetInteractable(bool canOpen) { reacts = canOpen; }
    void SetOpenMethod(const MatchRewardCostData* cost); // shows its price; null: it has none
    void PointAtPrice();                                 // when a tap on the card itself doesn't open it
    bool IsOpen() const { return isOpen; }               // also while it turns

private:
    void OnClickCard() {
        if (reacts) tapped.Raise(*this);
    }
    void ShowFace(const RewardItem& reward);

    bool reacts = false, isGold = false, isOpen = false;
    engine::TaskHandle shining; // until it does

    Part<engine::Button> card{this, "card", &UICardItemView::OnClickCard};
    Part<engine::Image> back{this, "card"};
    Part<> shine{this, "shine"}, video{this, "video"}, done{this, "done"};
    Part<EquipItemView> item{this, "item"};
    Part<UICostButton> price{this, "price"};
};

}
