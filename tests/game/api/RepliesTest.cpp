/*
 * Gives the client prepared replies and checks what its keepers hold afterwards, above all where a
 * refusal still carries news or where a success must not count twice. The fixture loads small
 * tables first. Each test then sets a reply for a route, calls NetworkManager and lets Run bring
 * the answer, and only then looks at the keepers or at what the callback was told.
 */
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
        // One chest costs 10 cash and ten cost 90, so the 100 cash of the chest test become 90 or
        // 10.
        Write<ShopData>("Shop", {{.id = 1, .costType = CostType::Cash, .cost = 10, .tenPrice = 90}});
        Write<EloData>("Elo", {{.id = 1, .sceneId = 1, .round = 3}});
        Write<SceneConfigData>("SceneConfig", {{.id = 1, .scenePath = "hall"}});
        Write<GlobalConfigData>("GlobalConfig", {{}});
        EXPECT_TRUE(hub.LoadGameData(0));
    }
    const std::vector<RewardItem> fiveCoins{{.type = ERewardItemType::Coin, .num = 5}};
};

TEST_F(RepliesTest, ChestsCostWhatTheShopSays) {
    // The keeper must know the chest before a reply can change its waiting time.
    Shop().StoreShopData({.boxInfo = {{.id = 1}}});
    using enum EGetShopBoxMethod;
    const struct {
        EGetShopBoxMethod asked, opened; // the server may open it in another way
        EErrorCode code;
        std::int64_t cash, coin; // of the player, who had 100 cash
    } cases[] = {{GetTen, GetTen, EErrorCode::None, 10, 5},
                 {GetOne, GetOne, EErrorCode::None, 90, 5},
                 {GetOne, GetFreeOne, EErrorCode::None, 100, 5},
                 {WatchAd, WatchAd, EErrorCode::None, 100, 5},
                 {WatchAd, WatchAd, EErrorCode::ChestAdCD, 100, 0}};
    // The price follows the way in which the server opened the chest, not the one asked for:
    // GetOne opened as GetFreeOne leaves all 100 cash. The refused ad gives no coins either.
    for (const auto& [asked, opened, code, cash, coin] : cases) {
        // Puts both currencies back, so that no case builds on the coins or cash of the one
        // before.
        Player().UpdateCurrencies(0, 100);
        ReplyTo("ShopUnlockBox",
                GetShopBoxResponse{.rewardItems = fiveCoins, .adRemainCD = 60, .method = opened}, code);
        NetworkManager::GetShopBox(1, asked, {});
        Run();
        EXPECT_EQ(Player().cash, cash);
        EXPECT_EQ(Player().coin, coin);
        EXPECT_GT(Shop().GetShopBoxCD(1), 59) << "told even when it is refused";
    }
}

TEST_F(RepliesTest, ASpinAfterTheSubscriptionWinsNothing) {
    const auto placeOfSpin = [&] {
        // Neither result expected below is 0, so a callback that never came would be noticed. Run
        // is called before the return, since the callback writes to this local.
        int place = 0;
        NetworkManager::SpinWheel("w", EWheelSpinType::Free,
                                  [&](EErrorCode, int index, const std::vector<RewardItem>&,
                                      const std::string&) { place = index; });
        Run();
        return place;
    };
    // The reply has an error code and a body. The place and the new wheel are taken from it, but
    // its five coins are not.
    ReplyTo("SpinReceive",
            WheelSpinResult{
                .wheelInfo = WheelInfo{.wheelUuid = "new"}, .resultIndex = 3, .rewardItems = fiveCoins},
            EErrorCode::SubscriptionEnd);
    EXPECT_EQ(placeOfSpin(), 3);
    const auto& wheel = Module<WheelDataKeeper>::Instance()->freeWheelInfo;
    ASSERT_TRUE(wheel);
    EXPECT_EQ(wheel->wheelUuid, "new");
    EXPECT_EQ(Player().coin, 0);

    ReplyTo("SpinReceive", EErrorCode::None);
    EXPECT_EQ(placeOfSpin(), -1) << "the answer names none";
}

