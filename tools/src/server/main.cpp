// The program lanecrest-server: both servers, for games on several machines. See kUsage.
#include "common/records/Envelopes.h"
#include "engine/assets/Assets.h"
#include "engine/base/FileLock.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Signals.h"
#include "engine/base/TempFolder.h"
#include "engine/base/Text.h"
#include "game/core/util/Util.h"
#include "game/data/check/ContentCheck.h"
#include "server/net/Listener.h"
#include "server/net/ServerLog.h"
#include "server/rules/Reports.h"
#include "server/store/Store.h"
#include "tools/src/Command.h"

#include <csignal>
#include <iostream>
#include <set>

namespace {

constexpr const char* kUsage =
    R"(usage: lanecrest-server [--port N] [--data DIR] [--news TEXT] [--closed WHY] [--newest VERSION]
       [--season TIME] [--mail FILE]
       lanecrest-server --told DIR
Runs a server for several machines, and prints the address that their games take as LANECREST_SERVER.
--port     7421, or any free one when it is in use
--data     the folder of its database, in place of ~/.local/share/lanecrest/public-server
--news     shown to everybody who signs in
--closed   nobody can play, and everybody is told why
--newest   older games are asked to update to it, such as 1.3.0
--season   how long a season lasts: 10m, 6h or 28d
--mail     sends a mail to everybody, once: {"title": "Sorry!", "content": "We were away.",
           "reward": [{"type": 1, "num": 20}]}
--told     prints what players have written, answered and rated on the server in DIR; stop it first
)";

// "10m", "6h" or "28d" in seconds. Nothing for any other text, or for no time at all.
std::optional<std::int64_t> ReadTime(std::string_view text) {
    constexpr std::pair<char, int> kUnits[] = {{'m', 60}, {'h', 3600}, {'d', 24 * 3600}};
    for (const auto& [unit, seconds] : kUnits) {
        if (!text.ends_with(unit)) continue;
        const auto number = engine::ParseNumber<std::uint16_t>(text.substr(0, text.size() - 1));
        if (number && *number > 0) return *number * std::int64_t(seconds);
    }
    return {};
}

// All keys of the JSON, which must be a text that could be read: so each quote has its second one.
std::set<std::string_view> KeysIn(std::string_view json) {
    std::set<std::string_view> keys;
    for (std::size_t start = json.find('"'); start != json.npos; start = json.find('"', start)) {
        std::size_t end = ++start;
        while (json[end] != '"') end += json[end] == '\\' ? 2 : 1;
        if (engine::Trim(json.substr(end + 1)).starts_with(':')) keys.insert(json.substr(start, end - start));
        start = end + 1;
    }
    return keys;
}

// Why the text isn't the mail that its writer means; empty if it is.
std::string ReadMail(const std::string& text, game::Mail& mail) {
    constexpr engine::JsonLimits kReadByGames{.text = game::kLongestText<game::Mail>};
    if (const auto read = engine::ReadJson(text, mail, kReadByGames); !read) return read.error;
    const std::string sample = engine::WriteJson(game::Mail{.reward = {game::Item{}}});
    const std::set<std::string_view> known = KeysIn(sample);
    for (const std::string_view key : KeysIn(text))
        if (!known.contains(key)) return engine::Concat("nobody reads \"", key, '"');
    return mail.title.empty() || mail.content.empty() ? "\"title\" or \"content\" is missing" : "";
}

// Each game makes the same check when it signs in, and goes on with its own tables if they don't pass. Those
// in the owner's folder don't count. An exception would end the program.
void TellTableFaults() {
    const engine::TempFolder folder;
    const std::filesystem::path writable = engine::Assets::WritableFolder();
    engine::Assets::SetFolders({}, folder.path);
    const std::vector<std::string> faults = game::FindTableFaults();
    engine::Assets::SetFolders({}, writable);
    if (faults.empty()) return;
    std::cerr << "Games will refuse this server's tables, which don't fit together:\n";
    for (const std::string& fault : faults) std::cerr << fault << '\n';
}

struct Options {
    std::uint16_t port = 7421; // 0: any free one
    game::server::ServerWorld world{.package = engine::Assets::PackageFolder()};
    std::string mailFile;   // empty: there is no mail
    bool onlyTells = false; // prints what players have written, and runs no server
};

