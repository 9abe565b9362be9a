#include "tools/src/match/Breaks.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Button.h"
#include "engine/scene/World.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Makers.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/match/Game.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace engine;
using namespace game;

void CutConnections() {
    constexpr int kMostFiles = 1024;
    for (int file = 3; file < kMostFiles; file++) {
        sockaddr_in peer{};
        socklen_t size = sizeof peer;
        if (getpeername(file, reinterpret_cast<sockaddr*>(&peer), &size) == 0 && peer.sin_family == AF_INET)
            shutdown(file, SHUT_RDWR);
    }
}

std::optional<Break> Break::Parse(std::string_view text) {
    constexpr std::string_view kWhat[] = {"cut", "restart", "gone", "away", "lost", "quit", "leave"},
                               kWhen[] = {"search", "aim", "release", "roll", "watch", "end", "again"};
    const std::size_t at = text.find('@');
    const auto what = std::ranges::find(kWhat, text.substr(0, at));
    const auto when = std::ranges::find(kWhen, at == text.npos ? "" : text.substr(at + 1));
    if (what == std::end(kWhat) || when == std::end(kWhen)) return {};
    return Break{What(what - kWhat), Moment(when - kWhen)};
}

namespace {

bool IsNow(Break::Moment moment) {
    if (moment == Break::Search) return Shown(EWindow::MatchSearch);
    if (moment == Break::Again) return Shown(EWindow::MatchResult) && !Seen("again");
    NewMatchPlay* match = NewMatchPlay::Current();
    if (!match || match->currentRound < 2) return false;
    const auto& thrown = match->Thrown();
    constexpr float kAims = 3, kRolls = 1;
    switch (moment) {
    case Break::Aim:
        return match->IsLocalTurn() && match->TurnTime() > kAims;
    case Break::Release:
        return match->IsLocalTurn() && thrown.releaseTime > 0;
    case Break::Roll:
        return match->IsLocalTurn() && thrown.throwTime > 0 && match->TurnTime() > thrown.throwTime + kRolls;
    case Break::End:
        return match->IsDecided();
    default:
        return !match->IsLocalTurn() && match->TurnTime() > kAims;
    }
}

// A search by its button, a match by the menu and the question after it.
void Leave(bool searches) {
    using Way = std::vector<std::pair<EWindow, const char*>>;
    const Way way =
        searches
            ? Way{{EWindow::MatchSearch, "close"}}
            : Way{{EWindow::Battle, "pause"}, {EWindow::BattleSetting, "exit"}, {EWindow::CommonPopup, "ok"}};
    World::AddStep(Phase::End, "leave", [way, step = std::size_t(0)]() mutable {
        if (step == way.size()) return;
        const auto [id, name] = way[step];
        const Control* button = Shown(id) ? Seen(name) : nullptr;
        if (!button) return;
        button->Owner().Need<Button>().Click();
        step++;
    });
}

constexpr float kMinute = 60;

void LookAway() {
    World::Pause(true);
    Clock::Advance(kMinute);
    World::Pause(false);
}

}

void AnswerRetry() {
    World::AddStep(Phase::End, "retry", [] {
        const bool isOlderSearch = Makers::areShown && !NewMatchPlay::Current(); // its button cancels
        if (WindowBase* question = isOlderSearch ? nullptr : Shown(EWindow::CommonPopup))
            question->Owner().FindDeep("ok")->Need<Button>().Click();
    });
}

void Expect(const Break& next, SharedTable& table) {
    World::AddStep(Phase::End, "break", [next, &table, isOver = false]() mutable {
        if (isOver || !IsNow(next.when)) return;
        isOver = true;
        if (next.what == Break::Quit) _exit(0);
        if (next.what == Break::Gone) table.closedUntil = table.Time() + kMinute;
        if (next.what == Break::Restart || next.what == Break::Gone)
            table.restarts++;
        else if (next.what == Break::Leave)
            Leave(next.when == Break::Search);
        else if (next.what != Break::Away)
            CutConnections();
        if (next.what == Break::Away || next.what == Break::Lost) LookAway();
    });
}
