// Plays a single level by touches, without a display, and leaves pictures of its moments.
#include "engine/platform/Screen.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"
#include "tools/src/Command.h"
#include "tools/stage/Bowler.h"
#include "tools/stage/FunModes.h"
#include "tools/stage/Hands.h"
#include "tools/stage/MakersTools.h"
#include "tools/stage/Stage.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Tutorial.h"

using namespace engine;
using namespace game;

namespace {

constexpr const char* kUsage =
    R"(usage: tools/level NUMBER|tutorial|drunk|domino|strikes|makers DIR [--size 1080x1920] [--film]
       [--frames N]

Plays the level of that number on the map, from 1, a fun mode or the makers' tools, and puts pictures into DIR: of its
moments, or ten a second of all throws. Ends with 0 when the result window was reached.

--frames  films all of it, every Nth frame, and lists in motion.txt what came, went or jumped at once
)";

enum class What { Level, Tutorial, FunMode, MakersTools };

struct Options {
    What what = What::Level;
    int level = 0;                // of a level: its place on the map, from 0
    FunPlayType mode{};           // of a fun mode
    std::filesystem::path folder; // for the pictures
    Offscreen::Size size;
    bool isFilmed = false;
    int framesAPicture = 0; // 0: not all of it is filmed
};

// False when it is none of these.
bool ParseWhat(std::string_view word, Options& options) {
    using enum FunPlayType;
    // The words that the usage text offers for the fun modes, each beside the mode it picks.
    constexpr std::pair<std::string_view, FunPlayType> kFunModes[] = {
        {"drunk", drunkBowling}, {"domino", dominoBowling}, {"strikes", strikeMaster}};
    for (const auto& [name, mode] : kFunModes)
        if (word == name) {
            options.what = What::FunMode;
            options.mode = mode;
            return true;
        }
    if (word == "tutorial" || word == "makers") {
        options.what = word == "makers" ? What::MakersTools : What::Tutorial;
        return true;
    }
    // A word that is no number becomes 0 and is refused below, as 0 and negative numbers are. "12"
    // gives level 11, its place counted from 0.
    const int number = ParseNumber<int>(word).value_or(0);
    options.level = number - 1;
    return number > 0;
}

// Nothing when they make no sense.
std::optional<Options> ParseOptions(std::span<char*> words) {
    Options options;
    // The word and the folder must come first and in this order. Without both, nothing else is
    // read.
    if (words.size() < 2 || !ParseWhat(words[0], options)) return {};
    options.folder = words[1];
    const bool isRead = ReadOptions(
        words.subspan(2),
        {{"--film", options.isFilmed}, {"--frames", options.framesAPicture}, {"--size", options.size}});
    return isRead ? std::optional(options) : std::nullopt;
}

// Gives the window only while it lies on top and takes input. One that is covered, or that doesn't
// react yet, counts as not shown, so a tap never goes to it too early. Callers use the result both
// as a test and as the window itself.
WindowBase* Shown(EWindow id) {
    WindowBase* top = UIManager::Instance().GetTop();
    return top && top->WindowId() == id && top->IsInteractable() ? top : nullptr;
}

// From the map to its lane. False when there is no such level.
bool BeginLevel(Stage& stage, StageServers& servers, int level) {
    // The message adds 1 again, so that it names the number as it was typed.
    const auto* config = Module<GameDataHub>::Instance()->GetLevelConfig(level);
    if (!config) {
        std::fprintf(stderr, "There is no level %d.\n", level + 1);
        return false;
    }
    // Counted from 0, the place is also the number of levels before this one: level 12 has 11 of
    // them.
    servers.PassLevels(level);
    stage.Run(0.2f);
    UIManager::Instance().ShowWindow(EWindow::ChooseLevel);
    if (!stage.RunUntil([] { return Shown(EWindow::ChooseLevel); }, 5)) return false;
    stage.TakePicture("map");
    const WindowBase& map = *Shown(EWindow::ChooseLevel); // which stays open until the level begins
    SignalMgr::Raise<EGameEvent::ChooseLevelNode>(config);
    stage.Run(0.5f);
    stage.TakePicture("level");
    stage.Tap(PartOf(map.Owner(), "start"));
    return true;
}

// Waits and throws in turn until the result window is on top. It gives up when neither a request
// for a throw nor the result comes in time, or when a throw fails.
bool PlayLevel(Stage& stage, StageServers& servers, const Options& options) {
    if (!BeginLevel(stage, servers, options.level)) return false;
    Bowler bowler(stage);
    stage.Film(options.isFilmed);
    stage.Run(1.5f);
    stage.TakePicture("intro");
    const auto isOver = [] { return Shown(EWindow::SingleLevelResult) != nullptr; };
    while (!isOver()) {
        // The result ends this wait too, since nobody is asked for a throw after the last one.
        if (!stage.RunUntil([&] { return bowler.IsAsked() || isOver(); }, 20)) return false;
        // The wait may have ended with the result, and then there is nothing left to throw at.
        if (!isOver() && !bowler.Throw()) return false;
    }
    stage.Run(1);
    stage.TakePicture("end");
    stage.Tap({float(Screen::Width()) / 2, float(Screen::Height()) / 2}); // past the reward
    stage.Run(1.5f);
    stage.TakePicture("way-on");
    return true;
}

bool Play(Stage& stage, StageServers& servers, const Options& options) {
    switch (options.what) {
    case What::MakersTools:
        return TryMakersTools(stage);
    case What::FunMode:
        stage.Film(options.isFilmed);
        return PlayFunMode(stage, options.mode);
    case What::Tutorial:
        GuideManager::StartGuidePVP();
        GameFramework::StartTutorial();
        return PlayTutorial(stage, options.isFilmed);
    case What::Level:
        return PlayLevel(stage, servers, options);
    }
    // Each case returns, so only a value outside the enum gets here.
    return false;
}

}

// The try covers the whole body. When something throws, the servers and the stage are already gone
// by the time the message is printed, and the program ends with 1.
int main(int count, char** words) try {
    const std::span arguments(words + 1, words + count);
    const std::optional<Options> options = ParseOptions(arguments);
    if (!options) return PrintHelp(kUsage, arguments);
    // The last argument replaces a value that the environment already has.
    if (options->what == What::MakersTools)
        setenv("LANECREST_MAKERS", "1", 1); // the game reads it as it starts
    // Made before the servers and so destroyed after them.
    Stage stage(options->folder, options->size);
    // Comes before the login, so that the pictures take in the start as well.
    if (options->framesAPicture > 0) stage.FilmAll(options->framesAPicture);
    StageServers servers;
    stage.BeginChapter("play");
    servers.StartAsKnownGuest();
    // The play needs a player who is logged in. A failure here gets its own message, apart from
    // that of a play that got stuck.
    if (!stage.RunUntil([] { return GameFramework::IsLoginSuccess; }, 10))
        throw Fault("The game doesn't start.");
    Module<GiftBagManager>::Instance()->wasShown = true; // else one opens over the play
    if (Play(stage, servers, *options)) return 0;
    std::fputs("The play didn't reach its result.\n", stderr);
    return 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
