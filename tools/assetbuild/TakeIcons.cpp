// clang-format off
// take-icons SOURCE PACKAGE OUTPUT: draws pictures of balls, pins and chests with the game's renderer and packs them into
// OUTPUT.qoi and OUTPUT.index. PACKAGE is the folder of made meshes and textures. SOURCE has groups of lines:
//   each BALL_ ICON_ [END]                   a picture ICON_name + END for each texture BALL_name, as follows
//   size PIXELS
//   lens ANGLE
//   eye X Y Z
//   look X Y Z
//   part MESH X Y Z X Y Z SMOOTHNESS METAL   a mesh in that texture, its place and turn
// clang-format on
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/render/Environment.h"
#include "engine/render/GpuMesh.h"
#include "engine/render/Material.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/SceneRenderer.h"
#include "engine/render/Texture.h"
#include "engine/render/Window.h"
#include "tools/assetbuild/Atlas.h"
#include "tools/assetbuild/Program.h"

#include <algorithm>
#include <map>
#include <sstream>

using namespace engine;

namespace {

struct Part {
    std::unique_ptr<GpuMesh> mesh;
    Material material;
    Matrix place;
};

// Pictures that differ by their texture only.
struct Group {
    std::string texturePrefix, iconPrefix, iconEnd;
    int size = 192; // pixels
    Vec3 eye{0, 0, -1}, look;
    float lens = 30; // degrees
    std::vector<Part> parts;
};

std::istream& operator>>(std::istream& in, Vec3& v) { return in >> v.x >> v.y >> v.z; }

Part ReadPart(std::istream& words) {
    Part part;
    std::string mesh;
    Vec3 place, turn;
    words >> mesh >> place >> turn >> part.material.smoothness >> part.material.metallic;
    part.mesh = std::make_unique<GpuMesh>(Assets::LoadMesh("models/" + mesh));
    part.place = Matrix::Compose(place, Quat::Euler(turn), Vec3::One());
    return part;
}

std::vector<Group> ReadGroups(const std::string& path) {
    std::vector<Group> groups;
    ForEachLine(path, [&](const std::string& line) {
        std::istringstream words(line);
        std::string first;
        if (!(words >> first) || first[0] == '#') return;
        if (first == "each") {
            Group& group = groups.emplace_back();
            words >> group.texturePrefix >> group.iconPrefix;
            if (words && !(words >> group.iconEnd)) words.clear(); // it may be missing
        } else if (groups.empty()) {
            throw std::runtime_error("starts without each");
        } else if (Group& group = groups.back(); first == "size") {
            words >> group.size;
        } else if (first == "lens") {
            words >> group.lens;
        } else if (first == "eye" || first == "look") {
            words >> (first == "eye" ? group.eye : group.look);
        } else if (first == "part") {
            group.parts.push_back(ReadPart(words));
        } else {
            throw std::runtime_error("what is " + first);
        }
        if (!words) throw std::runtime_error("not enough in: " + line);
    });
    return groups;
}

std::vector<std::string> TexturesOf(const Group& group) {
    std::vector<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator(Assets::PackageFolder() / "textures")) {
        std::string name = file.path().stem().string();
        if (name.starts_with(group.texturePrefix)) names.push_back(name);
    }
    if (names.empty()) throw std::runtime_error("no texture is called " + group.texturePrefix + "...");
    std::ranges::sort(names);
    return names;
}

// Drawn larger and reduced, for smooth edges.
ImageData Halve(const ImageData& large) {
    ImageData small{large.width / 2, large.height / 2, std::vector<std::uint8_t>(large.pixels.size() / 4)};
    const std::size_t row = std::size_t(large.width) * 4; // in bytes
    for (int y = 0; y < small.height; y++) {
        for (int x = 0; x < small.width * 4; x++) {
            const int column = x / 4, channel = x % 4;
            const std::uint8_t* from = &large.pixels[2 * y * row + std::size_t(2 * column * 4 + channel)];
            small.pixels[std::size_t(y * small.width * 4 + x)] =
                std::uint8_t((from[0] + from[4] + from[row] + from[row + 4] + 2) / 4);
        }
    }
    return small;
}

ImageData DrawIcon(SceneRenderer& renderer, RenderTarget& target, Group& group, const std::string& texture) {
    const Viewpoint view{group.eye, Quat::LookRotation(group.look - group.eye), group.lens};
    Environment light;
    light.vignette = 0;
    const auto surface = std::make_shared<Texture>(Assets::LoadImage("textures/" + texture),
                                                   Texture::Options{.repeat = true, .mipmaps = true});
    std::vector<MeshItem> items;
    for (Part& part : group.parts) {
        part.material.texture = surface;
        items.push_back({part.mesh.get(), &part.material, part.place});
    }
    target.Clear({0, 0, 0, 0});
    renderer.Draw(target, view, light, items, false); // without a hall around it
    return Halve(target.Read());
}

std::vector<Sprite> DrawAll(std::vector<Group>& groups) {
    SceneRenderer renderer({.samples = 4, .shadowSize = 1024, .mirrorScale = 0, .bloom = false});
    std::map<std::string, Sprite> icons; // of two with the same name, the later group's counts
    for (Group& group : groups) {
        RenderTarget target(group.size * 2, group.size * 2);
        for (const std::string& name : TexturesOf(group)) {
            std::string icon = group.iconPrefix + name.substr(group.texturePrefix.size()) + group.iconEnd;
            icons[icon] = {icon, {}, DrawIcon(renderer, target, group, name)};
        }
    }
    std::vector<Sprite> sprites;
    for (auto& [name, sprite] : icons) sprites.push_back(std::move(sprite));
    return sprites;
}

std::unique_ptr<Window> OpenHidden() {
    std::string error;
    for (bool embedded : {false, true}) // some small computers only have the graphics of phones
        if (auto window = Window::Open({.title = "icons", .hidden = true, .embedded = embedded}, error))
            return window;
    throw std::runtime_error(error);
}

}

int main(int count, char** arguments) {
    static std::string faults; // what the engine logs, such as a missing mesh, ends the build here
    SetLogSink([](LogLevel level, const std::string& line) {
        if (level == LogLevel::Error) faults += line + '\n';
    });
    return RunProgram("take-icons SOURCE PACKAGE OUTPUT", count, arguments, [&] {
        const std::unique_ptr<Window> window = OpenHidden(); // goes after all that is drawn with
        Assets::SetFolders(arguments[2], {});                // from which ReadGroups loads the meshes
        std::vector<Group> groups = ReadGroups(arguments[1]);
        const std::vector<Sprite> icons = DrawAll(groups);
        if (!faults.empty()) throw std::runtime_error(faults);
        WriteAtlas(arguments[3], icons);
    });
}
