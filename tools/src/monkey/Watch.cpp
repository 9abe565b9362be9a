#include "tools/src/monkey/Watch.h"

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Sight.h"

#include <csignal>
#include <cstring>
#include <unistd.h>

using namespace engine;
using namespace game;

// The sanitizers have this function. A program that is built with them doesn't get the signal of a crash,
// but this call.
extern "C" __attribute__((weak)) void __sanitizer_set_death_callback(void (*)());

namespace {

// Seconds.
constexpr double kLongestAction = 15; // who takes longer has looked away
constexpr double kLongestWait = 30;   // for an answer that was lost
constexpr double kNothingToTouch = 35, kNothingChanges = 180, kNoThrow = 400; // from when on it is a fault

// The last actions, in plain memory: after a crash, nothing else can be relied on.
constexpr std::size_t kTrail = 50;
char trail[kTrail][200];
std::size_t noted = 0; // actions so far; the last one is at (noted - 1) % kTrail

void TellTrail() {
    for (std::size_t i = noted < kTrail ? 0 : noted - kTrail; i < noted; i++) {
        const char* line = trail[i % kTrail];
        if (write(STDERR_FILENO, line, strlen(line)) < 0) return;
    }
}

void OnCrash(int signal) {
    TellTrail();
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

// The fault without its numbers: with another ball it is the same.
std::string KindOf(const std::string& fault) {
    std::string kind;
    for (char c : fault)
        if (!std::isdigit(static_cast<unsigned char>(c))) kind += c;
    return kind;
}

// The game's state, its window and the popups above it.
std::string Where() {
    const UIManager& ui = UIManager::Instance();
    const StateManager* states = GameFramework::gameStateManager();
    std::string place = states ? states->CurrentStateName() : "no state";
    if (const WindowBase* top = ui.GetTop())
        place += Concat(", ", NameOf(top->WindowId()), top->IsShown() ? "" : " (hidden)");
    for (const EWindow id : WindowIds())
        if (ui.GetPopupWindow(id)) place += Concat(", ", NameOf(id));
    return place + (ui.loadingShow() ? ", waiting" : "");
}

// What the game says of answers that were spoilt on the way.
bool IsOfConnection(const std::string& fault) {
    constexpr const char* kWords[] = {"NetworkError",   "RequestTimeout", "Deserialize", "DecryptFailed",
                                      "decrypted data", "error 40",       "error: 40"};
    return std::ranges::any_of(kWords, [&](const char* word) { return fault.find(word) != fault.npos; });
}

// Of code whose objects are gone.
bool IsOfWhatEnded(const std::string& fault) {
    return fault.ends_with("isn't there") || fault.find("Get response error: Unknow") != fault.npos ||
           fault.ends_with("has been destroyed") || fault.find(" misses its ") != fault.npos;
}

}

Watch::Watch() {
    if (__sanitizer_set_death_callback)
        __sanitizer_set_death_callback(TellTrail);
    else
        for (int signal : {SIGSEGV, SIGABRT, SIGFPE, SIGBUS, SIGILL}) std::signal(signal, OnCrash);
    SetLogWatch([this](LogLevel level, const std::string& line) {
        if (level == LogLevel::Error) Tell(line);
    });
    start = looked = Clock::RealTime();
    thrown = SignalMgr::Subscribe<EGameEvent::CheckThrowScore>([this] {
        lastTurn = spent;
        throws++;
    });
    turned = SignalMgr::Subscribe<EGameEvent::PlayerRoundEnter>([this](EPlayer) { lastTurn = spent; });
}

Watch::~Watch() { SetLogWatch({}); }

void Watch::Note(const std::string& action) {
    char* line = trail[noted++ % kTrail];
    std::snprintf(line, sizeof trail[0], "  %.2f %s\n", Clock::RealTime() - start, action.c_str());
    sum = sum * 31 + std::hash<std::string_view>()(line);
    if (tells) std::fputs(line, stderr);
}

void Watch::NoteRestart() {
    Note("restart");
    restartFrame = Clock::FrameCount();
}

void Watch::Report() const {
    std::printf("%zu actions (%zx), %d throws, %zu faults.\n", noted, sum, throws, told.size());
}

void Watch::Tell(const std::string& fault) {
    if (isConnectionPoor && IsOfConnection(fault)) return;
    if (IsOfWhatEnded(fault) && Clock::FrameCount() == restartFrame) return;
    if (!told.insert(KindOf(fault)).second) return;
    std::fprintf(stderr, "FAULT after %.2f (%s): %s\n", Clock::RealTime() - start, ScreenNow().c_str(),
                 fault.c_str());
    TellTrail();
}

bool Watch::Doubts() const { return spent - std::min(lastTouchable, lastChange) > kNothingToTouch / 2; }

// `seconds`: since the last look.
void Watch::NoteProgress(const std::string& screen, bool hasWay, double seconds) {
    const UIManager& ui = UIManager::Instance();
    const WindowBase* top = ui.GetTop();
    const bool isPlaying = top && top->WindowId() == EWindow::Battle && !ui.currentPopupWindowCount();
    // The tutorial wants other throws than a monkey's, and may go on for ever.
    const bool isTutorial = top && top->WindowId() == EWindow::Toturial;
    if (!isPlaying) lastTurn += seconds; // only time on a lane counts
    if (screen != lastScreen || isPlaying || isTutorial) lastChange = spent;
    lastScreen = screen;
    waited = ui.loadingShow() ? waited + seconds : 0;
    if (hasWay || isTutorial || (ui.loadingShow() && waited <= kLongestWait)) lastTouchable = spent;
}

bool Watch::Look(const std::string& screen, bool hasWay) {
    const double before = spent;
    spent += std::min(Clock::RealTime() - looked, kLongestAction);
    looked = Clock::RealTime();
    NoteProgress(screen, hasWay, spent - before);
    bool isStuck = false;
    const auto check = [&](double& last, double patience, const char* fault) {
        if (spent - last < patience) return;
        Tell(Concat("no way on: ", fault, ": ", Where(), ": ", screen));
        isStuck = true;
        last = spent;
    };
    check(lastTouchable, kNothingToTouch, "nothing can be touched");
    check(lastChange, kNothingChanges, "whatever is touched, nothing changes");
    check(lastTurn, kNoThrow, "nobody can throw");
    return !isStuck;
}
