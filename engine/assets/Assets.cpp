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

// Sides of the placeholder's squares; any size will do, as sprites are stretched.
constexpr int kSquare = 32;

bool HoldsAssets(const fs::path& folder) { return fs::exists(folder / "sprites/ui.index"); }

// An empty one names nothing.
const char* Named(const char* variable) {
    const char* value = std::getenv(variable);
    return value && *value ? value : nullptr;
}

fs::path FindPackage() {
    if (const char* folder = Named("LANECREST_ASSETS")) return folder;
    std::unique_ptr<char, void (*)(void*)> base(SDL_GetBasePath(), SDL_free);
    fs::path program = base ? base.get() : "./";
    for (const char* place : {"assets", "../assets", "../../assets", "../share/games/lanecrest"})
        if (HoldsAssets(program / place)) return (program / place).lexically_normal();
    LogError("The game's files are missing: no assets near ", program.string());
    return program / "assets";
}

fs::path& Lost() {
    static fs::path folder;
    return folder;
}

// SDL makes the player's folder, and names none that can't be made.
fs::path UsualFolder() {
    const std::unique_ptr<char, void (*)(void*)> made(SDL_GetPrefPath("", "lanecrest"), SDL_free);
    if (made) return made.get();
    if (const char* data = Named("XDG_DATA_HOME")) return fs::path(data) / "lanecrest";
    const char* home = Named("HOME");
    const passwd* user = home ? nullptr : getpwuid(getuid());
    return fs::path(home ? home : user ? user->pw_dir : "/") / ".local/share/lanecrest";
}

// Where everybody can write, somebody else may have made the folder.
fs::path OwnFolder(std::string path) {
    mkdir(path.c_str(), 0700);
    struct stat found{};
    const bool isOwn =
        lstat(path.c_str(), &found) == 0 && S_ISDIR(found.st_mode) && found.st_uid == geteuid();
    if (isOwn && chmod(path.c_str(), 0700) == 0) return path;
    path += "-XXXXXX";
    return mkdtemp(path.data()) ? path : "";
}

fs::path FindWritable() {
    const char* chosen = Named("LANECREST_DATA");
    const fs::path folder = chosen ? chosen : UsualFolder();
    std::error_code error;
    fs::create_directories(folder, error);
    if (fs::is_directory(folder, error) && access(folder.c_str(), W_OK) == 0) return folder;
    Lost() = folder;
    const fs::path instead = OwnFolder(fs::temp_directory_path(error) / Concat("lanecrest-", getuid()));
    LogError("Nothing can be saved in ", folder.string());
    return instead;
}

// Empty until first asked for, which may be before this file's globals are made.
fs::path& Package() {
    static fs::path folder;
    return folder;
}
fs::path& Writable() {
    static fs::path folder;
    return folder;
}

std::optional<std::string> Read(const fs::path& path) {
    std::optional<std::string> data = ReadFile(path);
    if (!data) LogError(path.string(), ": cannot be read");
    return data;
}

ImageData Checker() {
    ImageData image{2 * kSquare, 2 * kSquare, std::vector<std::uint8_t>(4 * kSquare * kSquare * 4, 255)};
    for (int y = 0; y < image.height; y++)
        for (int x = 0; x < image.width; x++)
            if (x / kSquare == y / kSquare) // grey at the top left and the bottom right
                std::fill_n(&image.pixels[std::size_t(y * image.width + x) * 4], 3, 128);
    return image;
}

fs::path& Downloads() {
    static fs::path folder;
    return folder;
}
std::mutex downloadsMutex; // other threads ask too
std::atomic<bool> usesDownloads = false;

// The file in the place of the package's; empty when that itself is in use.
fs::path ReplacementOf(const std::string& name) {
    const std::lock_guard lock(downloadsMutex);
    std::error_code none;
    const fs::path file = Downloads() / name;
    return usesDownloads && fs::is_regular_file(file, none) ? file : fs::path();
}

// A downloaded image is named after its file and version, "servers/3f/sprites/ui@17", so that nothing mixes
// them.
std::string NameInUse(const std::string& image) {
    fs::path file = ReplacementOf(ImagePath(image));
    if (file.empty()) return image;
    std::error_code none;
    const auto version = fs::last_write_time(file, none).time_since_epoch().count();
    return Concat(file.replace_extension().lexically_relative(WritableFolder()).generic_string(), '@',
                  version);
}

