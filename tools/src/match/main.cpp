// Plays a match between two games on a server of their own, by touches, and compares what both have shown.
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "server/net/Listener.h"
#include "server/rules/Clubs.h"
#include "server/rules/Cups.h"
#include "tools/src/match/Game.h"
#include "tools/stage/StageServers.h"

#include <cmath>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <span>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace engine;
using namespace game;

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

// Over HTTP each game shows its own player's throws first: then they are put into one order, and only the
// last totals are compared.
void PutInOrder(SharedTable& table) {
    for (int side : {0, 1}) {
        GameSide& game = table.games[side];
        if (game.count == 0) continue;
        const std::span throws = std::span(game.throws).first(std::size_t(game.count));
        const SeenThrow last = throws.back();
        for (SeenThrow& thrown : throws) {
            thrown.localTotal = last.localTotal;
            thrown.remoteTotal = last.remoteTotal;
        }
        std::ranges::stable_sort(throws, {}, [side](const SeenThrow& thrown) {
            return std::tuple(thrown.replay, thrown.round, thrown.isLocal == side, thrown.throwIndex);
        });
    }
}

bool SawTheSame(const SharedTable& table) {
    const GameSide &one = table.games[0], &other = table.games[1];
    bool isSame = one.count == other.count && one.count > 0;
    for (int i = 0; i < std::max<int>(one.count, other.count); i++) {
        const SeenThrow &a = one.throws[std::size_t(i)], &b = other.throws[std::size_t(i)];
        const bool fits = other.count == 0 || a == b.FromOtherSide();
        isSame &= fits;
        std::printf(
            "%s %d.%d%s  pins %03x  %d : %d%s\n", a.isLocal ? "one  " : "other", a.round, a.throwIndex,
            a.replay ? " again" : "", unsigned(a.pins), a.localTotal, a.remoteTotal,
            fits ? ""
                 : Concat("  but the other saw ", b.pins, ", ", b.remoteTotal, " : ", b.localTotal).c_str());
    }
    for (const GameSide& game : table.games) {
        if (game.outside > 0)
            std::printf("Pins were out of the picture by %.0f %%\n", double(100 * game.outside));
        game.seconds.Print(&game == &one ? "one  " : "other");
    }
    return isSame;
}

struct Line {
    int begins = 0, ends = 0; // ports: the games', the server's

    static std::optional<Line> Parse(std::string_view text) {
        const auto ports = Split(text, ":");
        if (ports.size() != 2) return {};
        const Line line{ParseNumber<std::uint16_t>(ports[0]).value_or(0),
                        ParseNumber<std::uint16_t>(ports[1]).value_or(0)};
        return line.begins && line.ends ? std::optional(line) : std::nullopt;
    }
};

