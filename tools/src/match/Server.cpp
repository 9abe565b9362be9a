#include "tools/src/match/Server.h"

#include "engine/assets/Assets.h"
#include "engine/base/TempFolder.h"
#include "engine/base/Text.h"
#include "server/net/Listener.h"
#include "server/rules/Clubs.h"
#include "server/rules/Cups.h"
#include "tools/stage/StageServers.h"

#include <csignal>
#include <cstdio>
#include <cstring>
#include <sys/wait.h>

using namespace engine;
using namespace game;

std::optional<PoorLine> PoorLine::Parse(std::string_view text) {
    const auto ports = Split(text, ":");
    if (ports.size() != 2) return {};
    const auto gamesPort = ParseNumber<std::uint16_t>(ports[0]),
               serverPort = ParseNumber<std::uint16_t>(ports[1]);
    if (gamesPort.value_or(0) == 0 || serverPort.value_or(0) == 0) return {};
    return PoorLine{*gamesPort, *serverPort};
}

namespace {

// The processes of the games, until they end.
class RunningGames {
public:
    RunningGames(SharedTable& table, const std::vector<pid_t>& games)
        : table(table), games(games), left(games.size()) {}

    bool IsAnyLeft() const { return left > 0; }
    bool AreAllLeft() const { return left == games.size(); }
    bool HasNoneFailed() const { return !hasFailed; }

    // Ends early when no game is left.
    template <class Condition> void WaitUntil(Condition isReached) {
        while (IsAnyLeft() && !isReached()) {
            NoteEnd();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

private:
    void NoteEnd() {
        int status = 0;
        const pid_t ended = waitpid(-1, &status, WNOHANG); // this process has started nothing else
        if (ended <= 0) return;
        const int side = ended == games[0] ? 0 : 1;
        table.games[side].time = HUGE_VAL; // the other one needn't wait for it
        if (WIFSIGNALED(status)) std::fprintf(stderr, "game %d: %s\n", side + 1, strsignal(WTERMSIG(status)));
        if (status != 0) hasFailed = true;
        left--;
    }

    SharedTable& table;
    const std::vector<pid_t>& games;
    std::size_t left;
    bool hasFailed = false;
};

// Matches that the players have played before, which open what they need.
int MatchesBefore(Meeting meeting) {
    if (meeting == Meeting::Bet) return 6;
    if (meeting == Meeting::Club) return 4;
    if (meeting == Meeting::Friends) return 2;
    return meeting == Meeting::PartnerAgain ? 1 : 0;
}

void PreparePlayers(const server::ServerWorld& world, const SharedTable& table,
                    const ServerOptions& options) {
    server::Servers servers(world, {});
    for (const GameSide& game : table.games)
        if (game.isKnown) LetHavePlayed(servers, game.device, MatchesBefore(options.meeting));
    // They are the first players, one number after the other; without one of them the run has failed already.
    const server::PlayerId first = servers.store.database.Number("SELECT min(id) FROM player").value_or(0);
    for (const int side : {0, 1}) {
        if (!options.isFinal || !table.games[side].isKnown) continue;
        const server::PlayerId player = first + side;
        server::Visit visit(servers.store, {player});
        server::JoinCup(visit, player, {.cup = 1, .stage = EStage::Fourth});
        visit.Save();
    }
    if (options.meeting == Meeting::Club) {
        server::Visit visit(servers.store, {});
        server::JoinClub(visit, server::FoundClub(visit, {.name = "Night Owls"}, first), first + 1);
        visit.Save();
    }
}

// Starts the server anew whenever a game has asked for that.
void ListenToGames(const server::ServerWorld& world, SharedTable& table, RunningGames& games,
                   const std::optional<PoorLine>& line) {
    int port = line ? line->serverPort : 0; // 0: any that is free, which it keeps
    for (int restarts = 0; games.IsAnyLeft(); restarts++) {
        {
            server::Listener listener(world, {.port = port});
            port = listener.Port();
            if (line && port != line->serverPort) throw std::runtime_error("the server's port is taken");
            const std::string address =
                line ? Concat("http://127.0.0.1:", line->gamesPort) : listener.Address();
            std::snprintf(table.address, sizeof table.address, "%s", address.c_str());
            std::jthread thread([&] { listener.Run(); });
            table.isOpen = true;
            games.WaitUntil([&] { return table.restarts != restarts; });
            listener.Stop();
        }
        games.WaitUntil([&] { return table.Time() >= table.closedUntil; });
    }
}

}

bool ServeGames(SharedTable& table, const std::vector<pid_t>& games, const ServerOptions& options) {
    RunningGames running(table, games);
    // Accounts are made for the devices that the games tell, unless one has ended before.
    running.WaitUntil([&] {
        const bool areKnown = table.games[0].isKnown && (games.size() == 1 || table.games[1].isKnown);
        return areKnown || !running.AreAllLeft();
    });
    constexpr double kBegin = 1'900'000'000; // seconds since 1970
    constexpr double kLongest = 1e6;         // seconds; once both games have ended, their time is HUGE_VAL
    const TempFolder folder;
    const server::ServerWorld world{
        .folder = folder.path,
        .package = Assets::PackageFolder(),
        .now = [&] { return kBegin + std::min(table.Time(), kLongest); },
        .seed = std::uint64_t(options.seed),
        .durability = server::Durability::Crash,
    };
    PreparePlayers(world, table, options);
    ListenToGames(world, table, running, options.line);
    return running.HasNoneFailed();
}
