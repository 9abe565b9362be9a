// Signing in: which account a game plays with, and all that the game is told of it then. Also the heartbeat,
// by which a game says every few seconds that its player is here.
#include "common/records/AccountRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/SeasonResultRecords.h"
#include "common/rules/GuestNames.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Bets.h"
#include "server/rules/Challenges.h"
#include "server/rules/ClubAwards.h"
#include "server/rules/Friends.h"
#include "server/rules/Identities.h"
#include "server/rules/Invitations.h"
#include "server/rules/Leagues.h"
#include "server/rules/Mails.h"
#include "server/rules/Matches.h"
#include "server/rules/Packages.h"
#include "server/rules/Profiles.h"
#include "server/rules/RewardCards.h"
#include "server/rules/SeasonPass.h"
#include "server/rules/ServerNews.h"
#include "server/rules/Shop.h"
#include "server/rules/Times.h"
#include "server/rules/Treasures.h"
#include "server/rules/Turns.h"
#include "server/rules/Videos.h"
#include "server/store/Replies.h"

namespace game::server {

namespace {

constexpr std::size_t kLongestCode = 40; // of a country or a language

// ---- finding the account

// Gives new players all that they begin with, and others what a damaged record has cost them.
void GiveWhatIsMissing(Visit& visit, const LoginRequest& request) {
    const GlobalConfigData& config = visit.tables.Global();
    // `Has` tells what was saved before this request.
    if (!visit.Has<Wallet>()) visit.Mine<Wallet>() = {config.initCoins, config.initCash};
    if (!visit.Has<Equipment>()) GiveFirstEquipment(visit);
    if (visit.Has<Profile>()) return;
    Profile& profile = visit.Mine<Profile>();
    profile.name = engine::Format(kGuest, 1000 + visit.store.random() % 9000);
    profile.country = request.country;
    for (const NationConfigData& nation : visit.tables.GetAllData<NationConfigData>())
        if (nation.code == request.country) profile.nationId = nation.id;
    profile.language = request.language;
}

// Games keep notes on an account under its number. So the first account of a server has a random one, and a
// server that begins anew doesn't give out the same numbers again.
PlayerId BeginAccount(Visit& visit) {
    constexpr std::uint64_t kLeast = 100'000, kChoices = 800'000;
    const auto first = std::int64_t(kLeast + Luck(visit.store.world.seed)() % kChoices);
    visit.store.database.Run("INSERT INTO player (id) SELECT coalesce(max(id) + 1, ?) FROM player", {first});
    const PlayerId player = visit.store.database.Number("SELECT last_insert_rowid()").value();
    SendLetter(visit, player, Letter::Welcome);
    return player;
}

// The account that the request means, or a new one. 0: too many have begun at the caller's address lately.
PlayerId FindOrBeginAccount(Visit& visit, const LoginRequest& request) {
    const bool isFromOutside = !request.facebookId.empty(); // signed in at another service
    const PlayerId known = isFromOutside ? FindByIdentity(visit, OutsideIdentity(request.facebookId)) : 0;
    if (known) return known;
    const std::string device = DeviceIdentity(visit, request.deviceId);
    const PlayerId onDevice = FindByIdentity(visit, device);
    const bool isTheirs = onDevice && (!isFromOutside || visit.Of<Profile>(onDevice).facebookId.empty());
    if (isTheirs) return onDevice;
    if (!visit.store.lobby.newAccounts.Take(visit.caller.from, visit.store.world.now(), request.deviceId))
        return 0;
    const PlayerId begun = BeginAccount(visit);
    Bind(visit, device, begun); // does nothing if the device opens somebody else's account
    return begun;
}

// Binds the account to the player's id at another service, so that it can be found from other devices. False:
// the id has an account, or is empty.
bool BindToOutside(Visit& visit, const std::string& id) {
    if (id.empty() || !Bind(visit, OutsideIdentity(id), visit.me)) return false;
    visit.Mine<Profile>().facebookId = id;
    return true;
}

// The token by which the game is known from now on. It is made of the request, so that one that arrives twice
// gets the same token again: the database holds only its digest.
std::string NewToken(Visit& visit, const LoginRequest& request) {
    std::string token =
        Sha256Hex(engine::Concat("token ", visit.me, ' ', visit.caller.requestId, ' ', request.deviceId));
    const std::string digest = Sha256Hex(token);
    EndReplies(visit.store.database, visit.me, visit.now);
    visit.store.database.Run("UPDATE player SET token = ? WHERE id = ?", {digest, visit.me});
    visit.store.lobby.signedIn.push_back(visit.me);
    return token;
}

// ---- signing in

// Counts the days on which the player was here, also when the game stays open over midnight.
void NoteDay(Visit& visit) {
    Profile& profile = visit.Mine<Profile>();
    if (!CorrectAndTellIfOver(profile.lastDay, visit)) return;
    profile.lastDay = Today(visit);
    profile.signInDays++;
    profile.videosWatched = 0;
}

std::vector<GameConfig> Downloads(Visit& visit, bool areTables) {
    std::vector<GameConfig> files;
    for (const OfferedFile& file : visit.tables.Files())
        if (file.isTable == areTables)
            files.push_back(
                {file.name, file.md5, engine::Concat(visit.caller.address, kFileFolder, file.name)});
    return files;
}

// For a game that begins, or has missed something.
template <class Reply> Reply DescribeBelongings(Visit& visit) {
    const Profile& profile = visit.Mine<Profile>();
    const Equipment& equipment = MyEquipment(visit);
    Reply reply;
    reply.eloScore = profile.eloScore;
    reply.coin = visit.Mine<Wallet>().coin;
    reply.cash = visit.Mine<Wallet>().cash;
    reply.ownedEquipList = equipment.owned;
    reply.fragmentList = equipment.fragments;
    reply.materialList = equipment.materials;
    reply.equipPinUuid = equipment.pinInUse;
    reply.matchCount = profile.matchCount;
    reply.guideEquip = !HasFinished(profile, ETutorialType::EquipLevelup);
    reply.currentLevelId = visit.Mine<LevelProgress>().highest;
    reply.activitys = ActivitiesOf(visit);
    reply.userEloLevel = LeagueLevel(visit, visit.me);
    reply.eloSceneList = HallsOf(visit, visit.me);
    reply.tokenInfo = SeasonPassOf(visit);
    return reply;
}

LoginResponse DescribeAll(Visit& visit) {
    const Profile& profile = visit.Mine<Profile>();
    const OperationData& config = visit.tables.operation;
    const auto isDue = [&](ETutorialType step) { return !HasFinished(profile, step); };
    auto reply = DescribeBelongings<LoginResponse>(visit);
    reply.name = profile.name;
    reply.nationId = profile.nationId;
    reply.userId = std::to_string(visit.me);
    reply.facebookId = profile.facebookId;
    reply.avatarId = profile.avatarId;
    reply.loginDayIndex = profile.signInDays;
    reply.equipBallUuids = MyEquipment(visit).ballsInUse;
    reply.guideTutorial = isDue(ETutorialType::PlayTutorial);
    reply.guideOpenCard = isDue(ETutorialType::OpenCard);
    reply.guideChest = isDue(ETutorialType::Chest);
    reply.guideEquipPin = isDue(ETutorialType::EquipPin);
    reply.guideToken = isDue(ETutorialType::TokenAward);
    reply.guideTokenEffect = isDue(ETutorialType::TokenEffect);
    reply.guideFragmentCompound = isDue(ETutorialType::FragmentCompound);
    reply.guideBallChangePos = isDue(ETutorialType::BallChange);
    reply.videoRemainCnt = std::max(0, kVideosADay - profile.videosWatched);
    reply.questStatus = ClosedQuestions(visit);
    reply.drunkPlay = profile.drunkPlay;
    reply.dominoPlay = profile.dominoPlay;
    reply.strikePlay = profile.strikePlay;
    reply.equipLevelupCnt = profile.equipLevelupCnt;
    reply.rated = profile.isRated;
    reply.characterId = {0, 1, 2, 3};
    reply.shopInfo = ShopOf(visit);
    reply.novicePackage = NovicePackagesOf(visit);
    reply.displayCompareToggle = config.displayCompareToggle;
    reply.configList = Downloads(visit, true);
    reply.resourceList = Downloads(visit, false);
    reply.configVersion = visit.tables.Version();
    reply.antiUserId = profile.antiUserId;
    reply.consumeMoney = profile.consumeMoney;
    reply.limitGiftDot = HasFreePack(visit);
    reply.subscriptionSwitch = config.subscriptionSwitch;
    reply.inviteData = InvitationsOf(visit);
    reply.antiAddictionSwitch = config.antiAddictionSwitch;
    reply.isAmerica = config.isAmerica;
    reply.unlockInfo = profile.features;
    reply.bigWinTotalReward = WonInBets(visit);
    reply.isUnlockSystemWork = true;
    reply.tag = config.tag;
    reply.eloSeason = SeasonOf(visit);
    return reply;
}

ServerMsg<LoginResponse> SignIn(Visit& visit, const LoginRequest& request) {
    if (request.deviceId.empty() || std::max(request.country.size(), request.language.size()) > kLongestCode)
        return {EErrorCode::Unknow};
    if (!request.facebookId.empty() && !visit.store.world.trustsOutsideIds)
        return {EErrorCode::ServerInnerError};
    visit.me = FindOrBeginAccount(visit, request);
    if (!visit.me) return {EErrorCode::ServerInnerError}; // the game asks its player to try again later
    GiveWhatIsMissing(visit, request);                    // all below needs the player's records
    const bool isFirstBinding = BindToOutside(visit, request.facebookId);
    visit.EndMatch(nullptr); // its result may still change what the season brings
    const std::optional<Letter> loss = HearOfLoss(visit, request.deviceId);
    if (loss) SendLetter(visit, visit.me, *loss); // the news may go unseen behind a guide
    NoteOrigin(visit);

    // What has happened since the last visit: NoteDay comes after it, since it replaces the day of that.
    const std::optional<SeasonRewardInfo> season = WelcomeToSeason(visit, SeasonOf(visit));
    GiveRestOfSeasonPass(visit);
    GiveMissedClubAwards(visit);
    OpenLeftCards(visit);
    NoteDay(visit);
    visit.Mine<Profile>().language = request.language;

    LoginResponse reply = DescribeAll(visit);
    reply.token = NewToken(visit, request);
    reply.seasonRewardInfo = season;
    reply.firstBindFacebook = isFirstBinding;
    return {.data = std::move(reply)};
}

// Somebody whose sign-in no longer counts hears of another token, and learns nothing about it.
ServerMsg<HeartbeatResponse> Beat(Visit& visit, const HeartbeatRequest&) {
    if (!visit.me) return {.data = HeartbeatResponse{.token = "signed out"}};
    NoteDay(visit);
    NoteMemberSeen(visit);
    return {.data = HeartbeatResponse{.token = std::string(visit.caller.token),
                                      .challengeFriend = ChallengersOf(visit, ChallengeType::Friend),
                                      .challengeClub = ChallengersOf(visit, ChallengeType::Club),
                                      .friendState = FriendState(visit),
                                      .loginDayIndex = visit.Mine<Profile>().signInDays,
                                      .eloSeason = SeasonOf(visit),
                                      .questStatus = ClosedQuestions(visit)}};
}

// ---- the account

SyncDataResponse BelongingsOf(Visit& visit) {
    auto reply = DescribeBelongings<SyncDataResponse>(visit);
    reply.equipBallUuid = MyEquipment(visit).ballsInUse;
    return reply;
}
ServerMsg<SyncDataResponse> Sync(Visit& visit, const SyncDataRequest&) {
    return {.data = BelongingsOf(visit)};
}

// For players who stay in the game past a season's end: gives and tells what a sign-in would.
ServerMsg<SeasonResultResponse> EndOfSeason(Visit& visit, const SeasonResultRequest& request) {
    SeasonResultResponse reply{.seasonRewardInfo = WelcomeToSeason(visit, request.eloSeason)};
    GiveRestOfSeasonPass(visit);
    GiveMissedClubAwards(visit);
    reply.eloSeason = SeasonOf(visit);
    reply.userEloLevel = LeagueLevel(visit, visit.me);
    reply.eloSceneList = HallsOf(visit, visit.me);
    reply.fragmentList = MyEquipment(visit).fragments;
    reply.belongings = BelongingsOf(visit);
    return {.data = std::move(reply)};
}

ServerMsg<BindAccountResponse> BindOutside(Visit& visit, const BindAccountRequest& request) {
    const Profile& profile = visit.Mine<Profile>();
    if (!visit.store.world.trustsOutsideIds || request.bindId.empty() ||
        (!profile.facebookId.empty() && profile.facebookId != request.bindId))
        return {EErrorCode::ServerInnerError};
    const bool isBound = BindToOutside(visit, request.bindId) ||
                         FindByIdentity(visit, OutsideIdentity(request.bindId)) == visit.me;
    return {.data = BindAccountResponse{.bindSuccess = isBound}};
}

}

static constexpr Route kAccountRoutes[] = {
    {"UserLogin", Kind::Open, Follow<SignIn>},
    {"Heartbeat", Kind::Open, Follow<Beat>},
    {"UserSyncData", Kind::Asks, Follow<Sync>},
    {"SeasonResult", Kind::Finishes, Follow<EndOfSeason>},
    {"UserCheckAccount", Kind::Changes, Follow<BindOutside>},
};
Routes AccountRoutes() { return kAccountRoutes; }

}
