#include "common/records/ClubRecords.h"
#include "game/api/ClubRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/api/MailRoutes.h"
#include "game/api/MatchRoutes.h"
#include "game/api/ShopRoutes.h"
#include "game/api/WheelRoutes.h"
#include "tests/game/api/RouteFixture.h"

#include <gmock/gmock.h>

using testing::IsEmpty;
using testing::SizeIs;

namespace game {
namespace {

// Replies that change more, or less, than their records say.
class RepliesTest : public RouteFixture {
protected:
    RepliesTest() {
        for (const char* key : {"BattleSettleScore", "Challenge", "ClubOperation", "InboxDeleteEmail",
                                "MatchPlayer", "ShopUnlockBox", "SpinReceive"})
            Session::routeDict[key] = std::string("http://server/") + key;
        Write<ShopData>("Shop", {{.id = 1, .costType = CostType::Cash, .cost = 10, .tenPrice = 90}});
        Write<EloData>("Elo", {{.id = 1, .sceneId = 1, .round = 3}});
        Write<SceneConfigData>("SceneConfig", {{.id = 1, .scenePath = "hall"}});
        Write<GlobalConfigData>("GlobalConfig", {{}});
        EXPECT_TRUE(hub.LoadGameData(0));
        errors.clear();
    }
    const std::vector<RewardItem> coins{{.type = ERewardItemType::Coin, .num = 5}};
};

TEST_F(RepliesTest, ChestsCostWhatTheShopSays) {
    Module<ShopDataKeeper>::Instance()->StoreShopData({.boxInfo = {{.id = 1}}});
    using enum EGetShopBoxMethod;
    struct {
        EGetShopBoxMethod asked, opened;
        EErrorCode code;
        std::int64_t cash, coin;
    } const cases[] = {{GetTen, GetTen, EErrorCode::None, 10, 5},
                       {GetOne, GetOne, EErrorCode::None, 90, 5},
                       {GetOne, GetFreeOne, EErrorCode::None, 100, 5},
                       {WatchAd, WatchAd, EErrorCode::None, 100, 5},
                       {WatchAd, WatchAd, EErrorCode::ChestAdCD, 100, 0}};
    for (auto& test : cases) {
        Player().UpdateCurrencies(0, 100);
        Reply(GetShopBoxResponse{.rewardItems = coins, .adRemainCD = 60, .method = test.opened}, test.code);
        NetworkManager::GetShopBox(1, test.asked, {});
        Run();
        EXPECT_EQ(Player().cash, test.cash);
        EXPECT_EQ(Player().coin, test.coin);
        EXPECT_GT(Module<ShopDataKeeper>::Instance()->GetShopBoxCD(1), 59) << "told even when it is refused";
    }
}

TEST_F(RepliesTest, ASpinAfterTheSubscriptionWinsNothing) {
    int place = 0;
    auto spin = [&] {
        NetworkManager::SpinWheel("w", EWheelSpinType::Free,
                                  [&](EErrorCode, int index, const std::vector<RewardItem>&,
                                      const std::string&) { place = index; });
        Run();
    };
    Reply(WheelSpinResult{.wheelInfo = WheelInfo{.wheelUuid = "new"}, .resultIndex = 3, .rewardItems = coins},
          EErrorCode::SubscriptionEnd);
    spin();
    EXPECT_EQ(Module<WheelDataKeeper>::Instance()->freeWheelInfo->wheelUuid, "new");
    EXPECT_EQ(Player().coin, 0);
    EXPECT_EQ(place, 3);
    Reply(EErrorCode::None);
    spin();
    EXPECT_EQ(place, -1);
}

TEST_F(RepliesTest, AMatchPaysOnceHoweverOftenItsResultComes) {
    MatchInfoKeeper& match = *Module<MatchInfoKeeper>::Instance();
    Reply(MatchResultResponse{.win = true, .soloRewardInfo = MatchRewardInfo{.winScore = 20, .winNum = 100}});
    for (int matches = 1; matches <= 2; matches++) {
        match.matchUuid = std::to_string(matches);
        engine::Handle<IRequest> request(NetworkManager::GetMatchResult(false, {}));
        Run(4);
        EXPECT_GT(received.size(), 2u);
        request->Abort();
        EXPECT_EQ(Player().coin, 100 * matches);
        EXPECT_EQ(Player().eloScore, 20 * matches);
    }
}

TEST_F(RepliesTest, CancellingTooLateStartsTheMatch) {
    const ChallengeResponse accepted{.matchUuid = "m",
                                     .matchConfigId = 1,
                                     .playerInfo = PlayerInfo{.userId = "u2"},
                                     .ballItem = {{.id = 5}},
                                     .pinItem = EquipItem{.id = 6}};
    MatchInfoKeeper& match = *Module<MatchInfoKeeper>::Instance();
    for (auto operation : {ChallengeOperation::ChallengeAccept, ChallengeOperation::ChallengeCancel}) {
        Reply(accepted, EErrorCode::FriendAcceptCancelFailed);
        NetworkManager::ChallengeOperation(operation, "u2", ChallengeType::Friend, {});
        Run();
        EXPECT_EQ(Friends().challengeMatchUuid == "m", operation == ChallengeOperation::ChallengeCancel);
    }
    EXPECT_EQ(match.matchUuid, "") << "not before the other one has come";
    match.InitializeFriendChallenge();
    EXPECT_EQ(match.matchUuid, "m");
    EXPECT_EQ(match.matchType, EMatchType::FriendChallenge);
    EXPECT_EQ(match.opponent->Ball->id, 5);
}

TEST_F(RepliesTest, SomeFailuresBringNews) {
    Reply(ClubOperationResponse{.clubDetail = ClubDetail{}}, EErrorCode::ClubNoApplyData);
    NetworkManager::ClubOperationRequest("u2", EClubOperationType::AllowApply, {});
    Run();
    EXPECT_TRUE(Module<ClubManager>::Instance()->CurClubInfo);

    MailDataKeeper& mail = *Module<MailDataKeeper>::Instance();
    mail.SetMailData({{.uuid = "a"}, {.uuid = "b"}});
    Reply(EErrorCode::ServerInnerError);
    NetworkManager::DeleteMailRequest({"a"}, {});
    Run();
    EXPECT_THAT(mail.GetAllMail(), SizeIs(2)) << "it is still on the server";
}

TEST_F(RepliesTest, AFaultInAKeeperLeavesNobodyWaiting) {
    Reply(MatchResponse{.uuid = "m", .matchConfigId = 99}); // there is no such match
    std::optional<EErrorCode> heard;
    engine::Handle<IRequest> request(
        NetworkManager::MatchRequest([&](EErrorCode code, const std::string&) { heard = code; }));
    Run();
    request->Abort();
    EXPECT_EQ(heard, EErrorCode::Unknow);
}

}
}
