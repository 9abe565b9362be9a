/*
 * Checks what the game sends to its server and how it takes the answers. A table pairs routes with
 * a call and the record expected from it. One test sends them all, against a success with an empty
 * record and against a failure, and compares what TestServer received once WithoutWhatDiffers has
 * replaced the changing parts. The other tests cover a lost answer followed by a new sign-in, a
 * video event without a user id, and the country code, which has a transport of its own. Requests
 * made in the fixture move on while Run is called, so what is expected of their answers stands
 * after it.
 */
#include "common/records/AccountRecords.h"
#include "common/records/DailyChallengeRecords.h"
#include "common/records/FriendRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/ProfileRecords.h"
#include "game/api/AccountRoutes.h"
#include "game/api/AchievementRoutes.h"
#include "game/api/ActivityRoutes.h"
#include "game/api/BonusRoutes.h"
#include "game/api/ClubRoutes.h"
#include "game/api/DailyChallengeRoutes.h"
#include "game/api/EquipmentRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/api/FunPlayRoutes.h"
#include "game/api/InviteRoutes.h"
#include "game/api/LevelRoutes.h"
#include "game/api/LostAnswers.h"
#include "game/api/MailRoutes.h"
#include "game/api/MatchRoutes.h"
#include "game/api/ProfileRoutes.h"
#include "game/api/PurchaseRoutes.h"
#include "game/api/RankRoutes.h"
#include "game/api/ReportRoutes.h"
#include "game/api/SeasonPassRoutes.h"
#include "game/api/ShopRoutes.h"
#include "game/api/TournamentRoutes.h"
#include "game/api/WheelRoutes.h"
#include "game/core/providers/Reports.h"
#include "game/core/providers/SysInfo.h"
#include "tests/game/api/RouteFixture.h"
#include "tests/game/core/ChangedValue.h"

#include <gmock/gmock.h>
#include <regex>

