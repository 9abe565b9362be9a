// Goes through the game as a new player does, by touches alone, and leaves a picture of every place.
#include "engine/base/Settings.h"
#include "engine/canvas/RectTransform.h"
#include "engine/canvas/ScrollView.h"
#include "engine/scene/World.h"
#include "game/core/log/GameLog.h"
#include "game/core/settings/Preferences.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/src/journey/Clubs.h"
#include "tools/src/journey/Demands.h"
#include "tools/src/journey/Equipment.h"
#include "tools/src/journey/Events.h"
#include "tools/src/journey/FirstDays.h"
#include "tools/src/journey/Friends.h"
#include "tools/src/journey/Goals.h"
#include "tools/src/journey/Looks.h"
#include "tools/src/journey/OtherHalf.h"
#include "tools/src/journey/Ranks.h"
#include "tools/src/journey/Rewards.h"
#include "tools/src/journey/Shop.h"
#include "tools/stage/Bowler.h"
#include "tools/stage/FunModes.h"
#include "tools/stage/Offers.h"
#include "tools/stage/Stage.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/Tutorial.h"

#include <cstdio>
#include <optional>
#include <span>
#include <vector>

using namespace engine;
using namespace game;

namespace {

constexpr const char* kUsage =
    R"(usage: tools/journey DIR [--first-days | --other-values] [--quick] [--frames N] [--size 1080x1920]
       [--language English]

Begins as a new player: signs in, learns to throw, enters a match and leaves it, and opens every page of the game, all
by touches, and puts pictures into DIR. Ends with 0 when all places were reached, and all there was as players take
for granted (tools/stage/expectations).

--first-days    the player stays instead: plays on, and follows every guide
--other-values  the server tells the opposite of all that it tells players alike, such as the classic ladder
--quick         only looks at each place; else it tries there what can be touched, which takes longer
--frames        films all of it, every Nth frame, and lists in motion.txt what came, went or jumped at once; looks only
)";

// What leads to a place: a control of the window in front.
struct Step {
    EWindow place;
    const char* control = nullptr; // pressed there, to go on to the next
};

constexpr Step kWayIn[] = {{EWindow::License, "agree"}, {EWindow::Login, "guest"}};
constexpr Step kAfterTutorial[] = {
    {EWindow::Quest, "yes"}, {EWindow::ChooseNation, "Nation"}, {EWindow::ChooseNation, "freeChoose"}};
constexpr Step kToMatch[] = {
    {EWindow::MainPage, "play"}, {EWindow::MapChooseWnd, "play"}, {EWindow::MatchSearch}};
constexpr Step kOutOfMatch[] = {{EWindow::Battle, "pause"},
                                {EWindow::BattleSetting, "exit"},
                                {EWindow::CommonPopup, "ok"},
                                {EWindow::MatchResult, "leave"}};
constexpr Step kComeBack[] = {{EWindow::MainPage}};
constexpr Step kToThrow[] = {{EWindow::BowlingChallenge, "start"}};
constexpr Step kCollect[] = {{EWindow::BowlingChallengeResult, "collect"}};
constexpr Step kBackFromChallenge[] = {{EWindow::BowlingChallenge, "back"}};

WindowBase* Shown(EWindow id) {
    WindowBase* front = UIManager::Instance().Front();
    return front && front->WindowId() == id && front->IsInteractable() ? front : nullptr;
}

Object* Control(EWindow place, const char* name) {
    WindowBase* window = Shown(place);
    if (!window) return nullptr;
    for (const RectTransform* seen : window->Owner().AllInChildren<RectTransform>(false))
        if (seen->Owner().name == name) return &seen->Owner();
    return nullptr;
}

bool Follow(Stage& stage, std::span<const Step> way) {
    constexpr float kPatience = 20, kSettled = 1; // seconds
    for (const Step& step : way) {
        const auto isThere = [&] {
            return step.control ? Control(step.place, step.control) != nullptr : Shown(step.place) != nullptr;
        };
        if (!stage.RunUntil(isThere, kPatience)) {
            stage.TakePicture("lost");
            std::fprintf(stderr, "%s wasn't reached, or has no %s.\n", NameOf(step.place),
                         step.control ? step.control : "window");
            const std::vector<std::string> log = GameLog::GetLogContent();
            for (std::size_t i = log.size() - std::min<std::size_t>(log.size(), 30); i < log.size(); i++)
                std::fprintf(stderr, "%s\n", log[i].c_str());
            return false;
        }
        stage.Run(kSettled);
        stage.TakePicture(NameOf(step.place));
        if (!step.control) continue;
        while (Object* control = Control(step.place, step.control)) {
            const bool isFree = IsTouchable(*control);
            stage.Tap(*control);
            if (isFree) break;
            stage.Run(kSettled); // that was a reward in front of it
        }
    }
    return true;
}