// Until both games have ended.
bool Serve(SharedTable& table, const std::vector<pid_t>& games, int matchesBefore, Meeting meeting,
           bool inFinal, int seed, const std::optional<Line>& line) {
    bool haveArrived = true;
    int left = int(games.size());
    const auto collect = [&](int flags) {
        int status = 0;
        const pid_t ended = waitpid(-1, &status, flags);
        if (ended <= 0) return;
        const int side = ended == games[0] ? 0 : 1;
        table.games[side].time = HUGE_VAL; // the other needn't wait for it
        if (WIFSIGNALED(status)) std::fprintf(stderr, "game %d: %s\n", side + 1, strsignal(WTERMSIG(status)));
        haveArrived &= status == 0;
        left--;
    };
    const auto areKnown = [&] {
        return table.games[0].isKnown && (games.size() == 1 || table.games[1].isKnown);
    };
    while (!areKnown() && left == int(games.size())) {
        collect(WNOHANG);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    const TempFolder folder;
    constexpr double kBegin = 1'900'000'000;
    const server::ServerWorld world{.folder = folder.path,
                                    .package = Assets::PackageFolder(),
                                    .now = [&] { return kBegin + std::min(table.Time(), 1e6); },
                                    .seed = std::uint64_t(seed),
                                    .durability = server::Durability::Crash};
    {
        server::Servers servers(world, {});
        for (GameSide& game : table.games)
            if (game.isKnown) FinishTutorials(servers, game.device, matchesBefore);
        const server::PlayerId first =
            servers.store.database.Number("SELECT min(id) FROM player").value_or(0);
        for (const int side : {0, 1}) {
            if (!inFinal || !table.games[side].isKnown) continue;
            const server::PlayerId player = first + side;
            server::Visit visit(servers.store, {player});
            server::JoinCup(visit, player, {.cup = 1, .stage = EStage::Fourth});
            visit.Save();
        }
        if (meeting == Meeting::Club) { // the first two players there are
            server::Visit visit(servers.store, {});
            server::JoinClub(visit, server::FoundClub(visit, {.name = "Night Owls"}, first), first + 1);
            visit.Save();
        }
    }
    int port = line ? line->ends : 0;
    const auto wait = [&](auto isOver) {
        while (left > 0 && !isOver()) {
            collect(WNOHANG);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    };
    for (int starts = 0; left > 0; starts++) {
        {
            server::Listener listener(world, {.port = port});
            port = listener.Port();
            if (line && port != line->ends) throw std::runtime_error("the server's port is taken");
            const std::string address = line ? Concat("http://127.0.0.1:", line->begins) : listener.Address();
            std::snprintf(table.address, sizeof table.address, "%s", address.c_str());
            std::jthread thread([&] { listener.Run(); });
            table.isOpen = true;
            wait([&] { return table.restarts != starts; });
            listener.Stop();
        }
        wait([&] { return table.Time() >= table.closedUntil; });
    }
    return haveArrived;
}

}

SharedTable* SharedTable::Share() {
    void* memory =
        mmap(nullptr, sizeof(SharedTable), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (memory == MAP_FAILED) throw std::runtime_error("no memory to share");
    return new (memory) SharedTable;
}

int main(int count, char** words) try {
    std::optional<Offscreen::Size> size = Offscreen::Size();
    std::optional<Break> breaks;
    std::optional<Line> line;
    bool cuts = false, isAlone = false, asFriends = false, inClub = false, inCup = false, inFinal = false,
         bets = false, again = false, isOlder = false, isLive = false, films = false,
         valid = count > 1 && words[1][0] != '-';
    int seed = 1, frames = 0;
    for (int i = 2; i < count && valid; i++) {
        const std::string_view word = words[i];
        if (word == "--cut")
            cuts = true;
        else if (word == "--break" && ++i < count)
            valid = bool(breaks = Break::Parse(words[i]));
        else if (word == "--alone")
            isAlone = true;
        else if (word == "--friend")
            asFriends = true;
        else if (word == "--club")
            inClub = true;
        else if (word == "--cup")
            inCup = true;
        else if (word == "--final")
            inCup = inFinal = true;
        else if (word == "--bet")
            bets = true;
        else if (word == "--older")
            isOlder = true;
        else if (word == "--again")
            again = true;
        else if (word == "--live")
            isLive = true;
        else if (word == "--line" && ++i < count)
            valid = isLive = bool(line = Line::Parse(words[i]));
        else if (word == "--film")
            films = true;
        else if (word == "--frames" && ++i < count)
            valid = (frames = ParseNumber<int>(words[i]).value_or(0)) > 0;
        else if (word == "--seed" && ++i < count)
            valid = (seed = ParseNumber<int>(words[i]).value_or(0)) > 0;
        else if (word == "--size" && ++i < count)
            valid = bool(size = Offscreen::ParseSize(words[i]));
        else
            valid = false;
    }
    const bool friendGoes = asFriends && breaks && breaks->what >= Break::Quit;
    if (!valid || (inClub && (isAlone || asFriends)) || (again && (inCup || bets || friendGoes))) {
        std::fputs(kUsage, stderr);
        return 2;
    }
    const Meeting meeting = inClub       ? Meeting::Club
                            : inCup      ? Meeting::Cup
                            : bets       ? Meeting::Bet
                            : isOlder    ? Meeting::Older
                            : !asFriends ? Meeting::Search
                            : isAlone    ? Meeting::PartnerAgain
                                         : Meeting::Friends;
    SharedTable& table = *SharedTable::Share();
    if (isAlone) table.games[1].time = HUGE_VAL;
    std::vector<pid_t> games;
    for (int side = 0; side < (isAlone ? 1 : 2); side++) { // before this process has threads
        games.push_back(fork());
        if (games.back() != 0) continue;
        prctl(PR_SET_PDEATHSIG, SIGKILL); // nobody else would end it
        const std::filesystem::path folder = std::filesystem::path(words[1]) / (side ? "other" : "one");
        const bool isUnlucky = side == 1 || isAlone;
        const MatchOptions options{folder,
                                   *size,
                                   cuts && isUnlucky,
                                   isUnlucky ? breaks : std::nullopt,
                                   breaks || line,
                                   meeting,
                                   again,
                                   isLive,
                                   films,
                                   frames};
        return PlayMatch(table, side, options) ? 0 : 1;
    }
    SetLogSink([](LogLevel level, const std::string& line) {
        if (level == LogLevel::Error) std::fprintf(stderr, "server: %s\n", line.c_str());
    });
    const int played = inClub                             ? 4 // matches that open clubs
                       : bets                             ? 6
                       : meeting == Meeting::Friends      ? 2
                       : meeting == Meeting::PartnerAgain ? 1
                                                          : 0;
    const bool haveArrived = Serve(table, games, played, meeting, inFinal, seed, line);
    // Who looks away during a search may have met somebody else by then; over HTTP, the match ends meanwhile.
    const bool misses =
        breaks && (breaks->what >= Break::Lost ||
                   (breaks->what == Break::Away && (isOlder || breaks->when == Break::Search)));
    if (isOlder) PutInOrder(table);
    return (SawTheSame(table) || isAlone || misses) && haveArrived ? 0 : 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
