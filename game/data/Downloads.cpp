#include "game/data/Downloads.h"

#include "common/tables/AllTables.h"
#include "common/tables/DataHub.h"
#include "engine/assets/Assets.h"
#include "engine/assets/AtlasIndex.h"
#include "engine/assets/ImageFile.h"
#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Text.h"
#include "engine/base/TextSheet.h"
#include "engine/net/Transport.h"
#include "engine/scene/Async.h"
#include "engine/text/FontFile.h"
#include "engine/text/Fonts.h"
#include "game/core/log/GameLog.h"
#include "game/core/settings/Preferences.h"
#include "game/data/GameResManager.h"
#include "game/data/Preparations.h"
#include "game/data/check/ContentCheck.h"
#include "game/net/Session.h"

#include <set>

using namespace engine;
namespace fs = std::filesystem;

namespace game {

namespace {

constexpr std::uint64_t kMegabyte = 1 << 20;
constexpr std::uint64_t kMostOfServer = 128 * kMegabyte; // the game's own are 30
// Of its atlases, which may be small as files: the game's own have 36 million, and up to 4 each.
constexpr std::uint64_t kMostPixels = 80 << 20, kMostOfAtlas = 8 << 20;
constexpr std::size_t kServersKept = 5;

// ---- what a server may replace

bool IsTable(std::unique_ptr<IDataMgr> table, bool hasSettings, std::string_view data) {
    constexpr int kMostValues = 50'000; // the largest has 3,000
    if (std::ranges::count(data, ',') > kMostValues) return false;
    if (data.find_first_of("/\\") != data.npos) return false; // it names layouts, scenes and pictures
    if (!table->Init(data) || table->GetKeyList().empty()) return false;
    return !hasSettings || std::ranges::count(table->GetKeyList(), 0);
}

bool IsSheet(std::string_view data) {
    TextSheet sheet;
    return sheet.Read(DecodeText(data, "UTF-32LE")).empty() && !sheet.names.empty();
}

bool IsIndex(std::string_view data) { return Assets::FaultOfIndex(data).empty(); }

std::uint64_t PixelsOf(std::string_view atlas) {
    const ImageSize size = ReadQoiSize(atlas);
    return std::uint64_t(size.width) * std::uint64_t(size.height);
}

bool IsAtlas(std::string_view data) {
    constexpr int kWidest = 4096;
    const ImageSize size = ReadQoiSize(data);
    const bool isSmall = std::max(size.width, size.height) <= kWidest && PixelsOf(data) <= kMostOfAtlas;
    return isSmall && DecodeQoi(data);
}

struct Kind {
    std::uint64_t largest = 0;
    bool (*isUsable)(std::string_view data) = nullptr; // any thread
};

// By the name in the package: whatever else a server lists, nobody would read.
std::map<std::string, Kind> Replaceable() {
    std::map<std::string, Kind> files{{"Localization.txt", {8 * kMegabyte, IsSheet}}};
    VisitTables([&]<class Row>(Table<Row> table) {
        constexpr bool hasSettings =
            std::is_same_v<Row, GlobalConfigData> || std::is_same_v<Row, ClubConfigData>; // in row 0
        files[Concat("Json/", table.name, ".json")] = {
            kMegabyte, [](std::string_view data) { return IsTable(NewTable<Row>(), hasSettings, data); }};
    });
    std::error_code none;
    const std::map<std::string, Kind> art{{".index", {kMegabyte, IsIndex}},
                                          {".qoi", {32 * kMegabyte, IsAtlas}},
                                          {".font", {64 * kMegabyte, IsFont}}};
    for (const char* folder : {"sprites", "fonts"})
        for (const auto& file : fs::directory_iterator(Assets::PackageFolder() / folder, none))
            if (const auto kind = art.find(file.path().extension().string()); kind != art.end())
                files[Concat(folder, '/', file.path().filename().string())] = kind->second;
    return files;
}

// ---- what it has sent before

fs::path ServersFolder() { return Assets::WritableFolder() / "servers"; }

fs::path FolderOfServer() {
    constexpr std::size_t kEnough = 16;
    return ServersFolder() / ToHex(Digest(DigestKind::Sha256, Session::AccountMark())).substr(0, kEnough);
}

struct Download {
    std::string name, md5, url;
    Kind kind;
    fs::path target = {};
    enum class Place { Package, Kept, Missing, Refused } place = Place::Missing;
    std::uint64_t size = 0; // of what is kept
    std::string fault = {}; // why it can't be
    bool lacksRoom = false;
};
using Place = Download::Place;

std::vector<Download> Wanted(const std::vector<GameConfig>& tables,
                             const std::vector<GameResource>& resources, const fs::path& folder) {
    std::map<std::string, Kind> known = Replaceable();
    std::vector<Download> wanted;
    std::vector<std::string> others;
    const auto take = [&](const GameConfig& file, const std::string& name) {
        const auto kind = known.extract(name); // the first of a name counts
        if (kind)
            wanted.push_back({name, file.md5, file.url, kind.mapped(), folder / name});
        else
            others.push_back(file.file.substr(0, 100));
    };
    for (const GameConfig& file : tables) take(file, "Json/" + file.file);
    for (const GameResource& file : resources) take(file, file.file);
    if (!others.empty())
        GameLog::LogErrorFormat("The server lists {0} {0|file that isn't|files that aren't} wanted: {1}",
                                others.size(), others.front());
    return wanted;
}

bool HasDigest(const fs::path& file, const std::string& md5) {
    const auto digest = DigestFile(DigestKind::Md5, file);
    return digest && ToHex(*digest) == md5;
}

std::vector<Download> FindPlaces(std::vector<Download> files) {
    std::error_code none;
    for (Download& file : files)
        if (HasDigest(GameResManager::FileInUse(file.name), file.md5)) { // none is downloaded by now
            file.place = Place::Package;
        } else if (HasDigest(file.target, file.md5)) {
            file.place = Place::Kept;
            file.size = fs::file_size(file.target, none);
        }
    return files;
}

void RefuseTooManyPixels(std::vector<Download>& files) {
    std::uint64_t rest = kMostPixels;
    for (Download& file : files) {
        if (file.place != Place::Kept || !file.name.ends_with(".qoi")) continue;
        const std::uint64_t pixels = PixelsOf(ReadFile(file.target).value_or(""));
        if (pixels > rest)
            file.place = Place::Refused;
        else
            rest -= pixels;
    }
}

// An atlas is two files that only fit together.
void RefuseHalves(std::vector<Download>& files) {
    const auto atlasOf = [](const Download& file) { return fs::path(file.name).replace_extension(); };
    std::set<fs::path> refused;
    for (const Download& file : files)
        if (file.place == Place::Refused && file.name.starts_with("sprites/")) refused.insert(atlasOf(file));
    for (Download& file : files)
        if (file.place == Place::Kept && refused.contains(atlasOf(file))) file.place = Place::Refused;
}

// Leaves nothing in this server's folder but what is used, and the servers that were visited last. False when
// something stays there.
bool TidyUp(const fs::path& here, const std::set<fs::path>& used) {
    std::error_code error, none;
    std::vector<fs::path> old;
    for (fs::recursive_directory_iterator file(here, none), end; !none && file != end; file.increment(none)) {
        const std::string path = file->path().string();
        const bool isPacked = path.ends_with(".blocks"); // "ui@17.blocks", of "ui.qoi"
        const fs::path source = isPacked ? path.substr(0, path.rfind('@')) + ".qoi" : path;
        if (!file->is_directory(none) && !used.contains(source)) old.push_back(path);
    }
    for (const fs::path& file : old)
        if (!fs::remove(file, error)) return false;
    if (used.empty()) fs::remove_all(here, none);
    fs::last_write_time(here, fs::file_time_type::clock::now(), none);

    std::vector<std::pair<fs::file_time_type, fs::path>> servers;
    for (const auto& server : fs::directory_iterator(ServersFolder(), none))
        servers.emplace_back(fs::last_write_time(server.path(), none), server.path());
    std::ranges::sort(servers, std::greater());
    for (std::size_t i = kServersKept; i < servers.size(); i++) fs::remove_all(servers[i].second, none);
    return true;
}

// ---- fetching

TaskOf<HttpReply> Fetch(std::string method, std::string url, std::uint64_t largest,
                        std::function<void(std::uint64_t)> received) {
    auto reply = std::make_shared<std::optional<HttpReply>>();
    HttpRequest request{.url = Session::WithKey(url), .method = method, .sizeLimit = largest};
    std::function<void(const HttpReply&)> done = [reply](const HttpReply& answer) { *reply = answer; };
    const auto transfer = Transport::Current().Send(std::move(request), std::move(done));
    while (!*reply) {
        if (transfer && received) received(transfer->ReceivedBytes());
        co_await NextFrame();
    }
    co_return std::move(**reply);
}

std::uint64_t LengthOf(const HttpReply& reply) {
    return ParseNumber<std::uint64_t>(reply.Header("Content-Length")).value_or(0);
}

// Only what can be used reaches the disk. Any thread.
Download Keep(Download file, const std::string& data) {
    file.size = data.size();
    if (ToHex(Digest(DigestKind::Md5, data)) != file.md5) {
        file.fault = "not what the server promised";
    } else {
        file.place = file.kind.isUsable(data) ? Place::Kept : Place::Refused;
        std::error_code why;
        if (file.place == Place::Kept && !WriteFile(file.target, data, engine::Sync::Now, &why))
            file.fault = "can't be saved";
        file.lacksRoom = IsDiskFull(why);
    }
    return file;
}

}

TaskOf<DownloadEnd> CheckDownloadServerConfigs(std::vector<GameConfig> tables,
                                               std::vector<GameResource> resources,
                                               std::function<void(const DownloadProgress&)> progress) {
    Assets::UseDownloads(false); // until all have come: an atlas is two files
    const fs::path folder = FolderOfServer();
    std::vector<Download> files = Wanted(tables, resources, folder);
    const auto findPlaces = [](std::vector<Download> all) { return FindPlaces(std::move(all)); };
    files = co_await InBackground(findPlaces, std::move(files));

    std::vector<Download*> missing;
    std::uint64_t rest = kMostOfServer;
    for (Download& file : files) {
        rest -= std::min(rest, file.size);
        if (file.place == Place::Missing) missing.push_back(&file);
    }
    DownloadProgress now;
    for (Download* file : missing) {
        GameLog::Log("Download", file->name);
        const HttpReply reply =
            co_await Fetch("HEAD", file->url, std::numeric_limits<std::int64_t>::max(), {});
        if (reply.isNetworkError) break; // sizes aren't worth a wait for each
        const std::uint64_t length = LengthOf(reply);
        if (length > std::min(file->kind.largest, rest - std::min(rest, now.of)))
            file->place = Place::Refused;
        else
            now.of += length;
    }
    std::erase_if(missing, [](const Download* file) { return file->place == Place::Refused; });
    now.files = int(missing.size());
    progress(now);
    std::uint64_t received = 0;
    for (std::size_t i = 0; i < missing.size(); i++) {
        Download& file = *missing[i];
        const std::function<void(std::uint64_t)> follow = [&](std::uint64_t bytes) {
            now.bytes = received + bytes;
            now.done =
                now.of ? std::min(float(now.bytes) / float(now.of), 1.f) : float(i) / float(missing.size());
            progress(now);
        };
        follow(0);
        HttpReply reply = co_await Fetch("GET", file.url, std::min(file.kind.largest, rest), follow);
        const auto keep = [](Download file, const std::string& data) { return Keep(std::move(file), data); };
        if (reply.IsOk())
            file = co_await InBackground(keep, file, std::move(reply.body));
        else
            file.fault = Concat(reply.status, ' ', reply.error);
        if (!file.fault.empty()) {
            GameLog::LogErrorFormat("download file error {0}: {1}", file.name, file.fault);
            co_return file.lacksRoom ? DownloadEnd::DiskFull : DownloadEnd::Failed;
        }
        rest -= std::min(rest, file.size);
        received += file.size;
    }

    const auto refuse = [](std::vector<Download> all) {
        RefuseTooManyPixels(all);
        RefuseHalves(all);
        return all;
    };
    files = co_await InBackground(refuse, std::move(files));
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
    const auto isTable = [](const fs::path& file) { return file.extension() == ".json"; };
    if (std::ranges::any_of(used, isTable)) {
        co_await ReadTablesAhead();
        if (const std::vector<std::string> faults = FindTableFaults(); !faults.empty()) {
            GameLog::LogErrorFormat("The server's tables can't be used: {0}", faults.front());
            end = DownloadEnd::PartlyUnusable;
            std::erase_if(used, isTable);
            co_await InBackground(tidyUp, folder, used);
        }
    }
    now.done = 1;
    now.bytes = now.of;
    progress(now);
    co_return end;
}

void UseOwnFiles() {
    const char* const texts = "Localization.txt";
    const bool areOwn = Assets::FileInUse(texts) == Assets::PackageFolder() / texts;
    Assets::UseDownloads(false);
    Fonts::Renew();
    if (!areOwn) Localization::Clear();
    if (Localization::Languages().empty()) GameResManager().LoadLocalizationTxt();
    Localization::SetLanguage(Preferences::defaultLanguage.Get());
}

}
