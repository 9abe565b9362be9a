// The page of rankings: the player's league, cups and clubs.
#include "game/api/ClubRoutes.h"
#include "game/api/RankRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/Money.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/RankDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/social/RankBoards.h"
#include "game/social/RowBubble.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/TabBar.h"

using namespace engine;

namespace game {

namespace {

constexpr const char* kNames[] = {"Ladder", "HitPin", "NormalTournament", "Club"};
constexpr ERankType kTabs[] = {ERankType::Ladder, ERankType::NormalTournament, ERankType::Club};

std::vector<RankData> SampleRankings() {
    struct Person {
        const char* name;
        int nation, avatar;
    };
    static constexpr Person kPeople[] = {{"Keiko T.", 115, 5},
                                         {"Oyelaran", 165, 11},
                                         {"Sindre", 168, 17},
                                         {"Marlow", 71, 1},
                                         {"Mateo", 10, 8},
                                         {"Wren", 38, 3},
                                         {"Bartholomew the Unbeatable", 78, 12}};
    RankData league{
        .type = ERankType::Ladder, .timeRemain = 2 * 24 * 3600 + 4 * 3600 + 60, .isRiseAble = true};
    for (const Person& person : kPeople) {
        const int place = int(league.rankList.size()) + 1;
        league.rankList.push_back(
            {.rankPos = place,
             .playerInfo = PlayerInfo{.name = person.name,
                                      .userId = place == 4 ? "204118" : std::to_string(place),
                                      .nationId = person.nation,
                                      .avatarId = person.avatar},
             .value = 1800 - 60 * place,
             .promotionType = place <= 3   ? 0
                              : place >= 6 ? 2
                                           : 1,
             .eloCoin = 19000 - 1200 * place,
             .level = 4});
    }
    league.selfData = league.rankList[3];
    RankData cups = league;
    cups.type = ERankType::NormalTournament;
    for (PlayerRankData& entry : cups.rankList) entry.value = 12 - entry.rankPos;
    cups.selfData->value = 8;
    cups.lastTopThreeList.assign(cups.rankList.begin(), cups.rankList.begin() + 3);

    RankData clubs{.type = ERankType::Club, .timeRemain = league.timeRemain, .awardStatus = 1};
    const auto club = [](int place, const char* name, int icon, int nation, int members, int points) {
        PlayerRankData entry{.rankPos = place, .clubInfo = OtherClubDetail(), .value = points};
        entry.clubInfo->clubName = name;
        entry.clubInfo->clubIcon = icon;
        entry.clubInfo->presideCountry = nation;
        entry.clubInfo->membersCount = members;
        entry.clubInfo->maxMembers = 30;
        return entry;
    };
    clubs.rankList = {club(1, "Kingpins", 7, 123, 30, 18220), club(2, "Gutter Gang", 1, 57, 21, 16904),
                      club(3, "Green Lane", 3, 103, 29, 15377), club(4, "Los Bolos", 2, 158, 17, 14015)};
    clubs.lastTopThreeList = {clubs.rankList[0], clubs.rankList[2], clubs.rankList[1]};
    clubs.selfData = club(12, "Night Owls", 6, 71, 24, 12480);
    return {league, cups, clubs};
}

}

class RankWindow final : public WindowBase {
public:
    static void FillSample() {
        Module<UserInfoKeeper>::Instance()->tag = 1;
        Ranks().UpdateRankData(SampleRankings());
    }

    void OnCreate() override {
        tabs->chosen.Connect(this, [this](int tab) {
            currentRankType = kTabs[std::size_t(tab)];
            RefreshView();
        });
        league->tapped =
            board->tapped = [this](const PlayerRankData& data, Object& row) { OnTapped(data, row); };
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
        RefreshView();
        Ask(); // nobody has to wait here for it
    }
    void OnLeaveBegin() override { subscriptions.Clear(); }

    IRequest* Send() {
        constexpr float kPause = 3; // seconds after a failure, while there is nothing new to show
        if (Player().seasonUpdateRemain.IsOver())
            NetworkManager::GetSeasonInfo({}); // which may bring a reward
        return NetworkManager::GetRankDataRequest(
            [isOpen = ThisOpening(), this](EErrorCode code, const std::string&) {
                if (!isOpen()) return;
                again.Stop();
                if (code == EErrorCode::None) return ShowRanking(true);
                LogError("get rank data error: ", int(code));
                if (Ranks().GetRankRemainTime(currentRankType) <= 0)
                    again = CallAfter(*this, kPause, [isOpen, this] {
                        if (isOpen()) Ask();
                    });
            });
    }
    void Ask() { Send(); }
    void OnChangeNation() {
        RefreshView();
        Ask();
    }

    void RefreshView() { ShowRanking(false); }
    void ShowRanking(bool isNew) {
        const bool isLeague = currentRankType == ERankType::Ladder && Player().tag == 1;
        const RankData* shown = Ranks().GetRankData(currentRankType);
        const RankData* clubs = Ranks().GetRankData(ERankType::Club);
        clubs && clubs->awardStatus == 1 ? tabs->ShowDot(2) : tabs->HideDot(2);
        league->Owner().SetActive(shown && isLeague);
        board->Owner().SetActive(shown && !isLeague);
        waiting->SetActive(!shown);
        if (!shown) { // the answer is on its way, or lacks it
            if (isNew) LogError("Get rank data ", kNames[int(currentRankType)], " error");
            return;
        }
        const double left = Ranks().GetRankRemainTime(currentRankType);
        isLeague ? league->Show(*shown, left, isNew) : board->Show(*shown, left);
    }

    void OnTapped(const PlayerRankData& data, Object& row) {
        if (!data.playerInfo) return;
        bubble->SetData(*data.playerInfo);
        ShowBesideRow(*bubble, row);
    }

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
    TaskHandle again;
};
REGISTER_WINDOW(Rank, RankWindow, Page, "Rank", "排行榜界面")

}
