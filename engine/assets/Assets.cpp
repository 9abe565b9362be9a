#include "engine/assets/Assets.h"

#include "engine/assets/AtlasIndex.h"
#include "engine/assets/ImageFile.h"
#include "engine/assets/MeshFile.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"

#include <SDL.h>
#include <atomic>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

namespace engine::Assets {

namespace {

namespace fs = std::filesystem;

// ---- folders

// Each is empty until it is known. No global, since those of other files may ask before it was made.
struct Folders {
    fs::path package, writable, unwritable, downloads;
};
Folders& Known() {
    static Folders folders;
    return folders;
}

// Of an environment variable; null when it is missing or empty.
const char* ValueOf(const char* variable) {
    const char* value = std::getenv(variable);
    return value && *value ? value : nullptr;
}

bool HoldsAssets(const fs::path& folder) { return fs::exists(folder / "sprites/ui.index"); }

fs::path FindPackage() {
    if (const char* folder = ValueOf("LANECREST_ASSETS")) return folder;
    const std::unique_ptr<char, void (*)(void*)> base(SDL_GetBasePath(), SDL_free);
    const fs::path program = base ? base.get() : "./";
    for (const char* place : {"assets", "../assets", "../../assets", "../share/games/lanecrest"})
        if (HoldsAssets(program / place)) return (program / place).lexically_normal();
    LogError("The game's files are missing: no assets near ", program.string());
    return program / "assets";
}

fs::path HomeFolder() {
    if (const char* home = ValueOf("HOME")) return home;
    const passwd* user = getpwuid(getuid());
    return user ? user->pw_dir : "/";
}

// SDL makes the player's folder, and names none that can't be made.
fs::path UsualFolder() {
    const std::unique_ptr<char, void (*)(void*)> made(SDL_GetPrefPath("", "lanecrest"), SDL_free);
    if (made) return made.get();
    if (const char* data = ValueOf("XDG_DATA_HOME")) return fs::path(data) / "lanecrest";
    return HomeFolder() / ".local/share/lanecrest";
}

// Makes a folder that only this user can read. Where everybody can write, somebody else may have made it:
// then this one gets another name. Empty when none can be made.
fs::path MakeOwnFolder(std::string path) {
    mkdir(path.c_str(), 0700);
    struct stat found{};
    const bool isOwn =
        lstat(path.c_str(), &found) == 0 && S_ISDIR(found.st_mode) && found.st_uid == geteuid();
    if (isOwn && chmod(path.c_str(), 0700) == 0) return path;
    path += "-XXXXXX";
    return mkdtemp(path.data()) ? path : "";
}

void FindWritable(Folders& folders) {
    const char* chosen = ValueOf("LANECREST_DATA");
    const fs::path folder = chosen ? chosen : UsualFolder();
    std::error_code error;
    fs::create_directories(folder, error);
    if (fs::is_directory(folder, error) && access(folder.c_str(), W_OK) == 0) {
        folders.writable = folder;
        return;
    }
    folders.unwritable = folder;
    folders.writable = MakeOwnFolder(fs::temp_directory_path(error) / Concat("lanecrest-", getuid()));
    LogError("Nothing can be saved in ", folder.string());
}

// ---- files

std::optional<std::string> Read(const fs::path& path) {
    std::optional<std::string> data = ReadFile(path);
    if (!data) LogError(path.string(), ": cannot be read");
    return data;
}

constexpr int kSquare = 32; // pixels, of the placeholder's; any size will do, as sprites are stretched

// Grey at the top left and the bottom right, else white.
ImageData MakePlaceholder() {
    ImageData image{2 * kSquare, 2 * kSquare, std::vector<std::uint8_t>(4 * kSquare * kSquare * 4, 255)};
    for (int y = 0; y < image.height; y++)
        for (int x = 0; x < image.width; x++)
            if (x / kSquare == y / kSquare)
                std::fill_n(&image.pixels[std::size_t(y * image.width + x) * 4], 3, 128);
    return image;
}

std::mutex downloadsMutex; // of the folder of downloads: other threads ask too
std::atomic<bool> usesDownloads = false;

// The file in the place of the package's; empty when that itself is in use.
fs::path ReplacementOf(const std::string& name) {
    const std::lock_guard lock(downloadsMutex);
    std::error_code none;
    const fs::path file = Known().downloads / name;
    return usesDownloads && fs::is_regular_file(file, none) ? file : fs::path();
}

// What LoadImage should be asked for. A downloaded image is named after its file and version, such as
// "servers/3f/sprites/ui@17", so that nothing takes it for another one.
std::string NameInUse(const std::string& image) {
    fs::path file = ReplacementOf(ImagePath(image));
    if (file.empty()) return image;
    std::error_code none;
    const auto version = fs::last_write_time(file, none).time_since_epoch().count();
    return Concat(file.replace_extension().lexically_relative(WritableFolder()).generic_string(), '@',
                  version);
}

// Names can come from a server's tables, and must not lead out of the folder.
bool StaysInside(std::string_view name) { return name.find("..") == name.npos; }

fs::path FileOfImage(std::string_view name) {
    const std::size_t version = name.find('@');
    if (version == name.npos) return PackageFolder() / ImagePath(name);
    return WritableFolder() / ImagePath(name.substr(0, version));
}

// ---- sprites

void ReadIndexFile(const fs::path& path, const std::string& image, SpriteMap& sprites) {
    const std::optional<std::string> text = Read(path);
    if (!text) return;
    const auto log = [&path](const std::string& fault) {
        LogError(path.string(), ":", fault);
        return true; // the others may be right
    };
    ReadIndex(*text, image, sprites, log);
}

SpriteMap ReadAtlases() {
    SpriteMap sprites;
    for (const std::string& atlas : Atlases())
        ReadIndexFile(PackageFolder() / (atlas + ".index"), atlas, sprites);
    return sprites;
}

SpriteMap ReadDownloads() {
    SpriteMap sprites;
    for (const std::string& atlas : Atlases()) {
        const std::string index = atlas + ".index", image = NameInUse(atlas);
        if (image != atlas || !ReplacementOf(index).empty()) ReadIndexFile(FileInUse(index), image, sprites);
    }
    return sprites;
}

std::optional<SpriteMap> allSprites; // of the package, once they are read
SpriteMap things;                    // that were downloaded; all are `missing` while they aren't used

}

const fs::path& PackageFolder() {
    static std::once_flag once;
    std::call_once(once, [] {
        if (Known().package.empty()) Known().package = FindPackage();
    });
    return Known().package;
}

const fs::path& WritableFolder() {
    static std::once_flag once;
    std::call_once(once, [] {
        if (Known().writable.empty()) FindWritable(Known());
    });
    std::error_code ignored; // whoever writes there hears of it
    fs::create_directories(Known().writable, ignored);
    return Known().writable;
}

const fs::path& UnwritableFolder() { return Known().unwritable; }

void SetFolders(const fs::path& newPackage, const fs::path& newWritable) {
    if (!newPackage.empty()) Known().package = newPackage;
    if (!newWritable.empty()) {
        Known().writable = newWritable;
        Known().unwritable.clear();
    }
    usesDownloads = false;
    allSprites.reset();
    things.clear();
}

void SetDownloads(const fs::path& folder) {
    const std::lock_guard lock(downloadsMutex);
    Known().downloads = folder;
}

void UseDownloads(bool wanted) {
    if (!wanted && !usesDownloads) return;
    usesDownloads = wanted;
    for (auto& [name, sprite] : things) sprite.missing = true; // not removed: references to them stay valid
    if (!wanted) return;
    for (auto& [name, sprite] : ReadDownloads()) things[name] = std::move(sprite);
}

fs::path FileInUse(const std::string& name) {
    fs::path file = ReplacementOf(name);
    return file.empty() ? PackageFolder() / name : file;
}

std::vector<std::string> Atlases() {
    std::vector<std::string> images;
    std::error_code none;
    for (const auto& file : fs::directory_iterator(PackageFolder() / "sprites", none))
        if (file.path().extension() == ".index") images.push_back("sprites/" + file.path().stem().string());
    return images;
}

// The placeholder when there is none.
static Sprite ReadWholePicture(std::string_view name) {
    const std::string image = Concat("pictures/", name);
    const fs::path file = PackageFolder() / ImagePath(image);
    std::error_code none; // a name can be too long for any file
    if (!StaysInside(name) || !fs::is_regular_file(file, none)) {
        LogError("No picture is called ", name.substr(0, 100));
        return {.uv = {0, 0, 1, 1}, .size = {2 * kSquare, 2 * kSquare}, .missing = true};
    }
    const ImageSize size = ReadQoiSize(Read(file).value_or(""));
    return {.image = image, .uv = {0, 0, 1, 1}, .size = {float(size.width), float(size.height)}};
}

const Sprite& FindSprite(std::string_view name) {
    if (!allSprites) allSprites = ReadAtlases();
    const auto found = allSprites->find(name);
    if (found != allSprites->end()) return found->second;
    return allSprites->emplace(name, ReadWholePicture(name)).first->second;
}

const Sprite& FindThing(std::string_view name) {
    const auto found = things.find(name);
    if (found != things.end() && !found->second.missing) return found->second;
    return FindSprite(IsSeal(name) ? "" : name); // no thing is the makers' seal: the placeholder
}

bool IsSeal(std::string_view sprite) {
    return sprite == "stamp" || sprite == "logo" || sprite.starts_with("mascot");
}

std::string ImagePath(std::string_view name) {
    // What covers a surface has no alpha, and the hall's light hides small faults.
    return Concat(name, name.starts_with("textures/") ? ".jpg" : ".qoi");
}

ImageData LoadImage(std::string_view name) {
    if (name.empty() || !StaysInside(name)) return MakePlaceholder();
    const fs::path path = FileOfImage(name);
    const std::optional<std::string> data = Read(path);
    if (!data) return MakePlaceholder();
    std::optional<ImageData> image = path.extension() == ".qoi" ? DecodeQoi(*data) : DecodeImage(*data);
    if (image) return std::move(*image);
    LogError(path.string(), ": damaged image");
    return MakePlaceholder();
}

MeshData LoadMesh(std::string_view name) {
    const fs::path path = PackageFolder() / Concat(name, ".mesh");
    const std::optional<std::string> data = Read(path);
    if (!data) return {};
    std::optional<MeshData> mesh = DecodeMesh(*data);
    if (mesh) return std::move(*mesh);
    LogError(path.string(), ": damaged mesh");
    return {};
}

}
