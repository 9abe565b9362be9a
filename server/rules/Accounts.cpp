// Signing in: which account a game plays with, and all that the game is told of it then. Also the heartbeat,
// by which a game says every few seconds that its player is here.
#include "server/rules/Accounts.h"

#include "common/records/AccountRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/SeasonResultRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "common/rules/GuestNames.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Bets.h"
#include "server/rules/Challenges.h"
#include "server/rules/ClubAwards.h"
#include "server/rules/Friends.h"
#include "server/rules/Invitations.h"
#include "server/rules/Leagues.h"
#include "server/rules/Mails.h"
#include "server/rules/Matches.h"
#include "server/rules/Packages.h"
#include "server/rules/Profiles.h"
#include "server/rules/RewardCards.h"
#include "server/rules/SeasonPass.h"
#include "server/rules/Shop.h"
#include "server/rules/Times.h"
#include "server/rules/Treasures.h"
#include "server/rules/Turns.h"
#include "server/rules/Videos.h"
#include "server/store/Replies.h"
#include "server/store/SetBack.h"

namespace game::server {

namespace {

constexpr std::size_t kLongestCode = 40; // of a country or a language

// ---- identities, by which the database finds an account: of a device, or of a player at another service

// All servers on one machine hear the same device id from a game. It must open nothing on a server that
// others can reach, so the key of such a server is part of the identity.
std::string DeviceIdentity(const Visit& visit, const std::string& deviceId) {
    return "key " + Sha256Hex(engine::Concat(visit.store.keyPin, ' ', deviceId));
}
std::string OutsideIdentity(const std::string& id) { return "outside " + id; }

PlayerId Find(Visit& visit, const std::string& identity) { // 0: nobody
    return visit.store.database.Number("SELECT player FROM identity WHERE name = ?", {identity}).value_or(0);
}
void Bind(Visit& visit, const std::string& identity, PlayerId player) {
    visit.store.database.Run("INSERT OR IGNORE INTO identity VALUES (?, ?)", {identity, player});
}

// ---- before signing in

// When `what` was noted for all players, see SetBack.h; nothing: never.
std::optional<std::int64_t> WhenNoted(const Visit& visit, const std::string& what) {
    return visit.store.database.Number("SELECT at FROM granted WHERE player = 0 AND what = ?", {what});
}

// The letter that tells players what they have lost because the database was damaged. Nothing a day later.
std::optional<Letter> LossOf(const Visit& visit) {
    const std::optional<std::int64_t> lostAt = WhenNoted(visit, kSetBack); // 0: just now
    if (!lostAt) return {};
    if (*lostAt != 0 && visit.now > *lostAt + kDay) return {};
    if (WhenNoted(visit, kBegunAnew)) return Letter::BegunAnew;
    if (WhenNoted(visit, kBroughtBack)) return Letter::BroughtBack;
    return Letter::SetBack;
}
// This is noted when somebody signs in on the device after a loss, and so has heard of it.
std::string ToldOn(const Visit& visit, const std::string& deviceId) {
    return engine::Concat(kSetBack, ' ', DeviceIdentity(visit, deviceId));
}

std::string NewsOf(const Visit& visit, const ServerConfigRequest& request) {
    const std::string& news = visit.store.world.news;
    const std::optional<Letter> letter = LossOf(visit);
    if (!letter || WhenNoted(visit, ToldOn(visit, request.deviceId))) return news;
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

// Gives new players all that they begin with, and others what a damaged record has cost them.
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

// Games keep notes on an account under its number. So the first account of a server has a random one, and a
// server that begins anew doesn't give out the same numbers again.
void BeginAccount(Visit& visit) {
    constexpr std::uint64_t kLeast = 100'000, kChoices = 800'000;
    const auto first = std::int64_t(kLeast + Luck(visit.store.world.seed)() % kChoices);
    visit.store.database.Run("INSERT INTO player (id) SELECT coalesce(max(id) + 1, ?) FROM player", {first});
    visit.me = visit.store.database.Number("SELECT last_insert_rowid()").value();
    SendLetter(visit, visit.me, Letter::Welcome);
}

// Sets `visit.me` to the account that the request means, which may be a new one; to 0 when too many have
// begun at the caller's address lately. Returns whether this first binds the account to another service.
bool FindAccount(Visit& visit, const LoginRequest& request) {
    const std::string device = DeviceIdentity(visit, request.deviceId);
    const std::string outside = request.facebookId.empty() ? "" : OutsideIdentity(request.facebookId);
    if (!outside.empty()) {
        visit.me = Find(visit, outside);
        if (visit.me != 0) return false;
    }
    visit.me = Find(visit, device);
    const bool isKnown = visit.me != 0;
    // The device's account is already bound to somebody else at the other service.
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

// The token by which the game is known from now on; the one before is worth nothing any more. It is made of
// the request, so that one that arrives twice gets the same token again: the database holds only its digest.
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

// All that the game is told of the player when it begins.
LoginResponse DescribeAll(Visit& visit, const LoginRequest& request) {
    const Profile& profile = visit.Mine<Profile>();
    const Wallet& wallet = visit.Mine<Wallet>();
    const Equipment& equipment = MyEquipment(visit);
    const OperationData& config = visit.tables.operation;
    const auto isDue = [&](ETutorialType step) { return !HasFinished(profile, step); };
    return {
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
    };
}

ServerMsg<LoginResponse> SignIn(Visit& visit, const LoginRequest& request) {
    if (request.deviceId.empty() || std::max(request.country.size(), request.language.size()) > kLongestCode)
        return {EErrorCode::Unknow};
    if (!request.facebookId.empty() && !visit.store.world.trustsOutsideIds)
        return {EErrorCode::ServerInnerError};
    const bool isFirstBinding = FindAccount(visit, request);
    if (!visit.me) return {EErrorCode::ServerInnerError}; // the game asks its player to try again later
    const std::optional<Letter> loss = LossOf(visit);
    const bool hearsOfLoss = loss && visit.GrantOnceToAnybody(ToldOn(visit, request.deviceId));
    GiveWhatIsMissing(visit, request);
    visit.EndMatch(nullptr);
    if (hearsOfLoss) SendLetter(visit, visit.me, *loss); // the news may go unseen behind a guide
    NoteOrigin(visit);

    // What has happened since the last visit.
    const std::optional<SeasonRewardInfo> season = WelcomeToSeason(visit, SeasonOf(visit));
    GiveRestOfSeasonPass(visit);
    GiveMissedClubAwards(visit);
    OpenLeftCards(visit);
    NoteDay(visit);
    visit.Mine<Profile>().language = request.language;

    LoginResponse reply = DescribeAll(visit, request);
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
    const Wallet& wallet = visit.Mine<Wallet>();
    const Equipment& equipment = MyEquipment(visit);
    return {.eloScore = visit.Mine<Profile>().eloScore,
            .coin = wallet.coin,
            .cash = wallet.cash,
            .ownedEquipList = equipment.owned,
            .materialList = equipment.materials,
            .equipBallUuid = equipment.ballsInUse,
            .equipPinUuid = equipment.pinInUse,
            .fragmentList = equipment.fragments,
            .matchCount = visit.Mine<Profile>().matchCount,
            .guideEquip = !HasFinished(visit.Mine<Profile>(), ETutorialType::EquipLevelup),
            .currentLevelId = visit.Mine<LevelProgress>().highest,
            .activitys = ActivitiesOf(visit),
            .userEloLevel = LeagueLevel(visit, visit.me),
            .eloSceneList = HallsOf(visit, visit.me),
            .tokenInfo = SeasonPassOf(visit)};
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

// Binds the account to the player's id at another service, so that it can be found from other devices. That
// fails if the id belongs to another account.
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
