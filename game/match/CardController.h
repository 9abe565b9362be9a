// The lower part of a match's result (MatchResultWindow.cpp). After a victory, the player opens reward
// cards there. A blue row comes first, of which one card is free, as often as the day allows. Then comes a
// gold row, whose cards cost a video or money. After a defeat, it shows how to get stronger.
#pragma once
#include "game/match/CardOpening.h"
#include "game/match/UICardItemView.h"

namespace game {

class CardController final : public View {
public:
    // No free card is left closed, or it can't be opened. Only after a victory on the ladder is that awaited.
    engine::Event<> ready;

    // Shows what belongs to the result that MatchInfoKeeper holds. `whyLost`: why else than by the score,
    // such as by a lost connection. Then this is said, since stronger balls would be no help.
    void SetupByMatchType(EMatchType type, const std::string& whyLost = {});
    void Refresh();          // what a subscription changes
    void TryGuideOpenCard(); // leads players to their first card, if there is a free one
    void FinishGuideOpenCard();
    void HideTip() { friendTip->SetActive(false); } // that a friend may want another match
    bool HasGuided() const { return hasGuided; }    // on this result
    static bool OffersRestart(); // after a defeat in a cup: the player may have that match again for a video

    void OnCreate() override;
    void OnUpdate() override;

private:
    // ---- which part is shown
    void Reset();
    void ShowTip(const char* key);
    const char* WhyNotCounted() const;

    // ---- after a victory
    void ShowTournamentRewards();
    void ShowRows();
    void ShowBlueCards();
    void ShowGoldCard();
    void ShowPrices();
    void RefresRemainCountTxt();
    void TellReady(); // raises `ready`, unless a free card is still closed
    void RenewFreeCards();

    const MatchRewardCostData* Price() const; // of the next gold card; null: there is none
    bool OpenByVideo() const;                 // a tap on the next gold card shows a video
    const char* GoldHint(const char* byVideo) const;

    // ---- opening
    void OnClickCard(UICardItemView& card);
    void OnClickGoldCard(UICardItemView& card);
    void OnCostOpenCard(UICardItemView& card, int seen);
    void Open(UICardItemView& card, CardOpening::Try attempt);
    void OnOpenCardFinish(UICardItemView& card, const RewardItem& reward);

    // ---- after a defeat
    void ShowLosePanel();
    void OnEquipLevelup();
    void OnGetEquip();

    EMatchType matchType{};
    bool firstOpenCard = false; // the row is blue; else it is gold, or there is none
    bool hasGuided = false;
    bool holdsGood = false; // a ball of class B or better is among the cards
    struct Unanswered {
        UICardItemView* card;
        CardOpening::Try attempt;
    };
    // This card may be open on the server, whose answer got lost. It is asked for again before any other.
    std::optional<Unanswered> unanswered;
    int currentOpenIndex = 0; // how many cards are open, in both rows
    double goldAt = 0;        // when the gold row comes, on the game's clock; 0: not by itself

    Part<> cardPanel{this, "cardPanel"}, row{this, "cards"}, plate{this, "plate"}, hint{this, "hint"},
        contains{this, "contains"}, losePanel{this, "losePanel"}, ballPart{this, "ballPart"},
        chestPart{this, "chestPart"}, friendTip{this, "friendTip"};
    Part<engine::Text> count{this, "plate"}, hintText{this, "hint"}, over{this, "over"},
        containsText{this, "containsText"}, containsLetter{this, "containsCrest"}, ballName{this, "ballName"},
        advice{this, "advice"}, friendTipText{this, "friendTipText"};
    Part<engine::Image> containsCrest{this, "containsCrest"}, ball{this, "ball"};
    Part<engine::Button> levelUp{this, "levelUp", &CardController::OnEquipLevelup},
        getEquip{this, "getEquip", &CardController::OnGetEquip};
    std::vector<UICardItemView*> cards; // child objects, which stay
};

}
