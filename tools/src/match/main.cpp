// Plays a match between two games on a server of their own, by touches, and compares what both have shown.
// Each game is a process (Game.h), and this one is the server (Server.h). They talk by a SharedTable.
#include "tools/src/Command.h"
#include "tools/src/match/Game.h"
#include "tools/src/match/Server.h"

#include <cmath>
#include <csignal>
#include <sys/prctl.h>
#include <unistd.h>

using namespace engine;

namespace {

constexpr const char* kUsage =
    R"(usage: tools/match DIR [--cut] [--break WHAT@WHEN] [--alone] [--friend | --club | --cup | --final | --bet | --older]
       [--again] [--live] [--line PORT:PORT] [--film] [--frames N] [--seed N] [--size 1080x1920]

Lets two games play a match to its result and puts pictures of both into DIR. Ends with 0 when both saw the same pins
and scores after every throw.

--alone   there is one game, which meets a sparring partner
--friend  the players become friends first, and one challenges the other
--club    they are in one club and meet there
--cup     they play for a cup; with --final, its last match
--bet     they play for coins
--older   they play over HTTP
--cut     one of them loses its connection while it aims
--break   breaks something in the second round. WHAT: the connection of the second game (cut), the server (restart;
          gone: for a minute) or that game (quit), or that player leaves by the menu (leave), or looks away for a minute
          (away; lost: without connection). WHEN: search, aim, release, roll, watch, end (after the last throw) or
          again (once that player wants a second match). Who misses a part of the match may see less of it
--again   a second match follows; not in a cup, nor after a bet, nor with a friend who quits or leaves
--live    it takes as long as for a player; only then are the seconds right that it tells
--line    the server listens on the second port, and the games are told the first one: put a program between them that
          plays a poor line. Takes as long as for a player
--film    there are ten pictures a second of all throws
--frames  films all of it, every Nth frame, and lists in motion.txt what came, went or jumped at once
--seed    another seed brings another opponent
)";

struct Options {
    GameOptions game; // of both, and what goes wrong in one
    ServerOptions server;
    bool isAlone = false;
};

bool FitTogether(const Options& options) {
    const GameOptions& game = options.game;
    if (game.meeting == Meeting::Club && options.isAlone) return false;
    const bool friendGoes =
        game.meeting == Meeting::Friends && game.breaks && game.breaks->EndsMatchForPlayer();
    const bool canPlayAgain = game.meeting != Meeting::Cup && game.meeting != Meeting::Bet && !friendGoes;
    return canPlayAgain || !game.playsAgain;
}

// Nothing when they make no sense.
std::optional<Options> ParseOptions(std::span<char* const> words) {
    if (words.empty() || words[0][0] == '-') return {};
    Options options;
    GameOptions& game = options.game;
    ServerOptions& server = options.server;
    game.folder = words[0];
    const auto meet = [&game](Meeting meeting) { return [&game, meeting] { game.meeting = meeting; }; };
    const auto meetInFinal = [&] {
        game.meeting = Meeting::Cup;
        server.isFinal = true;
    };
    const auto readBreak = [&](const char* value) {
        game.breaks = Break::Parse(value);
        return game.breaks.has_value();
    };
    const auto readLine = [&](const char* value) {
        server.line = PoorLine::Parse(value);
        game.isLive = true;
        return server.line.has_value();
    };
    const std::vector<Option> known{
        {"--alone", options.isAlone},
        {"--friend", meet(Meeting::Friends)},
        {"--club", meet(Meeting::Club)},
        {"--cup", meet(Meeting::Cup)},
        {"--final", meetInFinal},
        {"--bet", meet(Meeting::Bet)},
        {"--older", meet(Meeting::Older)},
        {"--cut", game.losesConnection},
        {"--break", readBreak},
        {"--again", game.playsAgain},
        {"--live", game.isLive},
        {"--line", readLine},
        {"--film", game.filmsThrows},
        {"--frames", game.framesAPicture},
        {"--seed", server.seed},
        {"--size", game.size},
    };
    if (!ReadOptions(words.subspan(1), known) || !FitTogether(options)) return {};
    // The rest follows from these options.
    if (options.isAlone && game.meeting == Meeting::Friends) game.meeting = Meeting::PartnerAgain;
    server.meeting = game.meeting;
    game.mayMissTurns = game.breaks || server.line;
    return options;
}

