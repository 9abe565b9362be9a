// Whoever tries again, since an answer got lost, pays once and gets once what the first try was for.
#include "game/ui/framework/RequestWithRetry.h"

#include "common/records/ClubRecords.h"
#include "common/records/InviteRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/MailRecords.h"
#include "common/records/PurchaseRecords.h"
#include "common/records/WheelRecords.h"
#include "game/api/AchievementRoutes.h"
#include "game/api/ActivityRoutes.h"
#include "game/api/BonusRoutes.h"
#include "game/api/ClubRoutes.h"
#include "game/api/DailyChallengeRoutes.h"
#include "game/api/EquipmentRoutes.h"
#include "game/api/FunPlayRoutes.h"
#include "game/api/InviteRoutes.h"
#include "game/api/MailRoutes.h"
#include "game/api/MatchRoutes.h"
#include "game/api/ProfileRoutes.h"
#include "game/api/PurchaseRoutes.h"
#include "game/api/SeasonPassRoutes.h"
#include "game/api/ShopRoutes.h"
#include "game/api/TournamentRoutes.h"
#include "game/api/WheelRoutes.h"
#include "game/makers/services/TestVideos.h"
#include "server/core/Ask.h"
#include "server/rules/Belongings.h"
#include "server/rules/ClubPoints.h"
#include "server/rules/Clubs.h"
#include "server/rules/Cups.h"
#include "server/rules/Deeds.h"
#include "server/rules/Friends.h"
#include "server/rules/Mails.h"
#include "server/rules/MatchResults.h"
#include "server/rules/Matches.h"
#include "server/rules/Packages.h"
#include "server/rules/Times.h"
#include "tests/game/play/PlayTest.h"

#include <regex>

using namespace engine;

namespace game::NetworkManager {

// Runs against one player on one test server. The constructor fills the player's records, finds a
// friend and fetches the uuids that some requests must name; the test then loses the first answer
// to each request and compares the player's records before, after the first handling and after the
// second.
class RetryTest : public PlayTest {
protected:
    static constexpr int kChests = 19; // an achievement
    // Ids that the gifts below and the requests of the table share. A changed id must still be
    // given in GiveSomeOfAll where a row relies on owning it.
    static constexpr int kIcefloe = 3, kTwin = 4, kShard = 5, kCrownPins = 41;

    // Gifts come first, because the package for ShopBuyPackage is chosen during that visit. The
    // sky and wheel uuids are made by the server, so they are asked for over the normal routes.
    RetryTest() {
        OnServer([this](server::Visit& visit) { GiveSomeOfAll(visit); });
        MeetFriend();
        skyUuid = Ask<SkyFallPackageResponse>("SkyFallPackage", SkyFallPackageRequest{}).uuid;
        // Asks for one wheel type only, so at(0) is the wheel wanted; at throws if the server
        // offers none.
        const WheelDataRequest wheel{.wheelTypes = {EWheelType::SuperWheel}};
        wheelUuid = Ask<WheelDataResponse>("SpinInfo", wheel).wheelInfos.at(0).wheelUuid;
    }