// Until the player has thrown once.
bool BeginMatch(Stage& stage) {
    Bowler bowler(stage);
    return stage.RunUntil([&] { return bowler.IsAsked(); }, 90) && bowler.Throw();
}

// From its card, the last but one, to a throw and back.
bool PlayChallenge(Stage& stage) {
    Bowler bowler(stage);
    for (int i = 0; i < 2; i++) {
        stage.Tap(*Control(EWindow::MainPage, "left"));
        stage.Run(1);
    }
    stage.TakePicture("ChallengeCard");
    const auto& cards = Control(EWindow::MainPage, "modes")->Need<ScrollView>().Content()->Owner().Children();
    stage.Tap(*cards[cards.size() - 2]->FindDeep("play"));
    if (!Follow(stage, kToThrow) || !stage.RunUntil([&] { return bowler.IsAsked(); }, 20) || !bowler.Throw())
        return false;
    const auto isCounted = [] {
        return Shown(EWindow::BowlingChallengeResult) || Shown(EWindow::BowlingChallenge);
    };
    return stage.RunUntil(isCounted, 20) && (Shown(EWindow::BowlingChallenge) || Follow(stage, kCollect)) &&
           Follow(stage, kBackFromChallenge) && RefuseOffers(stage);
}

bool PlayFunModes(Stage& stage) {
    using enum FunPlayType;
    return std::ranges::all_of(std::array{drunkBowling, dominoBowling, strikeMaster},
                               [&](FunPlayType mode) { return PlayFunMode(stage, mode); });
}

void See(Stage& stage, const Object& tab, const std::string& name) {
    if (!tab.IsActive()) return;
    stage.Tap(tab);
    stage.Run(1);
    stage.TakePicture(name);
    if (const Object* close =
            Control(EWindow::Quest, "close")) { // the page asks what the player thinks of it
        stage.Tap(*close);
        stage.Run(1);
    }
}

// Behind the other tabs of the lobby, and the page's own tabs. A page that isn't open yet says so. A guide
// leads to the friends first.
bool SeePages(Stage& stage) {
    using enum ELobbyPage;
    for (ELobbyPage page : {Social, Rank, Equip, Shop, Social}) {
        const auto i = std::size_t(page);
        const Object *tabs = Control(EWindow::MainPage, "tabs"), *pages = Control(EWindow::MainPage, "pages");
        if (!tabs || !pages) return false;
        const std::string name = NameOf(kLobbyTabs[i].home);
        See(stage, *tabs->Children()[i], name);
        const auto inner = pages->Children()[i]->AllInChildren<TabBar>(false);
        if (inner.empty()) continue;
        const auto& places = inner[0]->Owner().Children();
        for (std::size_t place = 0; place < places.size(); place++)
            if (int(place) != inner[0]->Current()) See(stage, *places[place], name);
    }
    return true;
}

// The profiles of the player, and of a friend from the page of friends.
bool SeeProfiles(Stage& stage) {
    static constexpr Step profile[] = {{EWindow::Profile, "close"}, {EWindow::MainPage}};
    stage.Tap(*Control(EWindow::MainPage, "topbar")->FindDeep("player"));
    if (!stage.RunUntil([] { return Control(EWindow::Profile, "balls"); }, 5)) return false;
    stage.Tap(*Control(EWindow::Profile, "balls")->Children()[2]);
    if (!Follow(stage, profile)) return false;
    stage.Run(1);
    stage.Tap(*Control(EWindow::MainPage, "pageTabs")->Children().back());
    stage.Run(1);
    const Object* row = Control(EWindow::MainPage, "Friend");
    if (!row) return false;
    stage.Tap(*row->FindDeep("avatar"));
    stage.Run(1);
    stage.TakePicture("menu");
    stage.Tap(*UIManager::Instance().Owner().FindDeep("bubbles")->FindDeep("view"));
    return Follow(stage, profile);
}

