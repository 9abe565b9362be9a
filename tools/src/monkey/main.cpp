// Plays the game at random, without a display, until something breaks.
#include "engine/base/Text.h"
#include "game/core/log/GameLog.h"
#include "game/core/util/Random.h"
#include "game/net/Session.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/monkey/Monkey.h"
#include "tools/src/monkey/Others.h"
#include "tools/src/monkey/Person.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/Tutorial.h"

#include <cstdio>

using namespace engine;
using namespace game;

namespace {

constexpr const char* kUsage = R"(usage: tools/monkey [--faults] [--others] [--tell] SECONDS [SEED [WINDOW]]

Plays the game at random for so many seconds, not counting those that it looks away: touches whatever can be touched,
drags, throws, types, goes back, restarts, comes back another day. Who hasn't thrown after a third of them goes to play.
The same SECONDS and SEED play the same. SEED also says who plays: the language, the window's shape, whether there are
videos and a store, guides, a friend's server. Given a WINDOW (as its .cpp registers it, such as Setting), it finds its
way there again and again.

--faults  replies get lost, late, doubled or garbled on the way, and errors of the connection are no fault
--others  other players ask for friendship, challenge the player, take them into clubs and out again at any moment
--tell    it says all that it does

Ends with 0 when all went well, with 1 after a fault: something that a player takes for granted wasn't so
(tools/stage/expectations), a line of level error in the log (every caught exception and failed assertion is one;
warnings are not), nothing to touch for 35 seconds, 3 minutes of touches that change nothing, a quiet lobby that shows
other balances than the server has, or a lane where nobody can throw. A crash ends it at once. Each fault comes with
what was done before it, and a picture. Ends with 2 when it has never seen the WINDOW.
)";

std::optional<EWindow> ParseWindow(std::string_view name) {
    const std::vector<EWindow> all = WindowIds();
    const auto found = std::ranges::find(all, name, [](EWindow id) { return NameOf(id); });
    return found == all.end() ? std::nullopt : std::optional(*found);
}

}

int main(int count, char** words) try {
    const auto takes = [&](std::string_view option) {
        if (count < 2 || words[1] != option) return false;
        count--, words++;
        return true;
    };
    const bool hasFaults = takes("--faults"), hasOthers = takes("--others"), tells = takes("--tell");
    const double seconds = count > 1 ? ParseNumber<double>(words[1]).value_or(0) : 0;
    const std::optional<int> seed = count > 2 ? ParseNumber<int>(words[2]) : std::optional(1);
    const std::optional<EWindow> window = count > 3 ? ParseWindow(words[3]) : std::nullopt;
    if (!(seconds > 0) || !seed || count > 4 || (count > 3 && !window)) {
        std::fputs(kUsage, stderr);
        return 2;
    }
    SeedRandom(unsigned(*seed));
    srandom(unsigned(*seed));
    const Person person = Person::Of(unsigned(*seed));
    std::printf("%s.\n", person.Told().c_str());
    PrepareToSuppose();
    Stage stage({}, person.window);
    Monkey monkey(stage, unsigned(*seed), window);
    if (tells) monkey.TellAll();
    StageServers servers(person.Trusted());
    person.Start(servers);
    if (hasFaults) monkey.Spoils(servers.transport);
    std::mt19937 chance{unsigned(*seed)};
    const auto player = [&servers] { return servers.Now().store.PlayerOf(Session::token); };
    if (hasOthers)
        monkey.others = [&] {
            return player() ? Meddle(servers.Now(), player(), chance) : "nobody is there";
        };
    monkey.opponentLeaves = [&] {
        if (const server::Match* match = servers.Now().match.Playing(player()))
            servers.Now().store.lobby.endMatch(match->plan.Opponent(player()), &match->plan.id);
    };
    monkey.passDays = [&](double days) { servers.ahead += days * 24 * 3600; };
    monkey.wallet = [&] { return servers.Balance().value(); };
    Go(0);
    if (window && !person.isNew) monkey.SeekWindow();
    bool hasLearned = !person.isNew; // to throw
    const auto learns = [] { return UIManager::Instance().GetWindow(EWindow::Toturial) != nullptr; };
    while (monkey.SecondsSpent() < seconds) {
        monkey.wantsToThrow = !window && !monkey.HasThrown() && monkey.SecondsSpent() > seconds / 3;
        if (!hasLearned && learns() && !(hasLearned = PlayTutorial(stage, false)))
            throw Fault("the tutorial has no end");
        monkey.Act();
    }
    monkey.Report();
    if (monkey.Faults()) return 1;
    if (!window || monkey.HasBeenAt(*window)) return 0;
    std::fprintf(stderr, "%s was never seen.\n", NameOf(*window));
    return 2;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