    void GiveSomeOfAll(server::Visit& visit) {
        // Nothing is topped up between the rows of the table, so this money has to last for all
        // that they buy.
        visit.Mine<server::Wallet>() = {.coin = 500'000, .cash = 5'000};
        visit.Mine<server::Profile>().matchCount = 30;
        visit.Mine<server::Profile>().tutorials = {int(ETutorialType::PlayTutorial)};
        server::Did(visit, visit.me, server::Deed::Level, 10);
        // Only the first pair spells out its type, the braces after it take theirs from it. The
        // player gets one copy of 3, which EquipmentUpStage uses, and nine copies of 4 for
        // EquipmentUpLevel and EquipmentResetAttr.
        for (const auto& [id, count] : {std::pair(kIcefloe, 1), {kTwin, 9}})
            server::Give(visit, EItemType::Equip, id, count);
        for (int material = 1; material <= 4; material++)
            server::Give(visit, EItemType::Material, material, 50);
        server::Give(visit, EItemType::Fragment, kShard, 60);
        // Works on what is owned already, so it has to come after the gifts above. The reference
        // matters: a copy would leave the level in the record unchanged.
        for (game::EquipItem& ball : server::MyEquipment(visit).owned)
            if (ball.id == kIcefloe) ball.level = 5;
        // Keeps the uuid of the last package on offer that costs cash. Packages without a row are
        // passed over, and with no match packageUuid stays empty.
        for (const ShopPackage& package : server::PackagesOf(visit)) {
            const auto row = server::PackageOf(visit, package.uuid);
            if (row && row->costType == CostType::Cash) packageUuid = package.uuid;
        }
    }
    void MeetFriend() {
        // The friend signs in with an empty token in place of the player's. The new token is kept,
        // since GetGift later speaks in the friend's name, and the store turns it into the player
        // id.
        friendToken = Ask<LoginResponse>("UserLogin", LoginRequest{.deviceId = "friend"}, "").token;
        friendId = servers->Now().store.PlayerOf(friendToken);
        OnServer([this](server::Visit& visit) {
            // A friendship is stored on both sides, so each circle gets the id of the other
            // player.
            visit.Mine<server::FriendCircle>().friends = {friendId};
            visit.Of<server::FriendCircle>(friendId).friends = {visit.me};
            server::Did(visit, visit.me, server::Deed::Friend);
        });
    }

    // Sends straight to the server, past the client's transport, so the loss of answers that the
    // test arranges doesn't touch it. The default token is read anew at each call. The value() at
    // the end throws if the reply has no data, which ends the test there.
    template <class Reply, class Request>
    Reply Ask(const char* route, const Request& request, const std::string& token = Session::token) {
        return server::Ask<Reply>(servers->Now().game, route, token, Session::NewNumber(), request)
            .data.value();
    }
    // All that the server keeps of the player, but for clocks. Clubs have numbers of their own.
    std::string Belongings() {
        // Joins topic and record of each row into one text, so two states are equal when their
        // texts are. ORDER BY is needed because a query promises no order without it.
        std::string all;
        for (const std::string& text : servers->Now().store.database.Texts(
                 "SELECT topic || record FROM state WHERE player = ? AND topic != 'club' ORDER BY topic",
                 {Me()}))
            all += text + '\n';
        // Takes out clock values that move on between two looks, also negative ones:
        // {"coin":5,"countedAt":120} becomes {"coin":5,}. That is no longer valid JSON, but it is
        // only compared. The delimiter re is needed because the pattern holds a bracket followed
        // by a quote, which would end a plain raw string.
        return std::regex_replace(all, std::regex(R"re("(countedAt|remainDuration)":-?\d+)re"), "");
    }
    // What a window does: `answers` counts how often it hears of the reply.
    template <class Send> std::function<void()> Asking(Send send) {
        // The first callable says yes each time and the last one counts. The sender is copied into
        // the function, so the temporary made in the table may go; it gets the reply callback from
        // SendWithRetry at each try.
        return [this, send] { SendWithRetry([] { return true; }, send, [this] { answers++; }); };
    }

    void WinMatch() {
        server::Store& store = servers->Now().store;
        // Plays the match in the store without any route. The plan made on entering is needed for
        // settling, as it tells which seat is the player's and how many rounds there are.
        const server::MatchPlan plan = server::EnterMatch(store, Me(), {}, friendId, {});
        server::SettleMatch(store, plan, {.winner = plan.SeatOf(Me())}, MatchProgress(plan.rounds));
        // No reply told the client about this match, so it gets the id by hand before a card is
        // opened.
        Match().matchUuid = plan.id;
    }
    void GetGift() {
        // The prefix game:: picks the type, as the table below calls a function of the same name.
        // The friend is the sender here and the player the one who receives.
        const game::SendInviteInfoRequest gift{.type = EFrendAwardType::Present, .userId = Player().userId};
        // Uses the friend's token and a request number given by hand, because Session::NewNumber
        // serves the player's own session.
        server::Ask<SendInviteInfoResponse>(servers->Now().game, "InviteGift", friendToken, 1, gift);
    }
    void GetMail() {
        OnServer([](server::Visit& visit) {
            server::SendMail(visit, visit.me, {.reward = {{0, EItemType::Cash, 5}}});
        });
        // The mail's uuid is made on the server, so it is read back from the inbox. The row that
        // takes the mail reads this field when it asks, after its preparation has run.
        mail = Ask<std::vector<Mail>>("InboxList", RequestPlayer{}).at(0).uuid;
    }
    // To another season, and another kind of treasure.
    void PassThreeWeeks() {
        // Has to come before the clock is moved, so that the 500 belong to the time that then
        // ends.
        OnServer([](server::Visit& visit) { server::Earn(visit, visit.me, 500); });
        servers->ahead += 21 * server::kDay;
        GameFramework::ReloadGame();
        // Waits for the sign-out before the sign-in. With the second wait alone, the flag still
        // left from the old session would end it at once.
        Until([] { return !GameFramework::IsLoginSuccess; });
        Until([] { return GameFramework::IsLoginSuccess; });
    }