bool IsInside(std::string_view name) { return name.find("..") == name.npos; } // tables name some

fs::path FileOfImage(std::string_view name) {
    const std::size_t version = name.find('@');
    if (version == name.npos) return PackageFolder() / ImagePath(name);
    return WritableFolder() / ImagePath(name.substr(0, version));
}

void ReadIndexFile(const fs::path& path, const std::string& image, SpriteMap& sprites) {
    const std::optional<std::string> text = Read(path);
    const auto log = [&path](const std::string& fault) {
        LogError(path.string(), ":", fault);
        return true;
    };
    if (text) ReadIndex(*text, image, sprites, log);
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

std::optional<SpriteMap> allSprites;
SpriteMap things; // of a server; all are missing while it isn't used

}

const fs::path& PackageFolder() {
    static std::once_flag once;
    std::call_once(once, [] {
        if (Package().empty()) Package() = FindPackage();
    });
    return Package();
}

const fs::path& WritableFolder() {
    static std::once_flag once;
    std::call_once(once, [] {
        if (Writable().empty()) Writable() = FindWritable();
    });
    std::error_code none; // whoever writes there hears of it
    fs::create_directories(Writable(), none);
    return Writable();
}

const fs::path& UnwritableFolder() { return Lost(); }

void SetFolders(const fs::path& newPackage, const fs::path& newWritable) {
    if (!newPackage.empty()) Package() = newPackage;
    if (!newWritable.empty()) {
        Writable() = newWritable;
        Lost().clear();
    }
    usesDownloads = false;
    allSprites.reset();
    things.clear();
}

void SetDownloads(const fs::path& folder) {
    const std::lock_guard lock(downloadsMutex);
    Downloads() = folder;
}

void UseDownloads(bool wanted) {
    if (!wanted && !usesDownloads) return;
    usesDownloads = wanted;
    for (auto& [name, sprite] : things) sprite.missing = true; // references to them stay valid
    if (wanted)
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

const Sprite& FindSprite(std::string_view name) {
    if (!allSprites) allSprites = ReadAtlases();
    SpriteMap& sprites = *allSprites;
    if (auto found = sprites.find(name); found != sprites.end()) return found->second;
    Sprite sprite{Concat("pictures/", name), {0, 0, 1, 1}, {2 * kSquare, 2 * kSquare}};
    std::error_code none; // a name can be too long for any file
    if (IsInside(name) && fs::is_regular_file(PackageFolder() / ImagePath(sprite.image), none)) {
        ImageSize size = ReadQoiSize(Read(PackageFolder() / ImagePath(sprite.image)).value_or(""));
        sprite.size = {float(size.width), float(size.height)};
    } else {
        LogError("No picture is called ", name.substr(0, 100));
        sprite.image.clear();
        sprite.missing = true;
    }
    return sprites.emplace(name, sprite).first->second;
}

const Sprite& FindThing(std::string_view name) {
    const auto found = things.find(name);
    if (found != things.end() && !found->second.missing) return found->second;
    return FindSprite(IsSeal(name) ? "" : name);
}

bool IsSeal(std::string_view sprite) {
    return sprite == "stamp" || sprite == "logo" || sprite.starts_with("mascot");
}

std::string ImagePath(std::string_view name) {
    // What covers a surface has no alpha, and the hall's light hides small faults.
    return Concat(name, name.starts_with("textures/") ? ".jpg" : ".qoi");
}

ImageData LoadImage(std::string_view name) {
    if (name.empty() || !IsInside(name)) return Checker();
    fs::path path = FileOfImage(name);
    std::optional<std::string> data = Read(path);
    if (!data) return Checker();
    std::optional<ImageData> image = path.extension() == ".qoi" ? DecodeQoi(*data) : DecodeImage(*data);
    if (!image) LogError(path.string(), ": damaged image");
    return image ? std::move(*image) : Checker();
}

MeshData LoadMesh(std::string_view name) {
    fs::path path = PackageFolder() / Concat(name, ".mesh");
    std::optional<std::string> data = Read(path);
    if (!data) return {};
    std::optional<MeshData> mesh = DecodeMesh(*data);
    if (!mesh) LogError(path.string(), ": damaged mesh");
    return mesh ? std::move(*mesh) : MeshData{};
}

}
