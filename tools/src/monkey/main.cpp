// Plays the game at random, without a display, until something breaks.
#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "engine/scene/Scene.h"
#include "game/core/log/GameLog.h"
#include "game/core/util/Random.h"
#include "game/makers/services/TestVideos.h"
#include "game/net/Session.h"
#include "game/ui/framework/WindowBase.h"
#include "server/rules/Belongings.h"
#include "tools/src/monkey/Monkey.h"
#include "tools/src/monkey/Others.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Suppose.h"

#include <cstdio>

using namespace engine;
using namespace game;

namespace {

constexpr const char* kUsage = R"(usage: tools/monkey [--faults] [--others] SECONDS [SEED [WINDOW]]

Plays the game at random for so many seconds of its time: touches whatever can be touched, drags, throws, types, goes
back, looks away, restarts. The same SECONDS and SEED play the same. Given a WINDOW (a name of EWindow.h, such as
Setting), it opens that again and again. Every third seed leaves the guides on that come after the first matches.

--faults  replies get lost, late, doubled or garbled on the way, and errors of the connection are no fault
--others  other players ask for friendship, challenge the player, take them into clubs and out again at any moment

Ends with 0 when all went well, with 1 after a fault: a line of level error in the log (every caught exception and
failed assertion is one; warnings are not), nothing to touch for 35 seconds, 3 minutes of touches that change nothing,
a quiet lobby that shows other balances than the server has, or a lane where nobody can throw. A crash ends it at once.
Each fault comes with what was done before it.
)";

std::optional<EWindow> WindowCalled(std::string_view name) {
    for (int i = 0; i < kWindowCount; i++)
        if (name == NameOf(EWindow(i))) return EWindow(i);
    return {};
}

}

int main(int count, char** words) try {
    const auto takes = [&](std::string_view option) {
        if (count < 2 || words[1] != option) return false;
        count--, words++;
        return true;
    };
    const bool hasFaults = takes("--faults"), hasOthers = takes("--others");
    const double seconds = count > 1 ? ParseNumber<double>(words[1]).value_or(0) : 0;
    const std::optional<int> seed = count > 2 ? ParseNumber<int>(words[2]) : std::optional(1);
    const std::optional<EWindow> window = count > 3 ? WindowCalled(words[3]) : std::nullopt;
    if (!(seconds > 0) || !seed || count > 4 || (count > 3 && !window)) {
        std::fputs(kUsage, stderr);
        return 2;
    }
    SeedRandom(unsigned(*seed));
    srandom(unsigned(*seed));
    PrepareToSuppose();
    Offscreen screen(360, 640);
    Monkey monkey(screen, unsigned(*seed), window);
    if (*seed % 2) TestVideos::Use("watched,refused,watched,cut,missing");
    StageServers servers;
    constexpr int kAllOpen = 8; // matches
    servers.StartAsKnownGuest(kAllOpen, *seed % 3 ? ETutorialType::BallChange : ETutorialType::OpenCard);
    if (hasFaults) monkey.Spoils(servers.transport);
    std::mt19937 chance{unsigned(*seed)};
    if (hasOthers)
        monkey.others = [&] {
            server::Store& store = servers.Now().store;
            const server::PlayerId player = store.PlayerOf(Session::token);
            return player ? Meddle(servers.Now(), player, chance) : "nobody is there";
        };
    monkey.wallet = [&servers] {
        server::Store& store = servers.Now().store;
        server::Visit visit(store, {store.PlayerOf(Session::token)});
        const server::Wallet& wallet = visit.Mine<server::Wallet>();
        return std::pair(wallet.coin, wallet.cash);
    };
    screen.Run(0);
    const double end = Clock::RealTime() + seconds;
    const auto mustThrow = [&] { return !window && !monkey.HasThrown() && !monkey.Faults(); };
    while (Clock::RealTime() < end || mustThrow())
        Clock::RealTime() > end - seconds / 2 && mustThrow() ? monkey.GoThrow() : monkey.Act();
    monkey.Report();
    return monkey.Faults() ? 1 : 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