// Begins anew, with a player who has played so many matches: what came of the throws before it changes
// nothing.
struct Chapter {
    const char* name;
    int matches;
    std::vector<bool (*)(Stage&)> sights;
    int week = 0;
};
constexpr int kOpenFriends = 2, kAllOpen = 8; // matches
const Chapter kChapters[] = {
    {"challenge", 0, {PlayChallenge}},
    {"pages", kOpenFriends, {SeePages, SeeProfiles, SeeFriends, SeeMyself, SeeRanks, SeeShop, SeeRewards}},
    {"equipment", kOpenFriends, {SeeEquipment}},
    {"clubs", kAllOpen, {SeeClubs}},
    {"goals", kAllOpen, {SeeGoals, PayForOffers}},
    {"events", kAllOpen, {SeeEvents}},
    {"fun modes", kAllOpen, {PlayFunModes}},
    {"season's end", kAllOpen, {SeeSeasonEnd}},
    {"treasure", kAllOpen, {SeeTreasure}}, // another one each week
    {"second treasure", kAllOpen, {SeeTreasure}, 1},
    {"third treasure", kAllOpen, {SeeTreasure}, 2},
    {"fourth treasure", kAllOpen, {SeeTreasure}, 3},
};

bool Travel(Stage& stage, const std::string& language, bool isGuided) {
    using enum StageServers::Outside;
    const auto outside = isGuided ? Nobody : Everybody; // the other way leads through the store, too
    std::optional<StageServers> servers(outside);
    stage.BeginChapter("new player");
    servers->StartAsNewPlayer(language);
    if (!Follow(stage, kWayIn) || !PlayTutorial(stage, false) || !Follow(stage, kAfterTutorial)) return false;
    if (!RefuseOffers(stage) || !Follow(stage, kToMatch)) return false;
    if (isGuided) return SpendFirstDays(stage, *servers);
    if (!BeginMatch(stage) || !Follow(stage, kOutOfMatch) || !RefuseOffers(stage)) return false;
    return std::ranges::all_of(kChapters, [&](const Chapter& chapter) {
        constexpr double kWeek = 7 * 24 * 3600;
        World::Quit();
        stage.Run(0);
        servers.reset();
        servers.emplace(outside).ahead = chapter.week * kWeek;
        stage.BeginChapter(chapter.name);
        Settings::RemoveAll();
        Preferences::defaultLanguage = language;
        Settings::Save(); // the game reads them anew
        servers->StartAsKnownGuest(chapter.matches);
        return RefuseOffers(stage) && Follow(stage, kComeBack) && FollowNews(stage) && RefuseOffers(stage) &&
               std::ranges::all_of(chapter.sights, [&](auto see) { return see(stage); });
    });
}

}

int main(int count, char** words) try {
    std::optional<Offscreen::Size> size = Offscreen::Size();
    std::string language = "English";
    bool valid = count > 1 && words[1][0] != '-', isGuided = false, hasOtherValues = false, isQuick = false;
    int frames = 0;
    for (int i = 2; i < count && valid; i++) {
        const std::string_view word = words[i];
        if (word == "--first-days")
            isGuided = true;
        else if (word == "--other-values")
            hasOtherValues = true;
        else if (word == "--quick")
            isQuick = true;
        else if (word == "--frames" && ++i < count)
            valid = isQuick = (frames = ParseNumber<int>(words[i]).value_or(0)) > 0;
        else if (word == "--size" && ++i < count)
            valid = bool(size = Offscreen::ParseSize(words[i]));
        else if (word == "--language" && ++i < count)
            language = words[i];
        else
            valid = false;
    }
    if (!valid) {
        std::fputs(kUsage, stderr);
        return 2;
    }
    if (!isQuick) PrepareToSuppose();
    Stage stage(words[1], *size);
    if (frames) stage.FilmAll(frames);
    Demands demands(stage);
    const bool hasArrived = hasOtherValues ? PlayWithOtherValues(stage) : Travel(stage, language, isGuided);
    return hasArrived && demands.AreMet() ? 0 : 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
