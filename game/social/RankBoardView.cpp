#include "game/social/RankBoardView.h"

#include "engine/scene/Layout.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(RankBoardView)

void RankBoardView::OnCreate() {
    time->ended.Connect(this, [this] { timeOver.Raise(); });
    list->AddKind<RankItemView>(
        "Cell/RankRow",
        [this](RankItemView& row, int index) {
            row.SetData(shown.type, shown.rankList[std::size_t(index)], false);
        },
        [this](RankItemView& row, const PlayerRankData& data) { tapped(data, row.Owner()); });
    selfRankItemView->tell = [this](const PlayerRankData& data) { tapped(data, selfRankItemView->Owner()); };
    for (LastTopPlayerItemView* winner : {first.Get(), second.Get(), third.Get()})
        winner->tell = [this, winner](const PlayerRankData& data) { tapped(data, winner->Owner()); };
}

void RankBoardView::Show(const RankData& ranking, double secondsLeft) {
    shown = ranking;
    time->CountDown(Countdown(secondsLeft));
    list->Show(int(shown.rankList.size()));
    empty->SetActive(shown.rankList.empty());
    ShowOwn();
    ShowWinners();
}

// Below the list: the place of the player, or of their club or nation. A reward waits there even if the
// player has left the club since.
void RankBoardView::ShowOwn() {
    const bool hasAward = shown.type == ERankType::Club && shown.awardStatus == 1;
    own->SetActive(shown.selfData || hasAward);
    selfRankItemView->Owner().SetActive(shown.selfData.has_value());
    formerClub->SetActive(!shown.selfData);
    if (shown.selfData) selfRankItemView->SetData(shown.type, *shown.selfData, true);
    award->Owner().SetActive(hasAward);
    ApplyStyle(selfRankItemView->Owner(), hasAward ? "award-waits" : "award-none");
}

void RankBoardView::ShowWinners() {
    const auto& best = shown.lastTopThreeList;
    const bool isOfNations = shown.type == ERankType::HitPin;
    LastTopPlayerItemView* const winners[] = {first.Get(), second.Get(), third.Get()};
    LastTopNationItemView* const nations[] = {firstNation.Get(), secondNation.Get(), thirdNation.Get()};
    for (std::size_t place = 0; place < std::size(winners); place++) {
        const bool isTaken = place < best.size();
        winners[place]->Owner().SetActive(isTaken && !isOfNations);
        nations[place]->Owner().SetActive(isTaken && isOfNations);
        if (isTaken && isOfNations) nations[place]->SetData(best[place]);
        if (isTaken && !isOfNations) winners[place]->SetData(shown.type, best[place]);
    }
    noWinners->SetActive(best.empty());
}

void RankBoardView::OnTip() {
    const char* term = "rank_info_tip3";
    if (shown.type == ERankType::Club) term = "rank_info_tip2";
    if (shown.type == ERankType::Ladder) term = "rank_info_tip";
    NeedInside<Text>(tipBubble->Owner()).SetText(LocalizeKey::Get(term));
    UIManager::Instance().ShowBubblePopupWindow(*tipBubble);
}

}