namespace game::NetworkManager {
namespace {

// Gathers the log of a test in one string. The base class creates the keepers before this watch
// begins and destroys them after it has ended, so what they log at those times isn't in it.
class RoutesTest : public RouteFixture {
protected:
    RoutesTest() {
        // The watch keeps a bare pointer to this fixture. Lines are joined without a break, so a
        // search in log can also match across the end of one line and the start of the next.
        engine::SetLogWatch([this](auto, const std::string& line) { log += line; });
    }
    // The watch must come off here: the base destructor destroys the keepers when log is already
    // gone, and a line written then would go to a dead string.
    ~RoutesTest() override { engine::SetLogWatch({}); }
    std::string log;
};

// A callback for any route, which keeps the status of each answer.
struct Heard {
    // RouteCase::send takes its Heard by value, so with a plain vector the test's own one would
    // stay empty whatever was answered.
    std::shared_ptr<std::vector<int>> codes = std::make_shared<std::vector<int>>(); // copies share them
    // Takes whatever a route hands over beside the status and drops it, so one type fits callbacks
    // with different records. It can be const because it changes the shared vector and not the
    // pointer.
    template <class... Parts> void operator()(EErrorCode code, const Parts&...) const {
        codes->push_back(int(code));
    }
};

// One request of the game: how to send it and what must reach the server. The arguments of the
// call are written inside the lambda, so the record can be a fixed text.
struct RouteCase {
    // Both the key in Session::routeDict and the last part of the URL, from which TestServer reads
    // the route back.
    const char* key;
    // A plain function pointer, so the lambdas in the table can't capture anything. The test copes
    // with a null result.
    IRequest* (*send)(Heard);
    // Compared as text, so the order of the fields and the defaults that are written out count
    // too: a field that moves fails the test just as a changed value does.
    const char* record;    // what the server gets, without what differs: see WithoutWhatDiffers
    // The lambda of such a row ignores its Heard, so the test expects no status instead of one.
    bool isSilent = false; // it has no callback
};

// ActivityRewrad has two rows because two calls share that route: one fills in count and leaves
// rewardId at -1, the other does the reverse. A record of "@" alone means that the player's header
// is the whole record, while {"requestPlayer":@} wraps it in a field. Arguments can be followed
// into the record: SettleDailyChallenge(true, 9, 4, h) must arrive as isFree true, score 9 and
// matchId 4.
const RouteCase kRoutes[] = {
    // clang-format off
    {"AchievementList", [](Heard h) { return GetAchievementInfo(h); }, "@"},
    {"AchievementReceive", [](Heard h) { return GetAchievementReward(3, true, h); }, R"({"requestPlayer":@,"achievementId":3,"watchAdGet":true})"},
    {"ActivityRefresh", [](Heard h) { return ActivityRefreshRequest({EActivityType::FindTreasure}, 0, h); }, R"({"requestPlayer":@,"type":[1]})"},
    {"ActivityRewrad", [](Heard h) { return FindTreasureRewardRequest(EActivityType::FindTreasure, 10, 5, h); }, R"({"rewardId":-1,"count":10,"requestPlayer":@,"type":[1]})"},
    {"ActivityRewrad", [](Heard h) { return LuckTreasureRewardRequest(EActivityType::LuckyTreasure, 4, 5, h); }, R"({"rewardId":4,"count":-1,"requestPlayer":@,"type":[0]})"},
    {"AdLog", [](Heard) { return VideoEvent(EVideoActivity::VideoReward, EVideoChannel::cash_video, 2); }, R"({"requestPlayer":@,"activity":7,"channel":10,"time":2})", true},
    {"AnswerQuest", [](Heard h) { return AnswerQuest(33, 2, h); }, R"({"requestPlayer":@,"questId":33,"answer":2})"},
    {"BattleGetOpponentEmojiList", [](Heard h) { return GetOpponentEmoji(h); }, R"({"requestPlayer":@,"matchUuid":"m"})"},
    {"BattleGetOpponentThrowData", [](Heard h) { return RequestOpponentData(3, 1, 5, h); }, R"({"requestPlayer":@,"matchUuid":"m","roundIndex":3,"throwIndex":1,"replayCount":2})"},
    {"BattleGetWaitTime", [](Heard h) { return WaitDelay(2, h); }, R"({"requestPlayer":@,"matchUuid":"m","roundIndex":2})"},
    {"BattleLeaveMatch", [](Heard h) { return MatchLeave(h); }, R"({"requestPlayer":@,"matchUuid":"m"})"},
    {"BattleOpenCard", [](Heard h) { return OpenCard(1, false, h); }, R"({"requestPlayer":@,"matchUuid":"m","cardIndex":1,"isWatchAd":false})"},
    {"BattleRoundThrow", [](Heard h) { return ThrowRequest({.matchUuid = "m", .score = 9}, "dGhyb3c=", h); }, R"({"requestPlayer":@,"matchUuid":"m","roundIndex":0,"throwIndex":0,"isTimeout":false,"pinStatus":0,"score":9,"finishTime":0,"replayCount":0})"},
    {"BattleSendEmoji", [](Heard h) { return SendEmoji(4, h); }, R"({"requestPlayer":@,"matchUuid":"m","emojiId":4})"},
    {"BattleSettleScore", [](Heard h) { return GetMatchResult(true, h); }, R"({"requestPlayer":@,"uuid":"m"})"},
    {"BattleThrowBegin", [](Heard h) { return RoundEnter(1, 2, 3, h); }, R"({"requestPlayer":@,"matchUuid":"m","roundIndex":1,"throwIndex":2,"realRoundIndex":3})"},
    {"CancelMatch", [](Heard h) { return MatchSearchCancel(h); }, R"({"requestPlayer":@,"matchType":0,"tournamentUuid":""})"},
    {"Challenge", [](Heard h) { return ChallengeOperation(game::ChallengeOperation::ChallengeAgain, "u2", ChallengeType::Club, h); }, R"({"requestPlayer":@,"operation":5,"opponentId":"u2","matchUuid":"m","challengeType":1})"},
    {"ClubDashboard", [](Heard h) { return ClubDashboardRequest(h); }, R"({"requestPlayer":@})"},
    {"ClubOperation", [](Heard h) { return ClubOperationRequest("u2", EClubOperationType::DismissMember, h); }, R"({"requestPlayer":@,"memberId":"u2","operation":5})"},
    {"ClubRankAward", [](Heard h) { return ClubRankAwardRequest(h); }, R"({"requestPlayer":@})"},
    {"CreateClub", [](Heard h) { return CreateClubRequest({.clubName = "A"}, h); }, R"({"requestPlayer":@,"clubInfo":{"clubId":0,"clubIcon":0,"clubName":"A","clubIntroduce":"","clubAnnouncement":"","membersCount":0,"maxMembers":0,"conditionNone":false,"conditionVerify":false,"conditionEloScore":0,"buffLevel":0,"clubIntegral":0}})"},
    {"DailyChallengeInfo", [](Heard h) { return GetDailyChallengeInfo(h); }, R"({"requestPlayer":@,"nothingThrown":false})"},
    {"EditClub", [](Heard h) { return EditClubRequest({.clubId = 7}, EClubEditType::Other, {}, h); }, R"({"requestPlayer":@,"clubInfo":{"clubId":7,"clubIcon":0,"clubName":"","clubIntroduce":"","clubAnnouncement":"","membersCount":0,"maxMembers":0,"conditionNone":false,"conditionVerify":false,"conditionEloScore":0,"buffLevel":0,"clubIntegral":0},"type":1,"seen":{"clubId":0,"clubIcon":0,"clubName":"","clubIntroduce":"","clubAnnouncement":"","membersCount":0,"maxMembers":0,"conditionNone":false,"conditionVerify":false,"conditionEloScore":0,"buffLevel":0,"clubIntegral":0}})"},
    {"EquipmentAddPinDuration", [](Heard h) { return BuyPinDuration(5, 2, h); }, R"({"requestPlayer":@,"pinId":5,"buyDurationIndex":2})"},
    {"EquipmentApplyBall", [](Heard h) { return EquipBall({"a", "b"}, h); }, R"({"requestPlayer":@,"equipUuid":["a","b"]})"},
    {"EquipmentApplyPin", [](Heard h) { return EquipItem("p", h); }, R"({"requestPlayer":@,"equipUuid":"p"})"},
    {"EquipmentLock", [](Heard h) { return LockEquipRequest("a", true, h); }, R"({"requestPlayer":@,"equipUuid":"a","lockEquip":true})"},
    {"EquipmentResetAttr", [](Heard h) { return ResetEquipAttribute("a", h); }, R"({"requestPlayer":@,"equipUuid":"a"})"},
    {"EquipmentUpLevel", [](Heard h) { return NewEquipLevelUp("a", h); }, R"({"requestPlayer":@,"equipUuid":"a","materialEquipList":[]})"},
    {"EquipmentUpStage", [](Heard h) { return EquipUpgrade("a", h); }, R"({"requestPlayer":@,"equipUuid":"a"})"},
    {"EventLog", [](Heard) { return EventLog(LogEventType::QuitGameUI, "Shop"); }, R"({"requestPlayer":@,"eventType":5,"stringParam":"Shop"})", true},
    {"Feedback", [](Heard h) { return ContactUs("a@b.c", "hi", h); }, R"({"requestPlayer":@,"email":"a@b.c","content":"hi","productName":"Lanecrest","appPackage":"org.lanecrest.game","channel":"google","version":"V","country":"US","deviceInfo":"D"})"},
    {"FragmentCompoundStage", [](Heard h) { return FragmentCompound("f", h); }, R"({"requestPlayer":@,"fragmentUuid":"f"})"},
    {"FriendList", [](Heard h) { return FriendListRequest(h); }, R"({"requestPlayer":@})"},
    {"FriendOperation", [](Heard h) { return FriendOperation(game::FriendOperation::Delete, "u2", h); }, R"({"requestPlayer":@,"friendUserId":"u2","operation":3,"matchUuid":""})"},
    {"FriendSearchPlayer", [](Heard h) { return SearchPlayer("Ada", h); }, R"({"requestPlayer":@,"searchName":"Ada"})"},
    {"FunPlayInfo", [](Heard h) { return GetFunPlayInfo(h); }, R"({"requestPlayer":@,"nothingThrown":false})"},
    {"FunPlayWatchAd", [](Heard h) { return FunPlayWatchAd(FunPlayType::strikeMaster, h); }, R"({"requestPlayer":@,"funPlayType":2})"},
    {"FunplayStart", [](Heard h) { return StartFunPlay(FunPlayType::dominoBowling, h); }, R"({"requestPlayer":@,"funPlayType":1})"},
    {"FunplayUploadResult", [](Heard h) { return UploadFunPlayResult(FunPlayType::drunkBowling, 50, h); }, R"({"requestPlayer":@,"funPlayType":0,"score":50})"},
    {"GetInviteAward", [](Heard h) { return GetInviteAwardRequest(h); }, R"({"requestPlayer":@})"},
    {"GetSkyFallPackage", [](Heard h) { return GetSkyFallPackage("s", GetMethod::watchAd, h); }, R"({"requestPlayer":@,"packageUuid":"s","method":1})"},
    {"Heartbeat", [](Heard h) { return Heartbeat(h); }, R"({"requestPlayer":@})"},
    {"InboxDeleteEmail", [](Heard h) { return DeleteMailRequest({"a"}, h); }, R"({"requestPlayer":@,"deleteMails":["a"]})"},
    {"InboxList", [](Heard h) { return GetMailRequest(h); }, "@"},
    {"InboxReadEmail", [](Heard h) { return ReadMailRequest({"a"}, h); }, R"({"requestPlayer":@,"readMails":["a"]})"},
    {"InboxReceiveEmail", [](Heard h) { return GetMailRewardRequest({"a"}, h); }, R"({"requestPlayer":@,"rewardMails":["a"]})"},
    {"InviteFriend", [](Heard h) { return InviteFriendRequest(EInviteType::InviteCode, {"c"}, h); }, R"({"requestPlayer":@,"type":1,"inviteId":["c"]})"},
    {"InviteGift", [](Heard h) { return SendInviteInfoRequest(EFrendAwardType::All, "u2", h); }, R"({"requestPlayer":@,"type":2,"userId":"u2"})"},
    {"InviteRefesh", [](Heard h) { return InviteRefreshRequest(h); }, R"({"requestPlayer":@})"},
    {"JoinApply", [](Heard h) { return JoinApplyRequest(7, "please", h); }, R"({"requestPlayer":@,"clubId":7,"applyMsg":"please"})"},
    {"LimitFreeGiftBag", [](Heard h) { return LimitFreeGiftBagRequest(2, h); }, R"({"requestPlayer":@,"id":2})"},
    {"LimitGiftBag", [](Heard h) { return PrettyRefreshRequest(h); }, R"({"requestPlayer":@})"},
    {"LuckyTreasureChange", [](Heard h) { return LuckyTreasureChangeRequest({1, 2}, h); }, R"({"requestPlayer":@,"ballIds":[1,2]})"},
    {"MatchEnterTournament", [](Heard h) { return EnterTournamentRequest(true, h); }, R"({"requestPlayer":@,"expectsFree":true})"},
    {"MatchGetSeasonInfo", [](Heard h) { return GetSeasonInfo(h); }, "@"},
    {"MatchGetTournamentInfo", [](Heard h) { return GetTournamentInfo(h); }, "@"},
    {"MatchPlayer", [](Heard h) { return MatchRequest(h); }, R"({"requestPlayer":@,"matchType":0,"tournamentUuid":""})"},
    {"MatchResetLastTournament", [](Heard h) { return RestoreTournamentProgress(h); }, R"({"requestPlayer":@,"tournamentUuid":"t"})"},
    {"OpenClubFreeBox", [](Heard h) { return OpenClubFreeBoxRequest(true, h); }, R"({"requestPlayer":@,"isFree":true})"},
    {"QuerySubscription", [](Heard h) { return SubscriptionQueryRequest("", {{.productId = "vip"}}, true, h); }, R"({"requestPlayer":@,"iosReceipt":"","googleReceiptList":[{"packageName":"","productId":"vip","purchaseToken":""}],"isRestore":true})"},
    {"QuitClub", [](Heard h) { return QuitClubRequest(h); }, R"({"requestPlayer":@})"},
    {"RankInfo", [](Heard h) { return GetRankDataRequest(h); }, "@"},
    {"Rate", [](Heard h) { return Rate(5, h); }, R"({"requestPlayer":@,"rate":5})"},
    {"RecommendClub", [](Heard h) { return RecommendClubRequest(h); }, R"({"requestPlayer":@})"},
    {"RefreshSubscription", [](Heard h) { return SubscriptionRefreshRequest(h); }, R"({"requestPlayer":@})"},
    {"RewardFreeCoinInfo", [](Heard h) { return GetBonusInfoRequest(h); }, "@"},
    {"RewardReceiveBonusDouble", [](Heard h) { return GetBonusDoubleReward(8, h); }, R"({"requestPlayer":@,"cash":8})"},
    {"RewardReceiveDailyReward", [](Heard h) { return GetSevenDayReward(true, h); }, R"({"requestPlayer":@,"isAdGet":true})"},
    {"RewardReceiveFreeCoin", [](Heard h) { return GetFreeReward(2, h); }, R"({"requestPlayer":@,"id":2})"},
    {"RewardReceiveTaskReward", [](Heard h) { return GetTaskReward(ETaskRewardType::BindFacebook, h); }, R"({"requestPlayer":@,"type":1})"},
    {"SearchClub", [](Heard h) { return SearchClubRequest("A", h); }, R"({"requestPlayer":@,"clubName":"A"})"},
    {"SettleDailyChallenge", [](Heard h) { return SettleDailyChallenge(true, 9, 4, h); }, R"({"requestPlayer":@,"isFree":true,"score":9,"matchId":4})"},
    {"ShopBuyCoin", [](Heard h) { return BuyShopCurrency(3, h); }, R"({"requestPlayer":@,"id":3})"},
    {"ShopBuyMaterial", [](Heard h) { return BuyShopMaterial(3, 2, h); }, R"({"requestPlayer":@,"shopConfigId":3,"num":2})"},
    {"ShopBuyPackage", [](Heard h) { return GetShopPackage("k", h); }, R"({"requestPlayer":@,"packageUuid":"k"})"},
    {"ShopInfo", [](Heard h) { return GetShopInfo(h); }, R"({"timeStamp":T,"requestPlayer":@})"},
    {"ShopOrderVerify", [](Heard h) { return PurchaseVerify("1", "r", "t", PurchaseType::Cash, "p", h); }, R"({"requestPlayer":@,"identifierId":"1","receipt":"r","transactionId":"t","sandBox":false,"type":1,"productId":"p"})"},
    {"ShopUnlockBox", [](Heard h) { return GetShopBox(3, EGetShopBoxMethod::GetTen, h); }, R"({"requestPlayer":@,"getMethod":2,"shopBoxId":3,"timeStamp":T})"},
    {"SkyFallPackage", [](Heard h) { return RequestSkyFallPackageInfo(h); }, R"({"requestPlayer":@})"},
    {"SpinInfo", [](Heard h) { return GetWheelData({EWheelType::SuperWheel}, h); }, R"({"requestPlayer":@,"wheelTypes":[1]})"},
    {"SpinReceive", [](Heard h) { return SpinWheel("w", EWheelSpinType::Ad, h); }, R"({"requestPlayer":@,"wheelUuid":"w","wheelType":1})"},
    {"StartDailyChallenge", [](Heard h) { return StartDailyChallenge(true, h); }, R"({"requestPlayer":@,"isFree":true})"},
    {"StartSingleGame", [](Heard) { return StartLevelRequest(4); }, R"({"requestPlayer":@,"levelId":4})", true},
    {"TokenAward", [](Heard h) { return TokenAwardRequest({{1, 2}}, h); }, R"({"requestPlayer":@,"awardIds":[{"awardType":1,"id":2}]})"},
    {"TokenRefresh", [](Heard h) { return TokenRefreshRequest(h); }, R"({"requestPlayer":@})"},
    {"UploadAntiUserId", [](Heard h) { return UploadAntiUserIdRequest("1", "Ada", h); }, R"({"requestPlayer":@,"antiUserId":"1","userName":"Ada"})"},
    {"UploadCheckpoint", [](Heard h) { return PassLevelRequest(4, true, 30, h); }, R"({"requestPlayer":@,"levelId":4,"passResult":true,"score":30})"},
    {"UploadCheckpointDouble", [](Heard h) { return SingleLevelDoubleReward(4, h); }, R"({"requestPlayer":@,"levelId":4})"},
    {"UploadResetLastRound", [](Heard) { return SingleWatchAd(); }, R"({"requestPlayer":@})", true},
    {"UploadSetting", [](Heard h) { return SetLanguage("en", h); }, R"({"requestPlayer":@,"language":"en"})"},
    {"UserCareerInfo", [](Heard h) { return GetCareerData(h); }, "@"},
    {"UserCheckAccount", [](Heard h) { return BindAccount("b", h); }, R"({"requestPlayer":@,"bindId":"b"})"},
    {"UserFinishTutorial", [](Heard) { return FinishTutorial(ETutorialType::Chest); }, R"({"requestPlayer":@,"tutorialType":2})", true},
    {"UserGetLuckyReward", [](Heard h) { return GetLuckyReward(h); }, R"({"requestPlayer":@,"uuid":""})"},
    {"UserGetPlayerInfo", [](Heard h) { return ViewPlayerInfo("u2", h); }, R"({"requestPlayer":@,"playerUserId":"u2"})"},
    {"UserLogin", [](Heard h) { return LoginRequest("f", "e", h); }, R"({"deviceId":"D","country":"US","platform":"android","facebookId":"f","language":"L","email":"e","ansToken":"","version":"V","channel":"google","adjust_adid":"","adjust_idfa":"","adjust_gps_adid":"","timeStamp":T,"wechatAvatar":"","configVersion":""})"},
    {"UserSyncData", [](Heard) { return SyncDataRequest(); }, R"({"requestPlayer":@})", true},
    {"UserTriggerLuckyReward", [](Heard h) { return RequestLuckyRewardInfo(h); }, R"({"requestPlayer":@})"},
    {"UserUpdateHeadPic", [](Heard h) { return ChangeAvatarRequest(3, h); }, R"({"requestPlayer":@,"avatarId":3})"},
    {"UserUpdateName", [](Heard) { return UploadFacebookInfo("Ada"); }, R"({"requestPlayer":@,"facebookName":"Ada"})", true},
    {"UserUpdateNation", [](Heard h) { return ChangeNationRequest(3, h); }, R"({"requestPlayer":@,"nationId":3})"},
    {"getServerConfigInfo", [](Heard h) { return DownloadServerConfig(h); }, R"({"language":"L","platform":"android","branch":"google","country":"US","deviceId":"D","version":"V"})"},
    // clang-format on
};

// Leaves the text as it is when from isn't in it, and doesn't touch a second occurrence. A value
// that is sent twice therefore stays visible the second time, and the comparison fails.
std::string ReplaceFirst(std::string text, const std::string& from, const char* to) {
    if (const auto place = text.find(from); place != std::string::npos) text.replace(place, from.size(), to);
    return text;
}

// Puts signs in the place of what isn't the same everywhere: "@" for the player's header, "D" for the device,
// "V" for the game's version, "L" for its language, T for the time.
std::string WithoutWhatDiffers(std::string json, const RequestPlayer& player) {
    // Has to be first: if the header holds the device id or the version, replacing those earlier
    // would keep it from matching its own JSON. The record of GetFreeReward(2, h) becomes
    // {"requestPlayer":@,"id":2} here.
    json = ReplaceFirst(json, engine::WriteJson(player), "@");
    // Searched with its quotes, so that only a value equal to the id is replaced and not a longer
    // text in which it occurs. With the header gone, this reaches fields such as deviceId of
    // UserLogin.
    json = ReplaceFirst(json, '"' + player.deviceId + '"', "\"D\"");
    json = ReplaceFirst(json, '"' + SysInfo::version + '"', "\"V\"");
    // The bare T is no valid JSON, which does no harm, as the text is only compared from here on.
    json = std::regex_replace(json, std::regex("\"timeStamp\":\\d+"), "\"timeStamp\":T");
    // E-mail or platform follow the device's language. One that the player has chosen stands last, and stays.
    const std::regex ownLanguage("\"language\":\"[^\"]*\",\"(em|pl)");
    // $1 puts back the two letters by which the pattern recognised the next field. So
    // "language":"fi","email":"e" becomes "language":"L","email":"e", while "language":"en" of
    // UploadSetting has no field behind it and is kept.
    return std::regex_replace(json, ownLanguage, "\"language\":\"L\",\"$1");
}

// Each row is sent twice, once for each status. The callback is checked for how often it was
// called, not for which status it got.
TEST_F(RoutesTest, SendTheirRecordAndSurviveEmptyAnswers) {
    std::set<std::string> keys;
    for (const RouteCase& route : kRoutes) {
        // A set, so that a route with two rows counts once.
        keys.insert(route.key);
        // Written straight into the dictionary because Reply, unlike ReplyTo, adds no route.
        // TestServer takes what follows the last slash as the route, so a key must not contain a
        // slash.
        Session::routeDict[route.key] = std::string("http://server/") + route.key;
    }
    // The table has 104 rows, and the two for ActivityRewrad share a key, which makes 103. A row
    // with a new key has to raise this number.
    EXPECT_EQ(keys.size(), 102u + 1) << "and the server configuration";

    // RestoreTournamentProgress is given no uuid, and its row expects the "t" from here.
    Cups().SetTournamentInfo({.uuid = "t"});
    // Taken once, before anything is sent. If a route or its answer changed what the header holds,
    // later records would keep their header unreplaced and fail the comparison.
    const RequestPlayer player = Player().playerIdInfo();
    for (const RouteCase& route : kRoutes) {
        // Names the route in each failure below, since the checks are the same for all rows.
        SCOPED_TRACE(route.key);
        // With either status the data is a default MaterialItem, whatever record the route
        // expects, so the handling of a success must also cope with data that tells it nothing.
        for (const EErrorCode status : {EErrorCode::None, EErrorCode::ServerInnerError}) {
            // Set again before each request, so that the rows expecting "m" don't depend on what
            // an earlier route or its answer did to the match.
            Match().matchUuid = "m";
            // The checks below look at the count and at the first element, so older requests have
            // to go.
            received.clear();
            // Replaces the reply for routes without one of their own. This test never calls
            // ReplyTo, so it holds for each row.
            Reply(status);
            // A new one in each round, so its count starts at zero.
            const Heard heard;
            const engine::Handle<IRequest> request(route.send(heard));
            // Two steps of a tenth of a second. A second try within that time would raise the
            // count to 2 and fail the next check.
            Run();
            // ASSERT and not EXPECT, since there is no received[0] when nothing came. It ends the
            // whole test, so the rows after such a failure aren't tried.
            ASSERT_EQ(received.size(), 1u);
            EXPECT_EQ(received[0].route, route.key);
            EXPECT_EQ(WithoutWhatDiffers(received[0].json, player), route.record);
            // Holds for the failure as well as for the success: ServerInnerError has to reach the
            // callback too, and just once.
            EXPECT_EQ(heard.codes->size(), route.isSilent ? 0u : 1u);
            // A repeat left running could arrive in the next round, after received was cleared,
            // and be counted there as a second request.
            if (request) request->Abort(); // some are sent again and again
        }
    }
    // Shows that the watch did catch requests. Without this, the next check would also pass on an
    // empty log.
    EXPECT_THAT(log, testing::HasSubstr("Ready request"));
    // Looks for the id with its quotes, the form it has as a JSON value, so a record written out
    // whole in the log would be noticed.
    EXPECT_THAT(log, testing::Not(testing::HasSubstr('"' + player.deviceId + '"')))
        << "it signs the player in";
}

// The answer to a mail reward gets lost, and the next sign-in is at a server that offers no routes
// to the game. AskForLost then has to send nothing and leave its callback alone.
TEST_F(RoutesTest, AnOlderServerIsAskedForNoLostAnswerThatItDoesNotKnow) {
    const ChangedValue token(Session::token, "first");
    // Also puts the route in the dictionary, so that the request has an address.
    ReplyTo("InboxReceiveEmail", EErrorCode::None);
    // Spoils one answer only. The server has heard the request by then, but the game can't read
    // the reply.
    transport.SpoilNext("InboxReceiveEmail", engine::Spoil::Garble);
    const Heard heard;
    GetMailRewardRequest({"a"}, heard);
    Run();
    // ElementsAre wants exactly this one status: the callback hears that the answer was
    // unreadable, although the server had sent None.
    EXPECT_THAT(*heard.codes, testing::ElementsAre(int(EErrorCode::DeserializeFailed)));

    Session::token = "second"; // of the next sign-in
    // This makes the server an older one: the game knows no routes but those in this dictionary,
    // and now even the one that ReplyTo added is gone.
    Session::routeDict.clear();
    // Forgets the first request, so that the emptiness checked below is about AskForLost alone.
    received.clear();
    const auto isTold = std::make_shared<bool>(false); // the game keeps the callback
    AskForLost([isTold] { *isTold = true; });
    Run();
    EXPECT_THAT(received, testing::IsEmpty());
    // The callback must stay uncalled as well, so that a missing route isn't taken for an answer
    // about what was lost.
    EXPECT_FALSE(*isTold);
}

// A video event without a user id is told to the provided CrashReports and is sent to the server
// all the same.
TEST_F(RoutesTest, AVideoOfNobodyIsReportedToThePort) {
    struct Port : CrashReports {
        // Writes into a string of the test, because Provide takes over the port and the test keeps
        // no pointer to ask afterwards.
        explicit Port(std::string& told) : told(told) {}
        // Overwrites what was there, so the last message is the one compared.
        void LogException(const std::string& message) override { told = message; }
        std::string& told;
    };
    std::string told;
    CrashReports::Provide(std::make_unique<Port>(told));
    // Takes away the "u1" that the fixture gave.
    Player().userId = "";
    ReplyTo("AdLog", EErrorCode::None);
    VideoEvent(EVideoActivity::VideoReward, EVideoChannel::cash_video, 2);
    Run();
    // The port refers to told, so it is taken away before told goes out of scope. Otherwise a
    // later report could write to a dead string.
    CrashReports::Provide(nullptr);
    // The whole text is compared, with the space at its end.
    EXPECT_EQ(told, "Adlog null userid ");
    // The request still goes out, once: the report comes beside it and not in its place.
    EXPECT_EQ(received.size(), 1);
}

// Needs no keepers and no route dictionary, so it does without the fixture. The country changes
// when the HTTP status is good and data holds a country that isn't empty; in the other rows the
// former one stays.
TEST(CountryCode, IsThatOfTheAddressWhereTheGameIsSeen) {
    // The lambda below refers to this variable, so the transport returns whatever the current
    // round has put here.
    engine::HttpReply answer;
    std::string asked;
    engine::DirectTransport world{{.answer = [&](const engine::HttpRequest& request) {
        // Drops the host and keeps the path from the last "/prod" on. An address without it would
        // make substr throw, because rfind then gives npos.
        asked = request.method + request.url.substr(request.url.rfind("/prod"));
        return answer;
    }}};
    // The starting value, which the first four rows must leave alone.
    const ChangedValue country(SysInfo::country, "US");
    // The row that changes the country stands last, because nothing sets it back between rounds
    // and a row after it would start from "FI". The body of the 500 row is usable, so only its
    // status can be the reason to ignore it. The other rows take their type from the first, which
    // must therefore keep its std::tuple.
    for (const auto& [status, body, expected] :
         {std::tuple{500, R"({"data":{"country":"FI"}})", "US"},
          {200, R"({"status":1})", "US"},
          {200, R"({"data":{"country":""}})", "US"},
          {200, "gone", "US"},
          {200, R"({"status":0,"data":{"country":"FI","city":"Oulu"}})", "FI"}}) {
        // isHttpError is true for 500 and false for the four rows with 200, so those are decided
        // by the body alone.
        answer = {.isHttpError = status != 200, .status = status, .body = body};
        RequestCountryCode();
        // One step has to be enough to bring the answer back and have it handled, as the country
        // is checked right after it.
        world.Step();
        // The body tells in a failure which row it was, since three of the five have the same
        // status and expected country.
        EXPECT_EQ(SysInfo::country, expected) << body;
    }
    // Each request overwrites asked, so this is the last one: the method and the path, joined
    // without a space.
    EXPECT_EQ(asked, "GET/prod/getAddressInfo");
}

}
}
