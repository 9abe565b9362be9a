// Both servers for several machines. See --help.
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

#include <csignal>
#include <iostream>
#include <set>
#include <thread>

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

std::optional<std::int64_t> ReadTime(std::string_view text) {
    constexpr std::pair<char, int> units[] = {{'m', 60}, {'h', 3600}, {'d', 24 * 3600}};
    for (const auto& [unit, seconds] : units)
        if (text.ends_with(unit))
            if (const auto number = engine::ParseNumber<std::uint16_t>(text.substr(0, text.size() - 1)))
                return *number ? std::optional(*number * std::int64_t(seconds)) : std::nullopt;
    return {};
}

// Of a text that could be read.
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

// Each game makes the same check when it signs in, and goes on with its own tables if they don't pass.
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

}

int main(int count, char** words) {
    int port = 7421;
    game::server::ServerWorld world{.package = engine::Assets::PackageFolder()};
    bool onlyTells = false;
    const std::map<std::string_view, std::string*> texts{
        {"--newest", &world.newestVersion}, {"--closed", &world.closedNotice}, {"--news", &world.news}};
    for (int i = 1; i < count; i += 2) {
        const std::string_view name = words[i], value = i + 1 < count ? words[i + 1] : "";
        const auto number = engine::ParseNumber<std::uint16_t>(value);
        if (name == "--port" && number) {
            port = *number;
        } else if ((name == "--data" || name == "--told") && !value.empty()) {
            world.folder = value;
            onlyTells |= name == "--told";
        } else if (const auto time = ReadTime(value); name == "--season" && time) {
            world.seasonLength = *time;
        } else if (name == "--mail" && !value.empty()) {
            const auto content = engine::ReadFile(std::filesystem::path(value));
            if (!content) {
                std::cerr << value << " can't be read\n";
                return 2;
            }
            if (const std::string fault = ReadMail(*content, world.mail.emplace()); !fault.empty()) {
                std::cerr << value << ": " << fault << '\n';
                return 2;
            }
        } else if (const auto text = texts.find(name);
                   text != texts.end() && !value.empty() && value.size() <= game::kLongestText<game::Mail> &&
                   (name != "--newest" || game::Util::GetVersionNumber(value))) {
            *text->second = value;
        } else {
            const bool isAsked = name == "--help" || name == "-h";
            (isAsked ? std::cout : std::cerr) << kUsage;
            return isAsked ? 0 : 2;
        }
    }
    game::server::UseServerLog();
    if (!world.folder.empty()) {
        engine::Assets::SetFolders({}, world.folder); // nobody asks for a player's
    } else {
        world.folder = engine::Assets::WritableFolder() / "public-server";
        if (!engine::Assets::UnwritableFolder().empty()) {
            std::cerr << "Name a folder for the accounts: --data DIR\n";
            return 1;
        }
    }
    sigset_t ends; // for all threads to come
    sigemptyset(&ends);
    for (int signal : {SIGINT, SIGTERM}) sigaddset(&ends, signal);
    if (engine::EndsProgram(SIGHUP)) sigaddset(&ends, SIGHUP);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    try {
        if (onlyTells && !std::filesystem::exists(world.folder / "server.db")) {
            std::cerr << "No server has saved anything in " << world.folder << '\n';
            return 1;
        }
        std::filesystem::create_directories(world.folder);
        const std::filesystem::path file = world.folder / "server.lock";
        engine::FileLock lock(file);
        if (lock.IsTaken()) {
            std::cerr << "Another server already uses " << world.folder << ", perhaps on another machine\n";
            return 1;
        }
        if (!lock) {
            std::cerr << file
                      << (lock.IsRefused() ? " can't be locked. Name a folder on another disk: --data DIR\n"
                                           : " can't be opened: does it belong to another user?\n");
            return 1;
        }
        if (onlyTells) {
            game::server::Store store(world);
            std::cout << game::server::ReportsOf(store.database);
            return 0;
        }
        TellTableFaults();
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
        return 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
