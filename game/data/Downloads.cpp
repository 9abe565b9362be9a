#include "game/data/Downloads.h"

#include "engine/assets/Assets.h"
#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Text.h"
#include "engine/net/Transport.h"
#include "engine/scene/Async.h"
#include "engine/text/Fonts.h"
#include "game/core/log/GameLog.h"
#include "game/core/settings/Preferences.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/ReplaceableFiles.h"
#include "game/data/ServerTexts.h"
#include "game/data/check/ContentCheck.h"
#include "game/net/Session.h"

#include <set>

using namespace engine;
namespace fs = std::filesystem;

namespace game {

namespace {

// What a server's files may take at most, together.
constexpr std::uint64_t kMostBytes = 128 << 20; // the game's own files have 30 million
constexpr std::uint64_t kMostPixels = 80 << 20; // of atlases; the game's own have 36 million

// What is left of it after so much more.
std::uint64_t Without(std::uint64_t room, std::uint64_t more) { return room - std::min(room, more); }

// ---- what the server lists, and where it is

fs::path FolderOfServer() {
    constexpr std::size_t kEnoughDigits = 16;
    const std::string digest = ToHex(Digest(DigestKind::Sha256, Session::AccountMark()));
    return ServersFolder() / digest.substr(0, kEnoughDigits);
}

struct Download {
    std::string name, md5, url;
    FileKind kind;
    fs::path target = {}; // where it is kept
    enum class Place {
        Package, // the game's own is the same
        Kept,    // at `target`
        Missing,
        Refused // the game doesn't use it
    } place = Place::Missing;
    std::uint64_t size = 0; // in bytes, once it is kept
    std::string fault = {}; // why it can't be kept
    bool lacksRoom = false; // the fault is that the disk is full
};
using Place = Download::Place;

std::vector<Download> ListDownloads(const std::vector<GameConfig>& tables,
                                    const std::vector<GameResource>& resources, const fs::path& folder) {
    constexpr std::size_t kMostLetters = 100;
    std::map<std::string, FileKind> replaceable = ReplaceableFiles();
    std::vector<Download> files;
    std::vector<std::string> others;
    const auto take = [&](const GameConfig& file, const std::string& name) {
        const auto kind = replaceable.extract(name); // so that only the first file of a name counts
        if (kind)
            files.push_back({.name = name,
                             .md5 = file.md5,
                             .url = file.url,
                             .kind = kind.mapped(),
                             .target = folder / name});
        else
            others.push_back(file.file.substr(0, kMostLetters));
    };
    for (const GameConfig& file : tables) take(file, "Json/" + file.file);
    for (const GameResource& file : resources) take(file, file.file);
    if (!others.empty())
        GameLog::LogErrorFormat("The server lists {0} {0|file that isn't|files that aren't} wanted: {1}",
                                others.size(), others.front());
    return files;
}

bool HasDigest(const fs::path& file, const std::string& md5) {
    const auto digest = DigestFile(DigestKind::Md5, file);
    return digest && ToHex(*digest) == md5;
}

std::vector<Download> FindPlaces(std::vector<Download> files) {
    std::error_code none;
    for (Download& file : files)
        if (HasDigest(GameResManager::FileInUse(file.name), file.md5)) { // no download is in use now
            file.place = Place::Package;
        } else if (HasDigest(file.target, file.md5)) {
            file.place = Place::Kept;
            file.size = fs::file_size(file.target, none);
        }
    return files;
}

// ---- fetching what is missing

TaskOf<HttpReply> Fetch(std::string method, std::string url, std::uint64_t mostBytes,
                        std::function<void(std::uint64_t)> onReceived) {
    auto reply = std::make_shared<std::optional<HttpReply>>();
    HttpRequest request{.url = Session::WithKey(url), .method = method, .sizeLimit = mostBytes};
    std::function<void(const HttpReply&)> onReply = [reply](const HttpReply& answer) { *reply = answer; };
    const auto transfer = Transport::Current().Send(std::move(request), std::move(onReply));
    while (!*reply) {
        if (transfer && onReceived) onReceived(transfer->ReceivedBytes());
        co_await NextFrame();
    }
    co_return std::move(**reply);
}

// Checks what has come for this file, and writes it to the disk if the game can use it. On any thread.
Download Keep(Download file, const std::string& data) {
    file.size = data.size();
    if (ToHex(Digest(DigestKind::Md5, data)) != file.md5) {
        file.fault = "not what the server promised";
        return file;
    }
    std::error_code why;
    if (!file.kind.isUsable(data))
        file.place = Place::Refused;
    else if (WriteFile(file.target, data, engine::Sync::Now, &why))
        file.place = Place::Kept;
    else
        file.fault = "can't be saved";
    file.lacksRoom = IsDiskFull(why);
    return file;
}

// Gives the file back with its new place, or with its fault.
TaskOf<Download> FetchAndKeep(Download file, std::uint64_t room,
                              std::function<void(std::uint64_t)> onReceived) {
    const std::uint64_t mostBytes = std::min(file.kind.mostBytes, room);
    HttpReply reply = co_await Fetch("GET", file.url, mostBytes, onReceived);
    const auto keep = [](Download file, const std::string& data) { return Keep(std::move(file), data); };
    if (reply.IsOk())
        file = co_await InBackground(keep, file, std::move(reply.body));
    else
        file.fault = Concat(reply.status, ' ', reply.error);
    co_return file;
}

// Belongs to CheckDownloadServerConfigs, which awaits all that gets it by reference.
struct Fetching {
    std::vector<Download*> missing;
    std::uint64_t room = kMostBytes; // bytes that the server's files may still take
    DownloadProgress progress = {};
    std::function<void(const DownloadProgress&)> tell;
};

// Refuses files that are too large, and finds out how much there is to fetch. A size that isn't announced
// counts as 0 here: Fetch keeps the limits in any case.
Task AskForSizes(Fetching& fetching) {
    DownloadProgress& progress = fetching.progress;
    for (Download* file : fetching.missing) {
        GameLog::Log("Download", file->name);
        const HttpReply reply =
            co_await Fetch("HEAD", file->url, std::numeric_limits<std::int64_t>::max(), {});
        if (reply.isNetworkError) break; // else each file would be waited for in vain
        const auto length = ParseNumber<std::uint64_t>(reply.Header("Content-Length")).value_or(0);
        if (length > std::min(file->kind.mostBytes, Without(fetching.room, progress.of)))
            file->place = Place::Refused;
        else
            progress.of += length;
    }
    std::erase_if(fetching.missing, [](const Download* file) { return file->place == Place::Refused; });
    progress.files = int(fetching.missing.size());
    fetching.tell(progress);
}

// Done, Failed or DiskFull.
TaskOf<DownloadEnd> FetchMissing(Fetching& fetching) {
    DownloadProgress& progress = fetching.progress;
    const std::size_t count = fetching.missing.size();
    std::uint64_t received = 0; // of the files before this one
    for (std::size_t i = 0; i < count; i++) {
        Download& file = *fetching.missing[i];
        const std::function<void(std::uint64_t)> tellProgress = [&](std::uint64_t bytes) {
            progress.bytes = received + bytes;
            const bool areSizesKnown = progress.of > 0;
            progress.done = areSizesKnown ? std::min(float(progress.bytes) / float(progress.of), 1.f)
                                          : float(i) / float(count);
            fetching.tell(progress);
        };
        tellProgress(0);
        file = co_await FetchAndKeep(file, fetching.room, tellProgress);
        if (!file.fault.empty()) {
            GameLog::LogErrorFormat("download file error {0}: {1}", file.name, file.fault);
            co_return file.lacksRoom ? DownloadEnd::DiskFull : DownloadEnd::Failed;
        }
        fetching.room = Without(fetching.room, file.size);
        received += file.size;
    }
    co_return DownloadEnd::Done;
}

// ---- putting them to use

void RefuseTooManyPixels(std::vector<Download>& files) {
    std::uint64_t left = kMostPixels;
    for (Download& file : files) {
        if (file.place != Place::Kept || !file.name.ends_with(".qoi")) continue;
        const std::uint64_t pixels = PixelsOf(ReadFile(file.target).value_or(""));
        if (pixels > left)
            file.place = Place::Refused;
        else
            left -= pixels;
    }
}

// An atlas is two files, a picture and its index, which only fit together.
void RefuseHalfAtlases(std::vector<Download>& files) {
    const auto atlasOf = [](const Download& file) { return fs::path(file.name).replace_extension(); };
    std::set<fs::path> refused;
    for (const Download& file : files)
        if (file.place == Place::Refused && file.name.starts_with("sprites/")) refused.insert(atlasOf(file));
    for (Download& file : files)
        if (file.place == Place::Kept && refused.contains(atlasOf(file))) file.place = Place::Refused;
}

// Deletes all in this server's folder but the files that are used, and what the game has made of them:
// "ui@17.blocks" comes from "ui.qoi". False when something can't be deleted.
bool DeleteUnused(const fs::path& folder, const std::set<fs::path>& used) {
    std::error_code error, none;
    std::vector<fs::path> unused;
    // No step, and no error, if the folder isn't there.
    for (fs::recursive_directory_iterator file(folder, none), end; !none && file != end;
         file.increment(none)) {
        const std::string path = file->path().string();
        const bool isMade = path.ends_with(".blocks");
        const fs::path source = isMade ? path.substr(0, path.rfind('@')) + ".qoi" : path;
        if (!file->is_directory(none) && !used.contains(source)) unused.push_back(path);
    }
    for (const fs::path& file : unused)
        if (!fs::remove(file, error)) return false;
    if (used.empty()) fs::remove_all(folder, none);
    return true;
}

// Deletes the folders of servers that the player hasn't visited for the longest time.
void DeleteOldServers() {
    constexpr std::size_t kServersKept = 5;
    std::error_code none;
    std::vector<std::pair<fs::file_time_type, fs::path>> servers;
    for (const auto& server : fs::directory_iterator(ServersFolder(), none))
        servers.emplace_back(fs::last_write_time(server.path(), none), server.path());
    std::ranges::sort(servers, std::greater());
    for (std::size_t i = kServersKept; i < servers.size(); i++) fs::remove_all(servers[i].second, none);
}

bool TidyUp(const fs::path& folder, const std::set<fs::path>& used) {
    std::error_code none;
    if (!DeleteUnused(folder, used)) return false;
    fs::last_write_time(folder, fs::file_time_type::clock::now(), none); // it is visited now
    DeleteOldServers();
    return true;
}

// Done, PartlyUnusable or Failed. Await it at once, as it keeps the references.
TaskOf<DownloadEnd> UseKept(const std::vector<Download>& files, const fs::path& folder) {
    std::set<fs::path> used;
    DownloadEnd end = DownloadEnd::Done;
    for (const Download& file : files) {
        if (file.place == Place::Kept) used.insert(file.target);
        if (file.place != Place::Refused) continue;
        GameLog::LogErrorFormat("The server's {0} can't be used", file.name);
        end = DownloadEnd::PartlyUnusable;
    }
    const auto tidyUp = [](const fs::path& here, const std::set<fs::path>& all) { return TidyUp(here, all); };
    if (!co_await InBackground(tidyUp, folder, used)) co_return DownloadEnd::Failed;
    Assets::SetDownloads(folder);
    if (!used.empty()) GameResManager::UseDownloadedArt();

    // Tables are used together or not at all, since they refer to each other.
    const auto isTable = [](const fs::path& file) { return file.extension() == ".json"; };
    if (std::ranges::none_of(used, isTable)) co_return end;
    co_await ReadTablesAhead();
    const std::vector<std::string> faults = FindTableFaults();
    if (faults.empty()) co_return end;
    GameLog::LogErrorFormat("The server's tables can't be used: {0}", faults.front());
    std::erase_if(used, isTable);
    co_await InBackground(tidyUp, folder, used);
    co_return DownloadEnd::PartlyUnusable;
}

}

fs::path ServersFolder() { return Assets::WritableFolder() / "servers"; }

TaskOf<DownloadEnd> CheckDownloadServerConfigs(std::vector<GameConfig> tables,
                                               std::vector<GameResource> resources,
                                               std::function<void(const DownloadProgress&)> progress) {
    Assets::UseDownloads(false); // until all have come: half an atlas would be worse than none
    const fs::path folder = FolderOfServer();
    std::vector<Download> files = ListDownloads(tables, resources, folder);
    const auto findPlaces = [](std::vector<Download> all) { return FindPlaces(std::move(all)); };
    files = co_await InBackground(findPlaces, std::move(files));

    Fetching fetching{.tell = progress}; // points into `files`, which stays as it is until all are fetched
    for (Download& file : files) {
        fetching.room = Without(fetching.room, file.size);
        if (file.place == Place::Missing) fetching.missing.push_back(&file);
    }
    co_await AskForSizes(fetching);
    const DownloadEnd fetched = co_await FetchMissing(fetching);
    if (fetched != DownloadEnd::Done) co_return fetched;

    const auto refuseSome = [](std::vector<Download> all) {
        RefuseTooManyPixels(all);
        RefuseHalfAtlases(all);
        return all;
    };
    files = co_await InBackground(refuseSome, std::move(files));
    const DownloadEnd end = co_await UseKept(files, folder);
    if (end == DownloadEnd::Failed) co_return end;
    fetching.progress.done = 1;
    fetching.progress.bytes = fetching.progress.of;
    progress(fetching.progress);
    co_return end;
}

void UseOwnFiles() {
    const bool areTextsOwn = Assets::FileInUse(kTexts) == Assets::PackageFolder() / kTexts;
    Assets::UseDownloads(false);
    Fonts::Renew();
    if (!areTextsOwn) Localization::Clear();
    if (Localization::Languages().empty()) GameResManager::LoadLocalizationTxt();
    Localization::SetLanguage(Preferences::defaultLanguage.Get());
}

}
