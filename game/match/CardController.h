// What a match leaves besides its score: reward cards to open after a win, and ways to get stronger after a
// defeat.
#pragma once
#include "game/match/CardOpening.h"
#include "game/match/UICardItemView.h"

namespace game {

class CardController final : public View {
public:
    engine::Event<> ready; // the player has opened a card, couldn't, or has no free one

    // Anew, for the result that MatchInfoKeeper holds. Stronger balls are no help against `whyLost`.
    void SetupByMatchType(EMatchType type, const std::string& whyLost = {});
    void Refresh();          // what a subscription changes
    void TryGuideOpenCard(); // to those who haven't opened one yet
    void FinishGuideOpenCard();
    bool HasGuided() const { return hasGuided; } // on this result

    void OnCreate() override;
    void OnUpdate() override;

private:
    void TellWhyNotCounted();
    void ShowTournamentRewards();
    void ShowRows();
    void ShowGoldCard();
    void TellReady(); // unless a free card is still closed
    void ShowLosePanel();
    void RefresRemainCountTxt();
    void ShowPrices();

    const MatchRewardCostData* Price() const; // of the next gold card; null: there is none
    bool OpenByVideo() const;
    const char* GoldHint(const char* byVideo) const;

    void OnClickCard(UICardItemView& card);
    void OnCostOpenCard(UICardItemView& card, int seen);
    void OnOpenCardFinish(UICardItemView& card, const RewardItem& reward);
    void Open(UICardItemView& card, const CardOpening::Try& attempt);

    void OnEquipLevelup();
    void OnGetEquip();

    EMatchType matchType{};
    bool firstOpenCard = false; // the row is blue, and one of its cards is free
    bool wentStraightToGold = false, hasGuided = false;
    bool holdsGood = false; // a card of class B or better is among them
    struct Unanswered {
        UICardItemView* card;
        CardOpening::Try attempt;
    };
    std::optional<Unanswered> unanswered; // made again before any other
    int currentOpenIndex = 0;             // cards opened so far
    double goldAt = 0;                    // when the gold row comes, on the game's clock; 0: not by itself

    Part<> cardPanel{this, "cardPanel"}, row{this, "cards"}, plate{this, "plate"}, hint{this, "hint"},
        contains{this, "contains"}, losePanel{this, "losePanel"}, ballPart{this, "ballPart"},
        chestPart{this, "chestPart"}, friendTip{this, "friendTip"};
    Part<engine::Text> count{this, "plate"}, hintText{this, "hint"}, over{this, "over"},
        containsText{this, "containsText"}, containsLetter{this, "containsCrest"}, ballName{this, "ballName"},
        advice{this, "advice"}, friendTipText{this, "friendTipText"};
    Part<engine::Image> containsCrest{this, "containsCrest"}, ball{this, "ball"};
    Part<engine::Button> levelUp{this, "levelUp", &CardController::OnEquipLevelup},
        getEquip{this, "getEquip", &CardController::OnGetEquip};
    std::vector<UICardItemView*> cards;
};

}