TEST_F(RepliesTest, AMatchPaysOnceHoweverOftenItsResultComes) {
    ReplyTo(
        "BattleSettleScore",
        MatchResultResponse{.win = true, .soloRewardInfo = MatchRewardInfo{.winScore = 20, .winNum = 100}});
    for (int matches = 1; matches <= 2; matches++) {
        // Set before the request, because a result pays once for each match: the totals are 100
        // coins and 20 points after the first, 200 and 40 after the second.
        Match().matchUuid = std::to_string(matches);
        const engine::Handle<IRequest> request(NetworkManager::GetMatchResult(false, {}));
        Run(4);
        // The request repeats itself, so the same result has come several times before the coins
        // are counted.
        EXPECT_GT(received.size(), 2u);
        ASSERT_TRUE(request) << "it is asked until the player leaves";
        // Otherwise it would go on asking while the next match is set up.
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
    // Both operations get the same refusal. Only for the cancelling one does it mean that the
    // match goes on, so "m" is stored in the second round and not in the first.
    ReplyTo("Challenge", accepted, EErrorCode::FriendAcceptCancelFailed);
    for (auto operation : {ChallengeOperation::ChallengeAccept, ChallengeOperation::ChallengeCancel}) {
        NetworkManager::ChallengeOperation(operation, "u2", ChallengeType::Friend, {});
        Run();
        EXPECT_EQ(Friends().challengeMatchUuid == "m", operation == ChallengeOperation::ChallengeCancel);
    }
    EXPECT_EQ(Match().matchUuid, "") << "not before the other one has come";
    // Moves the stored challenge into the match: its uuid, the type, and the opponent with the
    // ball from the reply.
    Match().InitializeFriendChallenge();
    EXPECT_EQ(Match().matchUuid, "m");
    EXPECT_EQ(Match().matchType, EMatchType::FriendChallenge);
    ASSERT_TRUE(Match().opponent && Match().opponent->Ball);
    EXPECT_EQ(Match().opponent->Ball->id, 5);
}

TEST_F(RepliesTest, ARefusalMayTellHowTheClubIsNow) {
    ReplyTo("ClubOperation", ClubOperationResponse{.clubDetail = ClubDetail{}}, EErrorCode::ClubNoApplyData);
    NetworkManager::ClubOperationRequest("u2", EClubOperationType::AllowApply, {});
    Run();
    // The list of clubs was not asked for: this comes from the body of the refusal itself.
    EXPECT_TRUE(Clubs().CurClubInfo);
}

TEST_F(RepliesTest, MailThatCouldNotBeDeletedStays) {
    MailDataKeeper& mail = *Module<MailDataKeeper>::Instance();
    mail.SetMailData({{.uuid = "a"}, {.uuid = "b"}});
    ReplyTo("InboxDeleteEmail", EErrorCode::ServerInnerError);
    NetworkManager::DeleteMailRequest({"a"}, {});
    Run();
    EXPECT_THAT(mail.GetAllMail(), SizeIs(2)) << "it is still on the server";
}

TEST_F(RepliesTest, AFaultInAKeeperLeavesNobodyWaiting) {
    // The tables of this fixture have no id but 1, so 99 can't be found while the reply is taken.
    ReplyTo("MatchPlayer", MatchResponse{.uuid = "m", .matchConfigId = 99}); // there is no such match
    // Empty until the callback comes, which tells silence apart from any code.
    std::optional<EErrorCode> heard;
    const engine::Handle<IRequest> request(
        NetworkManager::MatchRequest([&](EErrorCode code, const std::string&) { heard = code; }));
    Run();
    ASSERT_TRUE(request);
    request->Abort(); // else it is sent until somebody is found
    // The reply itself was a success. The fault in taking it reaches the caller as this code.
    EXPECT_EQ(heard, EErrorCode::Unknow);
}

}
}
