// Measures how long players wait for a server that others misuse. See --help.
#include "common/records/MatchFrames.h"
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/base/TempFolder.h"
#include "server/net/Listener.h"
#include "server/net/ServerLog.h"
#include "server/store/Database.h"
#include "tools/src/Parallel.h"
#include "tools/src/load/Largest.h"
#include "tools/src/load/Misuse.h"

#include <csignal>
#include <cstdio>
#include <fstream>
#include <sys/wait.h>
#include <unistd.h>

using namespace game;
using namespace game::server;

namespace {

constexpr const char* kHelp = R"(usage: tools/load [WORD]
Starts a server of its own on this machine, and lets others misuse it in several ways, some seconds each; with a
word, only in those whose names hold it. Prints how long players at other addresses wait meanwhile for half, 99 of
100 and all of their answers, and for one on a new connection, in milliseconds, the server's memory, and its part
of a core. What a busy machine makes both sides wait for a core is left out.
Then newcomers search for a match, while others keep opponents busy.
"largest" alone tells which of the largest requests and frames keeps the server busy for longest, and fails when that is
more than 10 ms.
)";

// Seconds that a thread has been on a core, and has waited for one.
struct Cores {
    double used = 0, waited = 0;
};
Cores CoresOf(const std::string& thread) {
    std::ifstream file(engine::Concat("/proc/", thread, "/schedstat"));
    Cores cores;
    file >> cores.used >> cores.waited;
    return {cores.used / 1e9, cores.waited / 1e9};
}

// How long answers take from when it is made, in seconds: on an open connection, and on a new one.
struct Waits {
    const std::string server; // its process
    std::vector<double> seconds = {}, atFirst = {};
    const double used = CoresOf(server).used, begun = Now();

    void Print(const char* name) {
        const auto part = [](std::vector<double>& all, double share) {
            std::ranges::sort(all);
            return all.empty() ? 0 : 1000 * all[std::size_t(share * double(all.size() - 1))];
        };
        const double core = (CoresOf(server).used - used) / (Now() - begun);
        std::ifstream file(engine::Concat("/proc/", server, "/statm"));
        long pages = 0;
        file >> pages >> pages; // the second number: those in memory
        std::printf("%-28s %7zu %8.1f %8.1f %8.1f %8.1f %8ld %7.0f%%\n", name, seconds.size(),
                    part(seconds, 0.5), part(seconds, 0.99), part(seconds, 1), part(atFirst, 0.99),
                    pages * sysconf(_SC_PAGESIZE) >> 20, 100 * core);
        std::fflush(stdout);
    }
};

// Until it is done, or the server refuses it.
void Run(const std::function<void()>& misuse) try { misuse(); } catch (const std::exception& refused) {
    std::printf("(%s)\n", refused.what());
}

// One who plays as always, while `misuse` goes on.
void Measure(const char* name, const Home& home, const std::string& server,
             const std::function<void()>& misuse) {
    constexpr double kOften = 0.02, kLeast = 8; // seconds between requests, and of all
    constexpr int kOnNew = 10;                  // one of so many is on a new connection
    Connection connection(home);
    Player player(connection, "honest");
    std::atomic<bool> isOver = false;
    std::jthread others([&] {
        Run(misuse);
        isOver = true;
    });
    const std::string me = engine::Concat("self/task/", gettid());
    Waits waits{server};
    const auto measure = [&](std::vector<double>& into, const auto& ask) {
        const double asked = Now(), waited = CoresOf(server).waited + CoresOf(me).waited;
        ask();
        const double took = Now() - asked;
        // When either side had to wait for a core, the machine was busy with something else.
        into.push_back(std::max(0., took - (CoresOf(server).waited + CoresOf(me).waited - waited)));
        std::this_thread::sleep_for(std::chrono::duration<double>(kOften));
    };
    for (int i = 0; !isOver || Now() < waits.begun + kLeast; i++) {
        measure(waits.seconds, [&] { player.Ask(connection, "UserSyncData", SyncDataRequest{}); });
        if (i % kOnNew) continue;
        measure(waits.atFirst, [&] {
            Connection next(home);
            player.Ask(next, "UserSyncData", SyncDataRequest{});
        });
    }
    waits.Print(name);
}

// More than can be answered at once: each player asks a few times.
void Overload(const Home& home, const std::string& server) {
    constexpr int kAtOnce = 60, kEach = 50, kRequests = 3;
    std::vector<std::vector<double>> all(kAtOnce);
    Waits waits{server};
    InParallel(all.size(), [&](std::size_t i) {
        Connection connection({home.port, home.number + int(i)});
        for (int k = 0; k < kEach; k++) {
            Player player(connection, engine::Concat("crowd ", i, ' ', k));
            for (int request = 0; request < kRequests; request++) {
                const double asked = Now();
                player.Ask(connection, "UserSyncData", SyncDataRequest{});
                all[i].push_back(Now() - asked);
            }
        }
    });
    for (const auto& each : all) waits.seconds.insert(waits.seconds.end(), each.begin(), each.end());
    waits.Print("60 at once, all of them");
}

// Asks for a match again and again, as a game does. Nothing when none is found in time.
std::optional<MatchSearchResponseData> SearchMatch(Socket& socket) {
    constexpr double kOften = 3, kPatience = 30; // seconds
    for (const double end = Now() + kPatience; Now() < end;) {
        socket.Send("MatchSearch", MatchSearchRequestData{});
        for (const double next = Now() + kOften; Now() < next;) {
            const auto reply = socket.Hear("MatchSearch", next - Now());
            if (reply && reply->status == EErrorCode::None)
                return NetMsgHelper::GetResponseData<MatchSearchResponseData>(*reply).value();
        }
    }
    return {};
}

