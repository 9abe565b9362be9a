#include "tools/src/match/Breaks.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Button.h"
#include "engine/scene/World.h"
#include "game/core/settings/Makers.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/framework/WindowBase.h"
#include "tools/src/match/Touches.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace engine;
using namespace game;

std::optional<Break> Break::Parse(std::string_view text) {
    // In the order of the enums.
    constexpr std::string_view kWhat[] = {"cut", "restart", "gone", "away", "lost", "quit", "leave"},
                               kWhen[] = {"search", "aim", "release", "roll", "watch", "end", "again"};
    static_assert(std::size(kWhat) == Leave + 1 && std::size(kWhen) == Again + 1);
    const std::size_t at = text.find('@');
    if (at == text.npos) return {};
    const auto what = std::ranges::find(kWhat, text.substr(0, at));
    const auto when = std::ranges::find(kWhen, text.substr(at + 1));
    if (what == std::end(kWhat) || when == std::end(kWhen)) return {};
    return Break{What(what - kWhat), Moment(when - kWhen)};
}

namespace {

bool IsNow(Break::Moment moment) {
    if (moment == Break::Search) return FrontWindow(EWindow::MatchSearch);
    if (moment == Break::Again) return FrontWindow(EWindow::MatchResult) && !FindControl("again");
    NewMatchPlay* match = NewMatchPlay::Current();
    if (!match || match->currentRound < 2) return false;
    const auto& thrown = match->Thrown();
    constexpr float kAims = 3, kRolls = 1; // seconds until it breaks
    switch (moment) {
    case Break::Aim:
        return match->IsLocalTurn() && match->TurnTime() > kAims;
    case Break::Release:
        return match->IsLocalTurn() && thrown.releaseTime > 0;
    case Break::Roll:
        return match->IsLocalTurn() && thrown.throwTime > 0 && match->TurnTime() > thrown.throwTime + kRolls;
    case Break::End:
        return match->IsDecided();
    case Break::Watch:
        return !match->IsLocalTurn() && match->TurnTime() > kAims;
    default:
        return false; // Search, Again
    }
}

// Presses the buttons on the way out, each as soon as it is there.
void LeaveByMenu(bool isSearching) {
    using Way = std::vector<std::pair<EWindow, const char*>>;
    const Way fromSearch = {{EWindow::MatchSearch, "close"}};
    const Way fromMatch = {
        {EWindow::Battle, "pause"}, {EWindow::BattleSetting, "exit"}, {EWindow::CommonPopup, "ok"}};
    const Way& way = isSearching ? fromSearch : fromMatch;
    World::AddStep(Phase::End, "leave", [way, pressed = std::size_t(0)]() mutable {
        if (pressed == way.size()) return;
        const auto [id, name] = way[pressed];
        const Control* button = FrontWindow(id) ? FindControl(name) : nullptr;
        if (!button) return;
        button->Owner().Need<Button>().Click();
        pressed++;
    });
}

constexpr float kMinute = 60;

void LookAway() {
    World::Pause(true);
    Clock::Advance(kMinute);
    World::Pause(false);
}

void LetHappen(const Break& now, SharedTable& table) {
    switch (now.what) {
    case Break::Cut:
        CutConnections();
        break;
    case Break::Restart:
        table.restarts++;
        break;
    case Break::Gone:
        table.closedUntil = table.Time() + kMinute; // first, since the server reads it once it has stopped
        table.restarts++;
        break;
    case Break::Away:
        LookAway();
        break;
    case Break::Lost:
        CutConnections();
        LookAway();
        break;
    case Break::Quit:
        _exit(0);
    case Break::Leave:
        LeaveByMenu(now.when == Break::Search);
        break;
    }
}

}

void ExpectBreak(const Break& next, SharedTable& table) {
    World::AddStep(Phase::End, "break", [next, &table, hasHappened = false]() mutable {
        if (hasHappened || !IsNow(next.when)) return;
        hasHappened = true;
        LetHappen(next, table);
    });
}

void CutConnections() {
    constexpr int kFirstFile = 3, kMostFiles = 1024; // those before are the terminal's
    for (int file = kFirstFile; file < kMostFiles; file++) {
        sockaddr_in peer{}; // the server's is 127.0.0.1
        socklen_t size = sizeof peer;
        if (getpeername(file, reinterpret_cast<sockaddr*>(&peer), &size) == 0 && peer.sin_family == AF_INET)
            shutdown(file, SHUT_RDWR);
    }
}

void AlwaysAnswerRetry() {
    World::AddStep(Phase::End, "retry", [] {
        // While an older match is searched, the question has another button there, which cancels.
        if (Makers::areShown && !NewMatchPlay::Current()) return;
        if (WindowBase* question = FrontWindow(EWindow::CommonPopup))
            PartOf(question->Owner(), "ok").Need<Button>().Click();
    });
}