    server::PlayerId friendId = 0;
    std::string friendToken, mail;
    std::string packageUuid, skyUuid, wheelUuid;
    // Set back to 0 for each row; exactly 1 is right at its end, as 0 means a reply that never
    // arrived and 2 one that was heard twice.
    int answers = 0;
};

// The rows run in this order with the same player and build on each other: EditClub needs the club
// of CreateClub, the second BattleOpenCard the match won for the first, and the rows after
// ClubRankAward live three weeks later. Moving a row can take away what it needs.
TEST_F(RetryTest, TakesEverythingOnce) {
    const struct {
        const char* route;
        // Does nothing unless a row says otherwise, so most rows need only a route and a request.
        std::function<void()> ask, prepare = [] {};
    } routes[] = {
        {"ShopBuyCoin", Asking([](auto reply) { return BuyShopCurrency(1, reply); })},
        {"ShopUnlockBox",
         Asking([](auto reply) { return GetShopBox(11, EGetShopBoxMethod::GetOne, reply); })},
        {"ShopUnlockBox",
         Asking([](auto reply) { return GetShopBox(11, EGetShopBoxMethod::GetTen, reply); })},
        {"ShopBuyMaterial", Asking([](auto reply) { return BuyShopMaterial(31, 2, reply); })},
        {"ShopBuyPackage", Asking([this](auto reply) { return GetShopPackage(packageUuid, reply); })},
        {"GetSkyFallPackage",
         Asking([this](auto reply) { return GetSkyFallPackage(skyUuid, GetMethod::cash, reply); })},
        {"LimitFreeGiftBag", Asking([](auto reply) { return LimitFreeGiftBagRequest(1, reply); })},
        {"EquipmentUpLevel",
         Asking([](auto reply) { return NewEquipLevelUp(std::to_string(kTwin), reply); })},
        {"EquipmentUpStage",
         Asking([](auto reply) { return EquipUpgrade(std::to_string(kIcefloe), reply); })},
        {"EquipmentResetAttr",
         Asking([](auto reply) { return ResetEquipAttribute(std::to_string(kTwin), reply); })},
        {"EquipmentAddPinDuration", Asking([](auto reply) { return BuyPinDuration(kCrownPins, 0, reply); })},
        {"FragmentCompoundStage",
         Asking([](auto reply) { return FragmentCompound(std::to_string(kShard), reply); })},
        {"UserUpdateNation", Asking([](auto reply) { return ChangeNationRequest(3, reply); })},
        {"CreateClub", Asking([](auto reply) { return CreateClubRequest({.clubName = "Pins"}, reply); })},
        {"EditClub", Asking([](auto reply) {
             // Renames the club "Pins" that the row before has just founded.
             return EditClubRequest({.clubName = "Balls"}, EClubEditType::Name, {}, reply);
         })},
        {"SpinReceive",
         Asking([this](auto reply) { return SpinWheel(wheelUuid, EWheelSpinType::Cash, reply); })},
        {"ActivityRewrad", Asking([](auto reply) {
             return FindTreasureRewardRequest(EActivityType::FindTreasure, 1, 5, reply);
         })},
        {"StartDailyChallenge", Asking([](auto reply) { return StartDailyChallenge(true, reply); })},
        {"FunplayStart", Asking([](auto reply) { return StartFunPlay(FunPlayType::strikeMaster, reply); })},
        {"MatchEnterTournament", Asking([](auto reply) { return EnterTournamentRequest(false, reply); })},
        {"MatchResetLastTournament", Asking([](auto reply) { return RestoreTournamentProgress(reply); }),
         [this] {
             TestVideos::Use(); // which it is given for
             // Follows the row that entered the tournament; the settled match is what the request
             // then restores from.
             OnServer([](server::Visit& visit) { server::SettleCupMatch(visit, false); });
         }},
        {"BattleOpenCard", Asking([](auto reply) { return OpenCard(-1, false, reply); }),
         [this] { WinMatch(); }},
        {"BattleOpenCard", Asking([](auto reply) { return OpenCard(2, false, reply); })},
        {"OpenClubFreeBox", Asking([](auto reply) { return OpenClubFreeBoxRequest(true, reply); })},
        {"OpenClubFreeBox", Asking([](auto reply) { return OpenClubFreeBoxRequest(false, reply); }),
         [this] {
             // Writes the chests straight into the player's membership, since the row passes false
             // where the one before passed true.
             OnServer([](server::Visit& visit) { visit.Mine<server::Membership>().sharedChests = 3; });
         }},
        {"InviteGift", Asking([this](auto reply) {
             // Takes the gift that GetGift has just sent, so it names the friend as its sender.
             // User ids travel as text.
             return SendInviteInfoRequest(EFrendAwardType::Receive, std::to_string(friendId), reply);
         }),
         [this] { GetGift(); }},
        {"AchievementReceive",
         Asking([](auto reply) { return GetAchievementReward(kChests, false, reply); })},
        {"InboxReceiveEmail", Asking([this](auto reply) { return GetMailRewardRequest({mail}, reply); }),
         [this] { GetMail(); }},
        {"RewardReceiveFreeCoin", Asking([](auto reply) { return GetFreeReward(1, reply); })},
        {"RewardReceiveDailyReward", Asking([](auto reply) { return GetSevenDayReward(false, reply); })},
        {"TokenAward", Asking([](auto reply) { return TokenAwardRequest({{0, 1}}, reply); })},
        {"ClubRankAward", Asking([](auto reply) { return ClubRankAwardRequest(reply); }),
         [this] { PassThreeWeeks(); }},
        {"ActivityRewrad", Asking([](auto reply) {
             // The same route as in the FindTreasure row further up, but for the treasure that is
             // on after PassThreeWeeks.
             return LuckTreasureRewardRequest(EActivityType::LuckyTreasure, 4, 90, reply);
         })},
        {"ActivityRefresh", Asking([](auto reply) {
             return ActivityRefreshRequest({EActivityType::LuckyTreasure}, 30, reply);
         })}};
    for (const auto& [route, ask, prepare] : routes) {
        SCOPED_TRACE(route);
        // Runs before the first look at the records, or its own changes would pass for those of
        // the request.
        prepare();
        const std::string before = Belongings();
        answers = 0;
        // Spoils only the next answer on this route, so a second try gets through. It must be set
        // just before asking.
        servers->transport.SpoilNext(route, Spoil::Cut);
        ask();
        // The records change although the client hears nothing, which shows that the server has
        // handled the request and only its answer got lost.
        Until([&] { return Belongings() != before; });
        const std::string taken = Belongings();
        // Either the reply has come by a silent second try, or a window asks the player whether to
        // try again. Waiting for only one of them would hang on the rows that do the other.
        Until([this] { return answers > 0 || Question(); }); // some ask again by themselves
        if (Question()) {
            Frames(150); // the player thinks about it
            AnswerWith("ok");
            Until([this] { return answers > 0; });
        }
        // Stops the whole test on a failure, because later rows build on this one.
        ASSERT_EQ(answers, 1);
        // The second try has been answered by now. Were it handled like a new request, it would
        // pay or give once more and the texts would differ.
        EXPECT_EQ(Belongings(), taken);
        // A question still closing would be taken for that of the next row.
        Until([] { return !Question(); });
    }
}
}
