// Whatever has happened, the game knows at once what a new sign-in would tell.
#include "common/records/DailyChallengeRecords.h"
#include "common/records/InviteRecords.h"
#include "common/tables/ShopTables.h"
#include "game/api/AchievementRoutes.h"
#include "game/api/BattleRequests.h"
#include "game/api/BonusRoutes.h"
#include "game/api/ClubRoutes.h"
#include "game/api/DailyChallengeRoutes.h"
#include "game/api/EquipmentRoutes.h"
#include "game/api/FunPlayRoutes.h"
#include "game/api/InviteRoutes.h"
#include "game/api/LevelRoutes.h"
#include "game/api/ProfileRoutes.h"
#include "game/api/SeasonPassRoutes.h"
#include "game/api/ShopRoutes.h"
#include "game/api/TournamentRoutes.h"
#include "game/api/WheelRoutes.h"
#include "game/data/Sync.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/WheelDataKeeper.h"
#include "game/data/managers/TokenManager.h"
#include "server/rules/Belongings.h"
#include "server/rules/MatchResults.h"
#include "server/rules/Matches.h"
#include "server/store/Route.h"
#include "tests/game/play/DamagedFiles.h"
#include "tests/game/play/PlayTest.h"
#include "tools/stage/Facts.h"

using namespace engine;
using namespace game;

namespace {

class SameAfterSignInTest : public PlayTest {
protected:
    SameAfterSignInTest() : PlayTest(StageServers::Outside::Nobody, 20) { Rest(); }

    static void Rest() {
        constexpr float kAsksLater = 3; // seconds: achievements
        Go(kAsksLater);
        ComeToRest();
    }
    static void SignInAndRest() {
        SignInToLobby();
        Rest();
    }
    static std::string ChangedBySignIn() {
        Rest();
        const auto known = KnownFacts();
        SignInAndRest();
        return Difference(known, KnownFacts());
    }
};

}

TEST_F(SameAfterSignInTest, WhateverThePlayerDoes) {
    const std::string other = Friends().friendList.at(0).userId;
    const auto& offers = Tables().GetAllData<ShopData>();
    const auto offer = std::ranges::find(offers, ShopItemType::Material, &ShopData::shopItemType);
    ASSERT_NE(offer, offers.end());
    const int material = offer->id; // each sign-in reads the tables anew
    const struct {
        const char* route;
        std::function<void()> act;
    } deeds[] = {
        {"UploadCheckpoint", [] { NetworkManager::PassLevelRequest(0, true, 60, {}); }},
        {"ShopBuyMaterial", [=] { NetworkManager::BuyShopMaterial(material, 1, {}); }},
        {"ShopUnlockBox",
         [] { NetworkManager::GetShopBox(Shop().shopBoxList().at(0).id, EGetShopBoxMethod::GetOne, {}); }},
        {"EquipmentUpLevel",
         [] { NetworkManager::NewEquipLevelUp(Equipment().GetBallUpgradeItem()->uuid, {}); }},
        {"CreateClub", [] { NetworkManager::CreateClubRequest({.clubName = "Night Owls"}, {}); }},
        {"UserUpdateHeadPic", [] { NetworkManager::ChangeAvatarRequest(7, {}); }}, // the club shows it, too
        {"UserUpdateNation", [] { NetworkManager::ChangeNationRequest(3, {}); }},
        {"OpenClubFreeBox", [] { NetworkManager::OpenClubFreeBoxRequest(true, {}); }},
        {"InviteGift", [=] { NetworkManager::SendInviteInfoRequest(EFrendAwardType::Present, other, {}); }},
        {"SettleDailyChallenge",
         [] {
             NetworkManager::StartDailyChallenge(true, [](auto, const auto& begun, auto&) {
                 NetworkManager::SettleDailyChallenge(true, 0, begun->matchId, {});
             });
         }},
        {"FunplayUploadResult",
         [] {
             constexpr auto kMode = FunPlayType::drunkBowling;
             NetworkManager::StartFunPlay(kMode,
                                          [](auto...) { NetworkManager::UploadFunPlayResult(kMode, 0, {}); });
         }},
        {"MatchEnterTournament", [] { NetworkManager::EnterTournamentRequest(false, {}); }},
        {"SpinReceive",
         [] {
             const auto& wheel = *Module<WheelDataKeeper>::Instance()->freeWheelInfo;
             NetworkManager::SpinWheel(wheel.wheelUuid, EWheelSpinType::Free, {});
         }},
        {"AchievementReceive",
         [] {
             const int id = Achievements().AccomplishedAchievements().at(0).id;
             NetworkManager::GetAchievementReward(id, false, {});
         }},
        {"TokenAward", [] { NetworkManager::TokenAwardRequest(Pass().GetTokenData(), {}); }},
        {"RewardReceiveDailyReward", [] { NetworkManager::GetSevenDayReward(false, {}); }},
    };
    std::set<std::string_view> done;
    const Connection answers =
        server::DirectServers::answered.Add([&](const server::Route& route, EErrorCode status) {
            if (status == EErrorCode::None) done.insert(route.key);
        });
    for (const auto& [route, act] : deeds) {
        act();
        EXPECT_EQ(ChangedBySignIn(), "") << route;
        EXPECT_TRUE(done.contains(route)) << route;
    }
}

// The first one opens a hall and a league, which a few defeats don't cost.
TEST_F(SameAfterSignInTest, MatchesThatEndWithTheGameOrWithoutIt) {
    server::Store& store = servers->Now().store;
    OnServer([](server::Visit& visit) { visit.Mine<server::Profile>().eloScore = 590; });
    SignInAndRest();
    for (const bool isHeard : {false, true}) {
        const int rating = Player().eloScore;
        const auto other = ParseNumber<server::PlayerId>(Friends().friendList.at(0).userId).value();
        const server::MatchPlan plan = server::EnterMatch(store, Me(), {}, other, {});
        const int seat = plan.SeatOf(Me());
        const auto results = server::SettleMatch(store, plan, {.winner = seat}, MatchProgress(plan.rounds));
        store.database.Run("DELETE FROM state WHERE topic = 'last match'"); // a sign-in opens its cards
        if (isHeard) {
            Match().InitializeMatch(EMatchType::Solo, {}, 0, Equipment().useEquipBallList);
            Player().ConsumeCoin(plan.fee);
            BattleRequests::StoreOnlineResult(results[std::size_t(seat)]);
        } else {
            Sync::Ask();
        }
        EXPECT_EQ(ChangedBySignIn(), "") << isHeard;
        EXPECT_GT(Player().eloScore, rating);
    }
}

TEST_F(SameAfterSignInTest, AMatchOnALaneThatCantBeBuilt) {
    Match().InitializeMatch(EMatchType::Solo, {}, 0, Equipment().useEquipBallList);
    UIManager::Instance().ShowWindow(EWindow::MatchSearch);
    {
        const DamagedFiles halls("Scene/Hall/");
        UntilShown(EWindow::MainPage);
    }
    EXPECT_EQ(ChangedBySignIn(), "");
}
