// The window of rankings, with three tabs: the player's league, players by their cups, and clubs.
#include "game/api/ClubRoutes.h"
#include "game/api/RankRoutes.h"
#include "game/core/signal/Money.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/RankDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/social/LeagueBoardView.h"
#include "game/social/RankBoardView.h"
#include "game/social/RowBubble.h"
#include "game/social/SocialSamples.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/TabBar.h"

using namespace engine;

namespace game {

namespace {

constexpr ERankType kTabs[] = {ERankType::Ladder, ERankType::NormalTournament, ERankType::Club};
constexpr int kClubTab = 2;
static_assert(kTabs[kClubTab] == ERankType::Club);

const char* RankNameOf(ERankType type) { // for the log
    constexpr const char* kNames[] = {"Ladder", "HitPin", "NormalTournament", "Club"};
    static_assert(int(ERankType::Ladder) == 0 && int(ERankType::Club) == std::ssize(kNames) - 1);
    return kNames[int(type)];
}

}

class RankWindow final : public WindowBase {
public:
    static void FillSample() {
        Player().tag = 1;
        Ranks().UpdateRankData(SampleRankings());
    }

    void OnCreate() override {
        tabs->chosen.Connect(this, [this](int tab) {
            currentRankType = kTabs[std::size_t(tab)];
            RefreshView();
        });
        const RankTap tapped = [this](const PlayerRankData& data, Object& row) { OnTapped(data, row); };
        league->tapped = tapped;
        board->tapped = tapped;
        league->timeOver.Connect(this, &RankWindow::Ask);
        board->timeOver.Connect(this, &RankWindow::Ask);
        board->claims.Connect(this, &RankWindow::Claim);
    }

private:
    void OnEnterBegin(const std::any&) override {
        subscriptions.Clear();
        subscriptions.Add<EGameEvent::OnChangeAvatar>(this, &RankWindow::RefreshView);
        subscriptions.Add<EGameEvent::OnChangeNation>(this, &RankWindow::OnChangeNation);
        subscriptions.Add<EGameEvent::ChangeLanguage>(this, &RankWindow::RefreshView);
        subscriptions.Add<EGameEvent::ServerChangedLanguage>(this, &RankWindow::Ask);
        RefreshView(); // with what is known, until the server has answered
        Ask();
    }
    void OnLeaveBegin() override { subscriptions.Clear(); }

    // ---- the server's rankings

    void Ask() {
        if (Player().seasonUpdateRemain.IsOver())
            NetworkManager::GetSeasonInfo({}); // may bring the reward for the season that has ended
        NetworkManager::GetRankDataRequest(WhileShown(&RankWindow::OnAnswer));
    }
    void OnAnswer(EErrorCode code, const std::string&) {
        constexpr float kSecondsAfterFailure = 3;
        again.Stop();
        if (code == EErrorCode::None) return ShowRanking(true);
        LogError("get rank data error: ", int(code));
        const bool isOutOfDate = Ranks().GetRankRemainTime(currentRankType) <= 0;
        if (isOutOfDate) again = CallAfter(*this, kSecondsAfterFailure, WhileShown(&RankWindow::Ask));
    }
    void OnChangeNation() {
        RefreshView();
        Ask();
    }

    // ---- what is shown

    void RefreshView() { ShowRanking(false); }
    void ShowRanking(bool isNew) { // `isNew`: it has just come from the server
        ShowClubDot();
        const bool isLeague = currentRankType == ERankType::Ladder && Player().IsInLeague();
        const RankData* shown = Ranks().GetRankData(currentRankType);
        league->Owner().SetActive(shown && isLeague);
        board->Owner().SetActive(shown && !isLeague);
        waiting->SetActive(!shown);
        if (!shown) {
            if (isNew)
                LogError("Get rank data ", RankNameOf(currentRankType), " error"); // the answer lacks it
            return;
        }
        const double secondsLeft = Ranks().GetRankRemainTime(currentRankType);
        if (isLeague)
            league->Show(*shown, secondsLeft, isNew);
        else
            board->Show(*shown, secondsLeft);
    }
    void ShowClubDot() {
        const RankData* clubs = Ranks().GetRankData(ERankType::Club);
        tabs->ShowDot(kClubTab, clubs && clubs->awardStatus == 1); // an award waits
    }

    void OnTapped(const PlayerRankData& data, Object& row) {
        if (!data.playerInfo) return;
        bubble->SetData(*data.playerInfo);
        ShowBesideRow(*bubble, row);
    }

    // Collects the reward for the place of the player's club last season.
    void Claim() {
        Request([](auto reply) { return NetworkManager::ClubRankAwardRequest(std::move(reply)); },
                &RankWindow::OnClaimed, {.answer = GameUtil::IfRefused([this] { Ask(); })});
    }
    void OnClaimed(const std::vector<RewardItem>& items) {
        UIManager::Instance().ShowReward(items, {});
        RaiseMoneyChanged();
        RefreshView();
    }

    ERankType currentRankType = ERankType::Ladder;
    Part<TabBar> tabs{this, "pageTabs"};
    Part<LeagueBoardView> league{this, "leagueBoard"};
    Part<RankBoardView> board{this, "rankBoard"};
    Part<RankPlayerBubble> bubble{this, "bubble"};
    Part<> waiting{this, "waiting"};
    Subscriptions subscriptions;
    TaskHandle again; // asks once more after a failure
};
REGISTER_WINDOW(Rank, RankWindow, Page, "Rank", "排行榜界面")

}
