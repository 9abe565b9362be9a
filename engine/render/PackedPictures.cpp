#include "engine/render/PackedPictures.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Worker.h"
#include "engine/render/Gl.h"
#include "engine/render/Window.h"

namespace fs = std::filesystem;

namespace engine::PackedPictures {

namespace {

// A picture that a server has sent has its version in its name ("servers/3f/sprites/ui@17", for the file
// ui.png there): its packed form lies beside it, and goes with that folder. Of the package's own, the version
// is the time of their file, whatever that is where it can't be read.
fs::path FileOf(std::string_view image) {
    const fs::path& writable = Assets::WritableFolder();
    if (image.find('@') != image.npos) return writable / Concat(image, ".blocks");
    std::error_code none;
    const fs::path file = Assets::PackageFolder() / Assets::ImagePath(image);
    // No two names differ in "/" and "-" alone.
    const auto version = fs::last_write_time(file, none).time_since_epoch().count();
    return writable / "packed" / Concat(ReplaceAll(std::string(image), "/", "-"), '@', version, ".blocks");
}

// Of the same packed picture: only they have its name and an "@".
void RemoveOlderVersions(const fs::path& packed) {
    const std::string name = packed.filename().string();
    const std::size_t version = name.find('@');
    if (version == name.npos) return; // FileOf gives each one
    const std::string upToVersion = name.substr(0, version + 1);
    std::error_code none; // what can't be removed only takes room
    std::vector<fs::path> older;
    for (const auto& file : fs::directory_iterator(packed.parent_path(), none)) {
        const std::string other = file.path().filename().string();
        if (other.starts_with(upToVersion) && other != name) older.push_back(file.path());
    }
    for (const fs::path& file : older) fs::remove(file, none);
}

}

std::optional<BlockFormat> Format() {
    if (!HasFastGraphics()) return {}; // the processor would unpack them again and again
    const auto has = [](const char* name) { return epoxy_has_gl_extension(name); };
    if (has("GL_ARB_texture_compression_bptc") || has("GL_EXT_texture_compression_bptc"))
        return BlockFormat::Bptc;
    if (has("GL_KHR_texture_compression_astc_ldr")) return BlockFormat::Astc;
    return {};
}

std::optional<BlockImage> Load(std::string_view image, BlockFormat format) {
    const std::optional<std::string> data = ReadFile(FileOf(image));
    std::optional<BlockImage> packed = data ? DecodeBlocks(*data) : std::nullopt;
    if (!packed || packed->format != format) return {};
    return packed;
}

void Pack(std::string image, BlockFormat format, std::function<void(BlockImage)> done) {
    const auto pack = [](const std::stop_token& stop, const std::string& image, BlockFormat format) {
        BlockImage packed = PackBlocks(Assets::LoadImage(image), format, stop);
        const fs::path file = FileOf(image);
        const bool isKept = !packed.IsEmpty() && WriteFile(file, EncodeBlocks(packed), Sync::Later);
        if (isKept) RemoveOlderVersions(file);
        return packed;
    };
    const auto give = [done = std::move(done)](BlockImage packed) {
        if (!packed.IsEmpty()) done(std::move(packed));
    };
    Worker::RunLong(pack, give, std::move(image), format);
}

}
