#include "engine/assets/Assets.h"

#include "engine/assets/AtlasIndex.h"
#include "engine/assets/ImageFile.h"
#include "engine/assets/MeshFile.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"

#include <atomic>
#include <mutex>

namespace engine::Assets {

namespace {

namespace fs = std::filesystem;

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

std::mutex downloadsMutex; // of the next: other threads ask too
fs::path downloads;        // see SetDownloads
std::atomic<bool> usesDownloads = false;

// The file in the place of the package's; empty when that itself is in use.
fs::path ReplacementOf(const std::string& name) {
    if (!usesDownloads) return {};
    const std::lock_guard lock(downloadsMutex);
    std::error_code none;
    const fs::path file = downloads / name;
    return fs::is_regular_file(file, none) ? file : fs::path();
}

// What LoadImage should be asked for. A downloaded image is named after its file and version, such as
// "servers/3f/sprites/ui@17", so that nothing takes it for another one.
std::string ImageInUse(const std::string& image) {
    fs::path file = ReplacementOf(ImagePath(image));
    if (file.empty()) return image;
    std::error_code none;
    const auto version = fs::last_write_time(file, none).time_since_epoch().count();
    return Concat(file.replace_extension().lexically_relative(WritableFolder()).generic_string(), '@',
                  version);
}

// Names can come from a server's tables, and must not lead out of the folder.
bool StaysInside(std::string_view name) { return !name.starts_with('/') && name.find("..") == name.npos; }

// Of an image in the package, or of one that was downloaded and has a version.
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
        const std::string index = atlas + ".index", image = ImageInUse(atlas);
        if (image != atlas || !ReplacementOf(index).empty()) ReadIndexFile(FileInUse(index), image, sprites);
    }
    return sprites;
}

std::optional<SpriteMap> allSprites; // of the package, once they are read
SpriteMap downloaded;                // for FindThing; all are `missing` while they aren't used

}

void SetFolders(const fs::path& newPackage, const fs::path& newWritable) {
    UseFolders(newPackage, newWritable);
    usesDownloads = false;
    allSprites.reset();
    downloaded.clear();
}

void SetDownloads(const fs::path& folder) {
    const std::lock_guard lock(downloadsMutex);
    downloads = folder;
}

void UseDownloads(bool wanted) {
    if (!wanted && !usesDownloads) return;
    usesDownloads = wanted;
    for (auto& [name, sprite] : downloaded)
        sprite.missing = true; // not removed: references to them stay valid
    if (!wanted) return;
    for (auto& [name, sprite] : ReadDownloads()) downloaded[name] = std::move(sprite);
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
    return allSprites->emplace(name, ReadWholePicture(name)).first->second; // unknown ones are logged once
}

const Sprite& FindThing(std::string_view name) {
    const auto found = downloaded.find(name);
    if (found != downloaded.end() && !found->second.missing) return found->second;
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
    if (!StaysInside(name)) return {};
    const fs::path path = PackageFolder() / Concat(name, ".mesh");
    const std::optional<std::string> data = Read(path);
    if (!data) return {};
    std::optional<MeshData> mesh = DecodeMesh(*data);
    if (mesh) return std::move(*mesh);
    LogError(path.string(), ": damaged mesh");
    return {};
}

}
