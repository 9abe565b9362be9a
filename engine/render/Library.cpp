#include "engine/render/Library.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/render/Gl.h"
#include "engine/render/GpuMesh.h"
#include "engine/render/Material.h"

namespace engine {

namespace {

template <class T> using Shelf = std::map<std::string, std::shared_ptr<T>, std::less<>>;

struct Library {
    Shelf<Texture> textures[4]; // by repeat and mipmaps
    Shelf<GpuMesh> meshes;
    Shelf<Material> materials;
    bool hasMaterials = false;
};

std::unique_ptr<Library> library;

Library& Open() {
    if (!library) {
        library = std::make_unique<Library>();
        gl::AtContextEnd([] { library.reset(); });
    }
    return *library;
}

void ReadMaterials(Shelf<Material>& materials) {
    std::filesystem::path path = Assets::PackageFolder() / "tables/materials.json";
    std::map<std::string, Material> rows;
    std::optional<std::string> text = ReadFile(path);
    if (!text)
        LogError(path.string(), ": cannot be read");
    else if (JsonResult result = ReadJson(*text, rows); !result)
        LogError(path.string(), ": ", result.error);
    for (auto& [name, row] : rows) materials[name] = std::make_shared<Material>(row);
}

}

std::shared_ptr<Texture> SharedTexture(std::string_view image, Texture::Options options) {
    auto& shelf = Open().textures[options.repeat + 2 * options.mipmaps];
    auto found = shelf.find(image);
    if (found == shelf.end())
        found = shelf.emplace(image, std::make_shared<Texture>(Assets::LoadImage(image), options)).first;
    return found->second;
}

std::shared_ptr<GpuMesh> SharedMesh(std::string_view name) {
    auto& shelf = Open().meshes;
    auto found = shelf.find(name);
    if (found == shelf.end())
        found = shelf.emplace(name, std::make_shared<GpuMesh>(Assets::LoadMesh(name))).first;
    return found->second;
}

std::shared_ptr<Material> SharedMaterial(std::string_view name) {
    Library& all = Open();
    if (!std::exchange(all.hasMaterials, true)) ReadMaterials(all.materials);
    auto found = all.materials.find(name);
    if (found == all.materials.end()) {
        LogError("No material is called ", name);
        auto plain = std::make_shared<Material>();
        plain->texture = SharedTexture({}); // the placeholder
        found = all.materials.emplace(name, std::move(plain)).first;
    }
    return found->second;
}

void ReleaseUnused() {
    if (!library) return;
    auto release = [](auto& shelf) {
        std::erase_if(shelf, [](auto& item) { return item.second.use_count() == 1; });
    };
    release(library->meshes);
    for (auto& textures : library->textures) release(textures);
}

}