// False when there is an unknown option, or one that can't have its value.
bool ReadWords(std::span<char* const> words, Options& options) {
    game::server::ServerWorld& world = options.world;
    const auto readSeason = [&](const char* value) {
        const auto time = ReadTime(value);
        world.seasonLength = time.value_or(0);
        return time.has_value();
    };
    const auto readFolder = [&](const char* value) {
        world.folder = value;
        return !world.folder.empty();
    };
    const auto readTold = [&](const char* value) {
        options.onlyTells = true;
        return readFolder(value);
    };
    const auto readInto = [](std::string& text) {
        return [&text](std::string_view value) {
            text = value;
            return !value.empty() &&
                   value.size() <= game::kLongestText<game::Mail>; // games read no longer ones
        };
    };
    const auto readNewest = [&](const char* value) {
        return readInto(world.newestVersion)(value) && game::Util::GetVersionNumber(value);
    };
    return ReadOptions(words, {{"--port", options.port, 0},
                               {"--season", readSeason},
                               {"--data", readFolder},
                               {"--told", readTold},
                               {"--newest", readNewest},
                               {"--closed", readInto(world.closedNotice)},
                               {"--news", readInto(world.news)},
                               {"--mail", readInto(options.mailFile)}});
}

// False when it isn't a mail, which is told.
bool UseMail(const std::string& file, game::server::ServerWorld& world) {
    const auto content = engine::ReadFile(std::filesystem::path(file));
    if (!content) {
        std::cerr << file << " can't be read\n";
        return false;
    }
    const std::string fault = ReadMail(*content, world.mail.emplace());
    if (!fault.empty()) std::cerr << file << ": " << fault << '\n';
    return fault.empty();
}

// False when there is no folder for the accounts, which is told.
bool ChooseFolder(game::server::ServerWorld& world) {
    if (!world.folder.empty()) {
        engine::Assets::SetFolders({}, world.folder); // a player's own folder isn't needed then
        return true;
    }
    world.folder = engine::Assets::WritableFolder() / "public-server";
    if (engine::Assets::UnwritableFolder().empty()) return true;
    std::cerr << "Name a folder for the accounts: --data DIR\n";
    return false;
}

// The signals that end the server. This thread and all that it starts only get them by sigwait from now on.
sigset_t HoldBackEndingSignals() {
    sigset_t ends;
    sigemptyset(&ends);
    for (int signal : {SIGINT, SIGTERM}) sigaddset(&ends, signal);
    if (engine::EndsProgram(SIGHUP)) sigaddset(&ends, SIGHUP);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    return ends;
}

// Whether this is the only server that uses the folder. If not, it is told.
bool IsFolderOurs(const engine::FileLock& lock, const std::filesystem::path& folder) {
    if (lock.IsTaken()) {
        std::cerr << "Another server already uses " << folder << ", perhaps on another machine\n";
        return false;
    }
    if (lock) return true;
    std::cerr << folder / "server.lock"
              << (lock.IsRefused() ? " can't be locked. Name a folder on another disk: --data DIR\n"
                                   : " can't be opened: does it belong to another user?\n");
    return false;
}

// Runs the servers until one of the signals comes.
void Serve(game::server::ServerWorld& world, int port, engine::FileLock& lock, const sigset_t& ends) {
    TellTableFaults();
    // On a shared disk the lock may not hold between machines. So each server writes a number of its own
    // there, and ends when another one has written.
    lock.Write(std::to_string(game::server::Luck()()));
    bool isReplaced = false;
    world.isReplaced = [&] {
        if (!isReplaced && lock.IsOverwritten()) {
            isReplaced = true;
            std::cerr << "A server on another machine goes on with " << world.folder << '\n';
            kill(getpid(), SIGTERM);
        }
        return isReplaced;
    };
    game::server::Listener listener(world, {.port = port, .certificateFolder = world.folder});
    std::cout << listener.Address() << std::endl;
    std::jthread thread([&] { listener.Run(); });
    int signal = 0;
    sigwait(&ends, &signal);
    listener.Stop();
}

}

int main(int count, char** words) {
    Options options;
    const std::span arguments(words + 1, words + count);
    if (!ReadWords(arguments, options)) return PrintHelp(kUsage, arguments);
    game::server::ServerWorld& world = options.world;
    if (!options.mailFile.empty() && !UseMail(options.mailFile, world)) return 2;
    game::server::UseServerLog();
    if (!ChooseFolder(world)) return 1;
    const sigset_t ends = HoldBackEndingSignals();
    try {
        if (options.onlyTells && !std::filesystem::exists(world.folder / "server.db")) {
            std::cerr << "No server has saved anything in " << world.folder << '\n';
            return 1;
        }
        std::filesystem::create_directories(world.folder);
        engine::FileLock lock(world.folder / "server.lock");
        if (!IsFolderOurs(lock, world.folder)) return 1;
        if (options.onlyTells) {
            game::server::Store store(world);
            std::cout << game::server::ReportsOf(store.database);
        } else {
            Serve(world, options.port, lock, ends);
        }
        return 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