// Whether the opponent comes: partners do, and have names. Who misuses the server has none. Then leaves.
bool SeeOpponent(Socket& socket, const MatchSearchResponseData& match) {
    constexpr double kToCome = 11; // seconds
    const bool hasCome = !match.opponentInfo.value().GetDisplayName().starts_with("Guest");
    const RemoteRoundEnterRequestData turn{.matchUuid = match.uuid, .roundIndex = 1, .throwIndex = 1};
    socket.Send(match.firstThrow ? "RoundEnter" : "RemoteRoundEnter", turn);
    if (!hasCome) socket.Hear("MatchEnd", kToCome);
    socket.Send("LeaveMatch", LeaveMatchRequestData{.matchUuid = match.uuid});
    socket.Hear("LeaveMatch", 1);
    return hasCome;
}

// New players search for a match, one after the other, while so many others misuse the server.
void Meet(const char* name, int port, int others,
          const std::function<void(const Home&, const std::atomic<bool>&)>& misuse) {
    constexpr int kNewcomers = 8, kFirstHome = 200, kFirstOther = 220;
    constexpr std::chrono::seconds kBefore{10};
    std::atomic<bool> isOver = false;
    std::vector<std::jthread> threads;
    const struct Ending {
        std::atomic<bool>& isOver;
        ~Ending() { isOver = true; }
    } ending{isOver}; // also when a newcomer fails: the threads are awaited
    for (int i = 0; i < others; i++)
        threads.emplace_back([&, i] { Run([&] { misuse({port, kFirstOther + i}, isOver); }); });
    std::this_thread::sleep_for(kBefore);
    double longest = 0;
    int come = 0;
    for (int i = 0; i < kNewcomers; i++) {
        const Home home{port, kFirstHome + i};
        boost::asio::io_context io;
        Connection connection(home);
        const Player player(connection, engine::Concat(name, i));
        Socket socket(io, home, player.token);
        const double begun = Now();
        const auto match = SearchMatch(socket);
        longest = std::max(longest, Now() - begun);
        if (match && SeeOpponent(socket, *match)) come++;
    }
    std::printf("%-28s %d of %d had an opponent who came, after %.0f s at most\n", name, come, kNewcomers,
                longest);
    std::fflush(stdout);
}

void MeasureAll(int port, const std::string& server, std::string_view word) {
    constexpr int kMisuser = 10, kCrowd = 100;
    const Home honest{port, 1};
    const auto isWanted = [&](const char* name) { return std::string_view(name).find(word) != word.npos; };
    std::printf("%-28s %7s %8s %8s %8s %8s %8s %8s\n", "", "answers", "half", "99 %", "all", "new", "MB",
                "core");
    Measure("nobody else", honest, server, [] {});
    for (std::size_t i = 0; i < kFloodCount; i++)
        if (isWanted(kFloods[i].name))
            Measure(kFloods[i].name, honest, server, [&] { kFloods[i].run({port, kMisuser + 2 * int(i)}); });
    if (isWanted("their own neighbours")) // who hold all connections that the address may have
        Measure("their own neighbours", honest, server, [&] {
            std::deque<Connection> connections;
            for (int i = 0; i < 600; i++) connections.emplace_back(honest);
            std::this_thread::sleep_for(std::chrono::seconds(5));
        });
    if (isWanted("at once")) Overload({port, kCrowd}, server);
    if (isWanted("search")) Meet("others search in vain", port, 1, SearchInVain);
    if (isWanted("challenge")) Meet("others challenge in vain", port, 3, ChallengeInVain);
    Measure("nobody else, again", honest, server, [] {});
}

// In a process of its own, until somebody ends it. Tells its port through the pipe.
[[noreturn]] void Serve(const std::filesystem::path& folder, int pipe) {
    Database(folder / "server.db").Run("INSERT INTO player (id) VALUES (0)"); // the next one is 1
    Listener listener({.folder = folder, .package = engine::Assets::PackageFolder()},
                      {.port = 0, .certificateFolder = folder});
    const int port = listener.Port();
    if (write(pipe, &port, sizeof port) == sizeof port) listener.Run();
    _exit(0);
}

}

int main(int count, char** words) {
    const std::string_view word = count > 1 ? words[1] : "";
    if (count > 2 || word.starts_with("-")) {
        std::fputs(kHelp, stdout);
        return word == "--help" ? 0 : 2;
    }
    std::signal(SIGPIPE, SIG_IGN);
    UseServerLog();
    if (word == "largest") return !MeasureLargest();
    const engine::TempFolder folder;
    int ends[2];
    if (pipe(ends) != 0) return 1;
    const pid_t server = fork();
    if (server < 0) return 1;
    if (server == 0) Serve(folder.path, ends[1]);
    close(ends[1]); // so that the end of the server is noticed
    int port = 0;
    bool hasMeasured = false;
    try {
        if (read(ends[0], &port, sizeof port) == sizeof port) {
            MeasureAll(port, std::to_string(server), word);
            hasMeasured = true;
        }
    } catch (const std::exception& fault) {
        std::fprintf(stderr, "%s\n", fault.what());
    }
    kill(server, SIGKILL);
    waitpid(server, nullptr, 0);
    return hasMeasured ? 0 : 1;
}
