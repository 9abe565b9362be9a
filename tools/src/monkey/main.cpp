// Plays the game at random, without a display, and tells what breaks. See kUsage.
#include "game/core/util/Random.h"
#include "game/net/Session.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/Command.h"
#include "tools/src/monkey/Monkey.h"
#include "tools/src/monkey/Others.h"
#include "tools/src/monkey/Person.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/Tutorial.h"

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

struct Options {
    bool hasFaults = false, hasOthers = false, tells = false;
    double seconds = 0;
    // Leaving SEED out plays the same as giving 1.
    unsigned seed = 1;
    std::optional<EWindow> window;
};

// Compares the whole name, with case, against each registered window; nothing when none matches.
std::optional<EWindow> ParseWindow(std::string_view name) {
    const std::vector<EWindow> all = WindowIds();
    const auto found = std::ranges::find(all, name, [](EWindow id) { return NameOf(id); });
    return found == all.end() ? std::nullopt : std::optional(*found);
}

// Nothing when they make no sense.
std::optional<Options> ParseOptions(std::span<char*> words) {
    Options options;
    std::vector<std::string> others;
    const bool isRead = ReadOptions(
        words, {{"--faults", options.hasFaults}, {"--others", options.hasOthers}, {"--tell", options.tells}},
        &others);
    if (!isRead || others.empty() || others.size() > 3) return {};
    // A word that isn't a number becomes 0 and is refused below together with zero and negative
    // times. The negated comparison refuses NaN as well, with which the loop in Play would end at
    // once.
    options.seconds = ParseNumber<double>(others[0]).value_or(0);
    if (!(options.seconds > 0)) return {};
    if (others.size() > 1) {
        // Read as a signed number and then converted, so -1 would become 4294967295 rather than an
        // error.
        const auto seed = ParseNumber<int>(others[1]);
        if (!seed) return {};
        options.seed = unsigned(*seed);
    }
    if (others.size() > 2) {
        options.window = ParseWindow(others[2]);
        if (!options.window) return {};
    }
    return options;
}

// `chance` draws what others do. It and the servers must outlive the monkey's play.
void ConnectWithServers(Monkey& monkey, StageServers& servers, const Options& options, std::mt19937& chance) {
    // Looks up the account anew at each call, by the token of that moment, since the player can
    // change or be missing while the monkey restarts the game. The functions below hold
    // references, not copies, of the servers.
    const auto player = [&servers] { return servers.Now().store.PlayerOf(Session::token); };
    if (options.hasFaults) monkey.Spoils(servers.transport);
    if (options.hasOthers)
        monkey.others = [&servers, &chance, player] {
            return player() ? Meddle(servers.Now(), player(), chance) : "nobody is there";
        };
    // Ends the match in the opponent's name, so to the player it is the other one who goes. Does
    // nothing outside a match.
    monkey.opponentLeaves = [&servers, player] {
        if (const server::Match* match =
                servers.Now().match.Playing(player())) // null, too, when nobody is there
            servers.Now().store.lobby.endMatch(match->plan.Opponent(player()), &match->plan.id);
    };
    // Adds up over calls, in seconds: half a day moves the servers 43200 further ahead.
    monkey.passDays = [&servers](double days) { servers.ahead += days * 24 * 3600; };
    monkey.wallet = [&servers] { return servers.Balance().value(); };
}

// Lets the monkey act until its time is up. A new player isn't led to the window beforehand, and
// gets through the tutorial by PlayTutorial as soon as its window exists; until then the monkey
// acts at random there too. A tutorial that can't be finished is told as a fault and ends the
// play.
void Play(Monkey& monkey, Stage& stage, const Person& person, const Options& options) {
    if (options.window && !person.isNew) monkey.Seek(*options.window);
    bool hasLearned = !person.isNew; // to throw, in the tutorial
    // This time only moves on when the watch looks, by at most 15 seconds a look, so the real run
    // can last longer.
    while (monkey.SecondsSpent() < options.seconds) {
        const bool isLate = monkey.SecondsSpent() > options.seconds / 3;
        // Set anew each round, so that the wish ends with the first throw. With 300 seconds it
        // begins after 100, and never when a window was given, as the two aims would compete.
        monkey.WantToThrow(!options.window && !monkey.HasThrown() && isLate);
        if (!hasLearned && UIManager::Instance().GetWindow(EWindow::Toturial)) {
            hasLearned = PlayTutorial(stage, false);
            if (!hasLearned) return monkey.Tell("the tutorial has no end");
        }
        monkey.Act();
    }
}

}

int main(int count, char** words) try {
    const std::span arguments(words + 1, words + count);
    const std::optional<Options> options = ParseOptions(arguments);
    if (!options) return PrintHelp(kUsage, arguments);
    // The game's generator and the C library's are both seeded before anything can draw from them;
    // otherwise equal seeds could play differently.
    SeedRandom(options->seed);
    srandom(options->seed);
    const Person person = Person::Of(options->seed);
    std::printf("%s.\n", person.Told().c_str());
    PrepareToSuppose(); // before the screen opens
    Stage stage({}, person.window);
    // Made before the servers, so that its watch already hears errors logged while they are built
    // and started.
    Monkey monkey(stage, options->seed, options->window);
    if (options->tells) monkey.TellAll();
    StageServers servers(person.Trusted());
    person.Start(servers);
    // A generator apart from the monkey's own, so what others do takes no draws away from it.
    std::mt19937 chance{options->seed};
    ConnectWithServers(monkey, servers, *options, chance);
    Go(0); // the game's first frame
    Play(monkey, stage, person, *options);

    monkey.Report();
    // A fault outweighs a window that was never seen: with both, the program ends with 1.
    if (monkey.Faults()) return 1;
    if (!options->window || monkey.HasBeenAt(*options->window)) return 0;
    std::fprintf(stderr, "%s was never seen.\n", NameOf(*options->window));
    return 2;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