// What goes wrong hits the second game, or the only one.
GameOptions OfGame(int side, const Options& options) {
    GameOptions one = options.game;
    one.folder /= side == 0 ? "one" : "other";
    const bool isUnlucky = side == 1 || options.isAlone;
    if (!isUnlucky) {
        one.losesConnection = false;
        one.breaks.reset();
    }
    return one;
}

// Whether the unlucky game may rightly show less than the other one. Who looks away during a search may have
// met somebody else by then; over HTTP, the match ends meanwhile.
bool MayMissPart(const GameOptions& game) {
    const std::optional<Break>& breaks = game.breaks;
    if (!breaks) return false;
    if (breaks->what == Break::Away) return game.meeting == Meeting::Older || breaks->when == Break::Search;
    return breaks->what == Break::Lost || breaks->EndsMatchForPlayer();
}

// ---- what the games have shown

// Over HTTP each game shows its own player's throws first: then they are put into one order, and only the
// last totals are compared.
void PutInOrder(SharedTable& table) {
    for (int side : {0, 1}) {
        GameSide& game = table.games[side];
        if (game.throwCount == 0) continue;
        const std::span throws = std::span(game.throws).first(std::size_t(game.throwCount));
        const SeenThrow last = throws.back();
        for (SeenThrow& thrown : throws) {
            thrown.localTotal = last.localTotal;
            thrown.remoteTotal = last.remoteTotal;
        }
        std::ranges::stable_sort(throws, {}, [side](const SeenThrow& thrown) {
            const bool isOfSecondPlayer = thrown.isLocal == side;
            return std::tuple(thrown.replay, thrown.round, isOfSecondPlayer, thrown.throwIndex);
        });
    }
}

void PrintThrow(const SeenThrow& seen) {
    std::printf("%s %d.%d%s  pins %03x  %d : %d", seen.isLocal ? "one  " : "other", seen.round,
                seen.throwIndex, seen.replay ? " again" : "", unsigned(seen.pins), seen.localTotal,
                seen.remoteTotal);
}

// Prints all throws as the first game has shown them, and what the other one, if there, has shown instead.
bool CompareThrows(const SharedTable& table) {
    const GameSide &one = table.games[0], &other = table.games[1];
    bool areSame = one.throwCount == other.throwCount && one.throwCount > 0;
    for (int i = 0; i < std::max<int>(one.throwCount, other.throwCount); i++) {
        // Behind the last throw of a game, its list has empty ones.
        const SeenThrow &seen = one.throws[i], &there = other.throws[i];
        PrintThrow(seen);
        if (other.throwCount > 0 && seen != there.FromOtherSide()) {
            areSame = false;
            std::printf("  but the other saw %d, %d : %d", there.pins, there.remoteTotal, there.localTotal);
        }
        std::printf("\n");
    }
    return areSame;
}

void PrintPicturesAndTimes(const SharedTable& table) {
    for (const int side : {0, 1}) {
        const GameSide& game = table.games[side];
        if (game.furthestOutside > 0)
            std::printf("Pins were out of the picture by %.0f %%\n", double(100 * game.furthestOutside));
        game.timing.Print(side == 0 ? "one  " : "other");
    }
}

}

int main(int count, char** words) try {
    const std::span arguments(words + 1, words + count);
    const std::optional<Options> options = ParseOptions(arguments);
    if (!options) return PrintHelp(kUsage, arguments);
    SharedTable& table = SharedTable::Share();
    if (options->isAlone) table.games[1].time = HUGE_VAL; // nobody waits for the second game
    std::vector<pid_t> games;
    for (int side = 0; side < (options->isAlone ? 1 : 2); side++) { // before this process has threads
        games.push_back(fork());
        if (games.back() < 0) throw std::runtime_error("there is no process for a game");
        if (games.back() != 0) continue;
        prctl(PR_SET_PDEATHSIG, SIGKILL); // the game ends with this process: nobody else would end it
        return PlayMatch(table, side, OfGame(side, *options)) ? 0 : 1;
    }
    PrintLog(LogLevel::Error, "server: ");
    const bool haveSucceeded = ServeGames(table, games, options->server);
    if (options->game.meeting == Meeting::Older) PutInOrder(table);
    const bool areSame = CompareThrows(table);
    PrintPicturesAndTimes(table);
    return haveSucceeded && (areSame || options->isAlone || MayMissPart(options->game)) ? 0 : 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
