#include "tools/stage/StageServers.h"

#include "common/records/LoginRecords.h"
#include "engine/base/Text.h"
#include "engine/base/Worker.h"
#include "engine/scene/Scene.h"
#include "game/core/providers/StoreService.h"
#include "game/core/providers/VideoProvider.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Session.h"
#include "server/core/Ask.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Friends.h"
#include "server/rules/Leagues.h"

#include <regex>

using namespace engine;
using namespace game;
using namespace game::server;

namespace {

// Always the same morning, so that no run meets midnight or a season's end by chance.
constexpr double kBegin = 1798185600; // 25 December 2026, 8:00

// As a game on that device would. A new device gets a new account.
LoginResponse SignIn(GameServer& server, const std::string& deviceId) {
    return Ask<LoginResponse>(server, "UserLogin", "", Session::NewNumber(),
                              LoginRequest{.deviceId = deviceId})
        .data.value();
}
PlayerId PlayerOn(const std::string& deviceId, Servers& servers) {
    return servers.store.PlayerOf(SignIn(servers.game, deviceId).token);
}

// By their number, since the token ends when they sign in elsewhere.
Visit VisitSignedIn(Servers& servers) {
    return {servers.store, {ParseNumber<PlayerId>(Player().userId).value()}};
}

}

void LetHavePlayed(Servers& servers, const std::string& deviceId, int matches, ETutorialType last) {
    GameServer& server = servers.game;
    const LoginResponse player = SignIn(server, deviceId);
    Visit visit(servers.store, {servers.store.PlayerOf(player.token)});
    visit.Mine<Profile>().matchCount += matches;
    visit.Save();
    for (int step = 0; step <= int(last); step++)
        Ask<EmptyResponse>(server, "UserFinishTutorial", player.token, Session::NewNumber(),
                           FinishTutorialRequest{.tutorialType = ETutorialType(step)});
}

void StartAsGuest(std::function<void()> then) {
    Scene::Load("Boot", LoadMode::Single, [then = std::move(then)](Scene*) {
        Preferences::licenseAgreed = true;
        Preferences::defaultLoginType = ELoginType::Guest;
        then();
    });
}

StageServers::StageServers(Outside trusted, const std::filesystem::path& package)
    : DirectServers({.folder = path,
                     .package = package,
                     .now = [] { return kBegin; },
                     .seed = 1,
                     .durability = Durability::Crash,
                     .trustsOutsideIds = trusted == Outside::Everybody,
                     .hasStore = [] { return StoreService::Instance().IsAvailable(); },
                     .hasVideos = [] { return VideoProvider::Instance().IsInitialized(); }}) {
    folder = path;
    running = this;
    Session::server = kAddress;
    Worker::SetSynchronous(true); // for good: frames that aren't drawn would outrun the work of other threads
}

StageServers::~StageServers() {
    Session::server.clear();
    folder.clear();
    running = nullptr;
}

// ---- to begin the game

void StageServers::StartAsNewPlayer(const std::string& language) {
    Scene::Load("Boot", LoadMode::Single, [language](Scene*) { Preferences::defaultLanguage = language; });
}

void StageServers::StartAsKnownGuest(int matches, ETutorialType last) {
    StartAsGuest([this, matches, last] {
        LetHavePlayed(Now(), Session::DeviceId(), matches, last);
        if (matches > 0) {
            MeetOthers();
            HaveSomeOfAll();
        }
    });
}

void StageServers::MeetOthers() {
    const PlayerId known = PlayerOn("friend", Now()), stranger = PlayerOn("stranger", Now());
    Visit visit(Now().store, {PlayerOn(Session::DeviceId(), Now())});
    visit.Mine<FriendCircle>() = {{known}, {stranger}};
    visit.Of<FriendCircle>(known).friends = {visit.me};
    visit.Save();
}

void StageServers::HaveSomeOfAll() {
    Visit visit(Now().store, {PlayerOn(Session::DeviceId(), Now())});
    visit.Mine<Wallet>() = {.coin = 200'000, .cash = 2'000};
    constexpr int kIcefloe = 3, kTopLevel = 5;
    const struct {
        EItemType type;
        int id, count; // `id`: in the table of its type
    } gifts[] = {{EItemType::Equip, kIcefloe, 1}, {EItemType::Equip, 4, 1},     {EItemType::Equip, 4, 9},
                 {EItemType::Equip, 9, 1},        {EItemType::Equip, 15, 1},    {EItemType::Equip, 42, 9},
                 {EItemType::Material, 2, 9},     {EItemType::Fragment, 5, 31}, {EItemType::Fragment, 12, 12},
                 {EItemType::Fragment, 201, 15},  {EItemType::Fragment, 202, 7}};
    for (const auto& [type, id, count] : gifts) Give(visit, type, id, count);
    NoteRating(visit, visit.me); // which brings the seat in the league
    constexpr int kWins = 7;     // enough for levels of the season pass, and for an achievement
    Did(visit, visit.me, Deed::Win, kWins - CountOf(visit, visit.me, Deed::Win));
    auto& owned = MyEquipment(visit).owned;
    std::ranges::find(owned, kIcefloe, &EquipItem::id)->level = kTopLevel; // it was given above
    visit.Save();
}

// ---- about the player who is signed in

void StageServers::SignInElsewhere() { SignIn(Now().game, Session::DeviceId()); }

// The server and the game learn it both, as if a reply had told the game.
void StageServers::PassLevels(int count) {
    Visit visit = VisitSignedIn(Now());
    Player().currentLevel = count - 1; // counted from 0
    visit.Mine<LevelProgress>().highest = Player().currentLevel;
    visit.Save();
}

void StageServers::EarnCoins(int count) {
    Visit visit = VisitSignedIn(Now());
    visit.Mine<Wallet>().coin += count;
    Player().coin = visit.Mine<Wallet>().coin;
    visit.Save();
}

std::optional<StageServers::Money> StageServers::Balance() {
    const PlayerId player = Now().store.PlayerOf(Session::token);
    if (!player) return {};
    Visit visit(Now().store, {player});
    const Wallet& wallet = visit.Mine<Wallet>();
    return Money{wallet.coin, wallet.cash};
}

std::string StageServers::Kept() {
    // Times, the day, which any request notes, and the features that the lobby has told of by itself.
    static const std::regex kPassing(
        R"([0-9]{9,}(\.[0-9]+)?|"features":[^\]]*|"remainDuration":[0-9]+|"day":[0-9]+|"checksum":[-0-9]+)");
    Store& store = Now().store;
    const std::vector<std::string> topics =
        store.database.Texts("SELECT topic || ' ' || record FROM state WHERE player = ? ORDER BY topic",
                             {store.PlayerOf(Session::token)});
    std::string kept;
    for (const std::string& topic : topics) kept += std::regex_replace(topic, kPassing, "") + '\n';
    return kept;
}
