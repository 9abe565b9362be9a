// Who players are: signing in, and all that they own then.
#include "common/records/AccountRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/SeasonResultRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "common/rules/GuestNames.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Clubs.h"
#include "server/rules/Friends.h"
#include "server/rules/Goods.h"
#include "server/rules/Leagues.h"
#include "server/rules/Mails.h"
#include "server/rules/Matches.h"
#include "server/rules/SignInState.h"
#include "server/rules/Times.h"
#include "server/store/DatabaseCopy.h"
#include "server/store/Replies.h"

namespace game::server {

namespace {

constexpr std::size_t kLongestCode = 40; // of a country or a language

// ---- identities: a device by what its game sends here, or the id at another service

// Any server on a player's machine hears the same id, which must open nothing on one for several machines.
std::string DeviceIdentity(const Visit& visit, const std::string& deviceId) {
    return "key " + Sha256Hex(engine::Concat(visit.store.keyPin, ' ', deviceId));
}
std::string OutsideIdentity(const std::string& id) { return "outside " + id; }

PlayerId Find(Visit& visit, const std::string& identity) {
    return visit.store.database.Number("SELECT player FROM identity WHERE name = ?", {identity}).value_or(0);
}
void Bind(Visit& visit, const std::string& identity, PlayerId player) {
    visit.store.database.Run("INSERT OR IGNORE INTO identity VALUES (?, ?)", {identity, player});
}

// ---- before signing in

// What players hear of damage to the database, a day ago at most.
std::optional<Letter> LossOf(const Visit& visit) {
    const auto when = [&](const char* what) {
        return visit.store.database.Number("SELECT at FROM granted WHERE player = 0 AND what = ?", {what});
    };
    const auto at = when(kSetBack);
    if (!at || (*at && visit.now > *at + kDay)) return {};
    return when(kBegunAnew) ? Letter::BegunAnew : when(kBroughtBack) ? Letter::BroughtBack : Letter::SetBack;
}
// Who has signed in on this device since then has heard of it.
std::string ToldOn(const Visit& visit, const std::string& deviceId) {
    return engine::Concat(kSetBack, ' ', DeviceIdentity(visit, deviceId));
}

std::string NewsOf(const Visit& visit, const ServerConfigRequest& request) {
    const std::string& news = visit.store.world.news;
    const auto letter = LossOf(visit);
    if (!letter || visit.store.database.Number("SELECT at FROM granted WHERE player = 0 AND what = ?",
                                               {ToldOn(visit, request.deviceId)}))
        return news;
    const std::string& loss = ContentOf(visit, *letter, request.language);
    return news.empty() ? loss : engine::Concat(loss, "\n\n", news);
}

ServerMsg<ServerConfig> Config(Visit& visit, const ServerConfigRequest& request) {
    const ServerWorld& world = visit.store.world;
    const auto bulletin = [](const std::string& text) { return GameBulletin{"Lanecrest", text}; };
    ServerConfig config{.version = world.newestVersion.empty() ? request.version : world.newestVersion,
                        .pauseServer = !world.closedNotice.empty(),
                        .pauseServerBulletin = bulletin(world.closedNotice),
                        .gameBulletin = bulletin(NewsOf(visit, request)),
                        .country = request.country,
                        .knowsDeviceIds = true, // else games of version 1.0 refuse this server
                        .beginsAccount = !Find(visit, DeviceIdentity(visit, request.deviceId))};
    for (Routes part : AllRoutes())
        for (const Route& route : part)
            if (std::string_view(route.key) != kConfigRoute)
                config.routeDict[route.key] = engine::Concat(visit.caller.address, kRouteFolder, route.key);
    return {.data = std::move(config)};
}

// ---- finding the account

// All that a player begins with. Records that were damaged, and of which there was no copy, begin anew.
void GiveWhatIsMissing(Visit& visit, const LoginRequest& request) {
    const GlobalConfigData& config = visit.tables.Global();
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

// Games keep notes on an account under its number, so a server that begins anew gives out other ones.
void BeginAccount(Visit& visit) {
    constexpr std::uint64_t kLeast = 100'000, kFirst = 800'000;
    const auto first = std::int64_t(kLeast + Luck(visit.store.world.seed)() % kFirst);
    visit.store.database.Run("INSERT INTO player (id) SELECT coalesce(max(id) + 1, ?) FROM player", {first});
    visit.me = visit.store.database.Number("SELECT last_insert_rowid()").value();
    SendLetter(visit, visit.me, Letter::Welcome);
}

// True when this binds the account to another service for the first time. Without an account afterwards, too
// many have begun where this one comes from.
bool FindAccount(Visit& visit, const LoginRequest& request) {
    const std::string device = DeviceIdentity(visit, request.deviceId);
    const std::string outside = request.facebookId.empty() ? "" : OutsideIdentity(request.facebookId);
    if (!outside.empty() && (visit.me = Find(visit, outside))) return false;
    visit.me = Find(visit, device);
    const bool isKnown = visit.me != 0;
    // This device's guest belongs to somebody else at the other service.
    const bool isTaken = isKnown && !outside.empty() && !visit.Mine<Profile>().facebookId.empty();
    if (!isKnown || isTaken) {
        visit.me = 0;
        if (!visit.store.lobby.newAccounts.Take(visit.caller.from, visit.store.world.now(), request.deviceId))
            return false;
        BeginAccount(visit);
    }
    if (!isKnown) Bind(visit, device, visit.me);
    if (outside.empty()) return false;
    Bind(visit, outside, visit.me);
    visit.Mine<Profile>().facebookId = request.facebookId;
    return true;
}

// The same for a request that arrives twice, though the database holds only its digest. Whoever was signed in
// before no longer is.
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

// Days on which the player was here, also when the game stays open over midnight.
void NoteDay(Visit& visit) {
    Profile& profile = visit.Mine<Profile>();
    if (!CorrectAndTellIfOver(profile.lastDay, visit)) return;
    profile.lastDay = Today(visit);
    profile.signInDays++;
    profile.videosWatched = 0;
}

std::vector<GameConfig> Downloads(Visit& visit, bool tables) {
    std::vector<GameConfig> files;
    for (const OfferedFile& file : visit.tables.Files())
        if (file.isTable == tables)
            files.push_back(
                {file.name, file.md5, engine::Concat(visit.caller.address, kFileFolder, file.name)});
    return files;
}

ServerMsg<LoginResponse> SignIn(Visit& visit, const LoginRequest& request) {
    if (request.deviceId.empty() || std::max(request.country.size(), request.language.size()) > kLongestCode)
        return {EErrorCode::Unknow};
    if (!request.facebookId.empty() && !visit.store.world.trustsOutsideIds)
        return {EErrorCode::ServerInnerError};
    const bool isFirstBinding = FindAccount(visit, request);
    if (!visit.me) return {EErrorCode::ServerInnerError}; // "later" is right
    const auto loss = LossOf(visit);
    const bool hearsOfLoss = loss && visit.GrantOnceToAnybody(ToldOn(visit, request.deviceId));
    GiveWhatIsMissing(visit, request);
    visit.EndMatch(nullptr);
    if (hearsOfLoss) SendLetter(visit, visit.me, *loss); // the news may go unseen behind a guide
    NoteOrigin(visit);

    Profile& profile = visit.Mine<Profile>();
    const auto season = WelcomeToSeason(visit, SeasonOf(visit));
    GiveRestOfSeasonPass(visit);
    GiveMissedClubAwards(visit);
    OpenLeftCards(visit);
    NoteDay(visit);
    profile.language = request.language;

    const Wallet& wallet = visit.Mine<Wallet>();
    const Equipment& equipment = MyEquipment(visit);
    const OperationData& config = visit.tables.operation;
    const auto isDue = [&](ETutorialType step) { return !HasFinished(profile, step); };
    return {.data = LoginResponse{
                .name = profile.name,
                .nationId = profile.nationId,
                .eloScore = profile.eloScore,
                .userId = std::to_string(visit.me),
                .coin = wallet.coin,
                .cash = wallet.cash,
                .ownedEquipList = equipment.owned,
                .fragmentList = equipment.fragments,
                .materialList = equipment.materials,
                .currentLevelId = visit.Mine<LevelProgress>().highest,
                .token = NewToken(visit, request),
                .facebookId = profile.facebookId,
                .avatarId = profile.avatarId,
                .loginDayIndex = profile.signInDays,
                .seasonRewardInfo = season,
                .equipBallUuids = equipment.ballsInUse,
                .equipPinUuid = equipment.pinInUse,
                .guideTutorial = isDue(ETutorialType::PlayTutorial),
                .guideOpenCard = isDue(ETutorialType::OpenCard),
                .guideChest = isDue(ETutorialType::Chest),
                .guideEquip = isDue(ETutorialType::EquipLevelup),
                .guideEquipPin = isDue(ETutorialType::EquipPin),
                .guideToken = isDue(ETutorialType::TokenAward),
                .guideTokenEffect = isDue(ETutorialType::TokenEffect),
                .guideFragmentCompound = isDue(ETutorialType::FragmentCompound),
                .guideBallChangePos = isDue(ETutorialType::BallChange),
                .videoRemainCnt = std::max(0, kVideosADay - profile.videosWatched),
                .questStatus = ClosedQuestions(visit),
                .matchCount = profile.matchCount,
                .drunkPlay = profile.drunkPlay,
                .dominoPlay = profile.dominoPlay,
                .strikePlay = profile.strikePlay,
                .equipLevelupCnt = profile.equipLevelupCnt,
                .rated = profile.isRated,
                .firstBindFacebook = isFirstBinding,
                .characterId = {0, 1, 2, 3},
                .shopInfo = ShopOf(visit),
                .novicePackage = NovicePackagesOf(visit),
                .displayCompareToggle = config.displayCompareToggle,
                .configList = Downloads(visit, true),
                .resourceList = Downloads(visit, false),
                .configVersion = visit.tables.Version(),
                .tokenInfo = SeasonPassOf(visit),
                .antiUserId = profile.antiUserId,
                .consumeMoney = profile.consumeMoney,
                .activitys = ActivitiesOf(visit),
                .limitGiftDot = HasFreePack(visit),
                .subscriptionSwitch = config.subscriptionSwitch,
                .inviteData = InvitationsOf(visit),
                .antiAddictionSwitch = config.antiAddictionSwitch,
                .isAmerica = config.isAmerica,
                .unlockInfo = profile.features,
                .bigWinTotalReward = WonInBets(visit),
                .isUnlockSystemWork = true,
                .tag = config.tag,
                .eloSceneList = HallsOf(visit, visit.me),
                .eloSeason = SeasonOf(visit),
                .userEloLevel = LeagueLevel(visit, visit.me),
            }};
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
    const Wallet& wallet = visit.Mine<Wallet>();
    const Equipment& equipment = MyEquipment(visit);
    return {visit.Mine<Profile>().eloScore,
            wallet.coin,
            wallet.cash,
            equipment.owned,
            equipment.materials,
            equipment.ballsInUse,
            equipment.pinInUse,
            equipment.fragments,
            visit.Mine<Profile>().matchCount,
            !HasFinished(visit.Mine<Profile>(), ETutorialType::EquipLevelup),
            visit.Mine<LevelProgress>().highest,
            ActivitiesOf(visit),
            LeagueLevel(visit, visit.me),
            HallsOf(visit, visit.me),
            SeasonPassOf(visit)};
}
ServerMsg<SyncDataResponse> Sync(Visit& visit, const SyncDataRequest&) {
    return {.data = BelongingsOf(visit)};
}

// What a sign-in would tell, for players who stay past a season's end.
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
    Profile& profile = visit.Mine<Profile>();
    if (!visit.store.world.trustsOutsideIds || request.bindId.empty() ||
        (!profile.facebookId.empty() && profile.facebookId != request.bindId))
        return {EErrorCode::ServerInnerError};
    const std::string identity = OutsideIdentity(request.bindId);
    if (const PlayerId owner = Find(visit, identity))
        return {.data = BindAccountResponse{.bindSuccess = owner == visit.me}};
    Bind(visit, identity, visit.me);
    profile.facebookId = request.bindId;
    return {.data = BindAccountResponse{.bindSuccess = true}};
}

}

void BindToDevice(Visit& visit, PlayerId player, const std::string& deviceId) {
    visit.store.database.Run("DELETE FROM identity WHERE player = ?", {player});
    Bind(visit, DeviceIdentity(visit, deviceId), player);
}

Routes AccountRoutes() {
    static constexpr Route routes[] = {
        {kConfigRoute, Kind::Open, Follow<Config>},
        {"UserLogin", Kind::Open, Follow<SignIn>},
        {"Heartbeat", Kind::Open, Follow<Beat>},
        {"UserSyncData", Kind::Asks, Follow<Sync>},
        {"SeasonResult", Kind::Finishes, Follow<EndOfSeason>},
        {"UserCheckAccount", Kind::Changes, Follow<BindOutside>},
    };
    return routes;
}

}
