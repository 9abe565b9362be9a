#include "game/data/Downloads.h"

#include "engine/assets/Assets.h"
#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/net/Transport.h"
#include "game/core/log/GameLog.h"
#include "game/core/util/Util.h"
#include "game/data/GameResManager.h"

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

// Adds those of the list that aren't on the disk as they should be.
void AddMissing(const std::vector<GameConfig>& files, const std::string& folder,
                std::vector<Download>& missing) {
    for (const GameConfig& file : files) {
        if (!IsWanted(file.file, !folder.empty())) {
            GameLog::LogErrorFormat("The server lists a file that isn't wanted: {0}", file.file);
            continue;
        }
        const std::string local = Util::Md5HashFile(GameResManager::FileInUse(folder + file.file));
        if (local == file.md5) continue;
        GameLog::Log("Download", file.file, local.empty() ? "is missing" : "differs");
        missing.push_back({file.file, file.md5, file.url, Assets::WritableFolder() / (folder + file.file)});
    }
}

TaskOf<HttpReply> Fetch(std::string method, std::string url, std::function<void(std::uint64_t)> received) {
    auto reply = std::make_shared<std::optional<HttpReply>>();
    HttpRequest request{.url = url, .method = method};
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
        fault = reply.error;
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
    std::vector<Download> missing;
    AddMissing(tables, "Json/", missing);
    AddMissing(resources, "", missing);

    DownloadProgress now{.files = int(missing.size())};
    for (const Download& file : missing) {
        const HttpReply reply = co_await Fetch("HEAD", file.url, {});
        now.of += ParseNumber<std::uint64_t>(reply.Header("Content-Length")).value_or(0);
    }
    progress(now);
    std::uint64_t received = 0;
    for (std::size_t i = 0; i < missing.size(); i++) {
        now.done = float(i) / float(missing.size());
        const std::function<void(std::uint64_t)> follow = [&](std::uint64_t bytes) {
            now.bytes = received + bytes;
            progress(now);
        };
        follow(0);
        const HttpReply reply = co_await Fetch("GET", missing[i].url, follow);
        if (!Keep(missing[i], reply)) co_return false;
        received += reply.body.size();
    }
    now.done = 1;
    now.bytes = now.of;
    progress(now);
    co_return true;
}

}
