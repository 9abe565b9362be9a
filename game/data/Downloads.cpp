#include "game/data/Downloads.h"

#include "engine/assets/Assets.h"
#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/base/Worker.h"
#include "engine/net/Transport.h"
#include "game/core/log/GameLog.h"
#include "game/core/settings/Preferences.h"
#include "game/data/GameResManager.h"
#include "game/net/Session.h"

using namespace engine;
namespace fs = std::filesystem;

namespace game {

namespace {

struct Download {
    std::string name, md5, url;
    fs::path target;
};

// Names come from outside: none may lead out of the folder.
bool IsInside(const std::string& name) {
    if (name.empty() || name.find_first_of(std::string_view("\\\0", 2)) != name.npos) return false;
    const fs::path path(name);
    return path.is_relative() && path == path.lexically_normal() && path.has_filename() &&
           path.filename() != "." && *path.begin() != "..";
}

// Other files than tables replace one that came with the game, never one of the player's.
bool IsWanted(const std::string& name, bool isTable) {
    std::error_code none;
    return IsInside(name) && (isTable || fs::is_regular_file(Assets::PackageFolder() / name, none));
}

// Those of the list that aren't on the disk as they should be.
TaskOf<std::vector<Download>> FindMissing(std::vector<GameConfig> files, std::string folder) {
    std::erase_if(files, [&](const GameConfig& file) {
        const bool isWanted = IsWanted(file.file, !folder.empty());
        if (!isWanted) GameLog::LogErrorFormat("The server lists a file that isn't wanted: {0}", file.file);
        return !isWanted;
    });
    // Some fonts are large.
    struct Digests {
        std::vector<std::string> all; // empty for one that can't be read
        bool areDone = false;
    };
    const auto local = std::make_shared<Digests>();
    const std::function<void()> read = [=] {
        for (const GameConfig& file : files) {
            const auto digest = DigestFile(DigestKind::Md5, GameResManager::FileInUse(folder + file.file));
            local->all.push_back(digest ? ToHex(*digest) : "");
        }
    };
    Worker::Run(read, [local] { local->areDone = true; });
    const std::function<bool()> areDone = [local] { return local->areDone; };
    co_await Until(areDone);

    std::vector<Download> missing;
    for (std::size_t i = 0; i < files.size(); i++) {
        const GameConfig& file = files[i];
        if (local->all.at(i) == file.md5) continue;
        GameLog::Log("Download", file.file, local->all[i].empty() ? "is missing" : "differs");
        missing.push_back({file.file, file.md5, file.url, Assets::WritableFolder() / (folder + file.file)});
    }
    co_return missing;
}

TaskOf<HttpReply> Fetch(std::string method, std::string url, std::function<void(std::uint64_t)> received) {
    auto reply = std::make_shared<std::optional<HttpReply>>();
    HttpRequest request{.url = Session::WithKey(url), .method = method};
    std::function<void(const HttpReply&)> done = [reply](const HttpReply& answer) { *reply = answer; };
    const auto transfer = Transport::Current().Send(std::move(request), std::move(done));
    while (!*reply) {
        if (transfer && received) received(transfer->ReceivedBytes());
        co_await NextFrame();
    }
    co_return std::move(**reply);
}

bool Keep(const Download& file, const HttpReply& reply) {
    std::string fault;
    if (!reply.IsOk())
        fault = Concat(reply.status, ' ', reply.error);
    else if (ToHex(Digest(DigestKind::Md5, reply.body)) != file.md5)
        fault = "not what the server promised";
    else if (!WriteFile(file.target, reply.body))
        fault = "can't be saved";
    if (!fault.empty()) GameLog::LogErrorFormat("download file error {0}: {1}", file.name, fault);
    return fault.empty();
}

}

TaskOf<bool> CheckDownloadServerConfigs(std::vector<GameConfig> tables, std::vector<GameResource> resources,
                                        std::function<void(const DownloadProgress&)> progress) {
    std::vector<Download> missing = co_await FindMissing(std::move(tables), "Json/");
    const std::vector<Download> art = co_await FindMissing(std::move(resources), "");
    missing.insert(missing.end(), art.begin(), art.end());

    // An atlas is two files, which mustn't be mixed: none counts before all have come.
    if (std::ranges::any_of(art, [](const Download& file) { return file.name.find('/') != file.name.npos; }))
        Preferences::artIsWhole = false;

    DownloadProgress now{.files = int(missing.size())};
    for (const Download& file : missing) {
        const HttpReply reply = co_await Fetch("HEAD", file.url, {});
        now.of += ParseNumber<std::uint64_t>(reply.Header("Content-Length")).value_or(0);
    }
    progress(now);
    std::uint64_t received = 0;
    for (std::size_t i = 0; i < missing.size(); i++) {
        const std::function<void(std::uint64_t)> follow = [&](std::uint64_t bytes) {
            now.bytes = received + bytes;
            now.done =
                now.of ? std::min(float(now.bytes) / float(now.of), 1.f) : float(i) / float(missing.size());
            progress(now);
        };
        follow(0);
        const HttpReply reply = co_await Fetch("GET", missing[i].url, follow);
        if (!Keep(missing[i], reply)) co_return false;
        received += reply.body.size();
    }
    if (!Preferences::artIsWhole) Preferences::artIsWhole = true;
    GameResManager::UseDownloadedArt();
    now.done = 1;
    now.bytes = now.of;
    progress(now);
    co_return true;
}

}
