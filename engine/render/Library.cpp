#include "engine/render/Library.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/base/Worker.h"
#include "engine/render/Gl.h"
#include "engine/render/GpuMesh.h"
#include "engine/render/Material.h"
#include "engine/render/PackedPictures.h"
#include "engine/render/Shapes.h"
#include "engine/render/Window.h"
#include "engine/scene/Scene.h"

#include <deque>
#include <future>

namespace engine {

namespace {

template <class T> using Shelf = std::map<std::string, std::shared_ptr<T>, std::less<>>;

struct Library {
    Shelf<Texture> textures[4]; // by repeat and mipmaps
    Shelf<Texture>& TexturesWith(Texture::Options options) {
        return textures[options.repeat + 2 * options.mipmaps];
    }
    Shelf<GpuMesh> meshes;
    Shelf<Material> materials;
    bool hasMaterials = false, inBackground = false;
    std::optional<BlockFormat> packed; // pictures may be
    std::vector<std::shared_ptr<Texture>> kept;
    // A frame later, when the scene's objects are gone.
    Connection unloaded = Scene::Unloaded().Add([](Scene&) { MainThread::Post(ReleaseUnused); });
};

std::unique_ptr<Library> library;
int readers = 0;

Library& Open() {
    if (!library) {
        library = std::make_unique<Library>();
        gl::AtContextEnd([] { library.reset(); });
    }
    return *library;
}

void ReadMaterials(Shelf<Material>& materials) {
    std::error_code none;
    for (const auto& file :
         std::filesystem::directory_iterator(Assets::PackageFolder() / "materials", none)) {
        std::map<std::string, Material> rows;
        JsonResult result = ReadJson(ReadFile(file.path()).value_or(""), rows);
        if (!result) LogError(file.path().string(), ": ", result.error);
        for (auto& [name, row] : rows) materials[name] = std::make_shared<Material>(row);
    }
}

}

static ImageData MakeImage(std::string_view name) {
    if (name != "dot" && name != "streak") return Assets::LoadImage(name);
    constexpr int kSize = 64;
    ImageData image{kSize, kSize, {}};
    for (int i = 0; i < kSize * kSize; i++) {
        auto way = [](int pixel) { return (float(pixel) + 0.5f) / kSize * 2 - 1; };
        Vec2 p{name == "dot" ? way(i % kSize) : 0, way(i / kSize)};
        float rest = std::max(1 - p.Length(), 0.f);
        image.pixels.insert(image.pixels.end(), 4, std::uint8_t(rest * rest * (3 - 2 * rest) * 255));
    }
    return image;
}

namespace {

struct Picture {
    std::string name;
    std::optional<BlockFormat> packed; // may be
    ImageData pixels = {};
    std::optional<BlockImage> blocks = {};

    void Read() { // on any thread
        if (packed) blocks = PackedPictures::Load(name, *packed);
        if (!blocks) pixels = MakeImage(name);
    }
    void GiveTo(const std::shared_ptr<Texture>& texture) {
        if (blocks) return texture->SetImage(std::move(*blocks));
        if (pixels.IsEmpty()) return;
        texture->SetImage(std::move(pixels));
        if (!packed || texture->Width() * texture->Height() < PackedPictures::kFewPixels) return;
        PackedPictures::Pack(name, *packed, [wanted = std::weak_ptr(texture)](BlockImage image) {
            if (const auto texture = wanted.lock()) texture->SetImage(std::move(image));
        });
    }
};

struct OnItsWay {
    std::weak_ptr<Texture> wanted;
    std::future<Picture> picture;
    bool isSurface; // of something in 3D
};
std::deque<OnItsWay> awaited; // in the order in which they are read

void TakeIn() {
    using namespace std::chrono_literals;
    while (!awaited.empty() && awaited.front().picture.wait_for(0s) == std::future_status::ready) {
        OnItsWay here = std::move(awaited.front());
        awaited.pop_front();
        if (const auto texture = here.wanted.lock()) here.picture.get().GiveTo(texture);
    }
}

void ReadSoon(Picture picture, const std::shared_ptr<Texture>& texture, bool isSurface) {
    std::promise<Picture> reading;
    awaited.push_back({texture, reading.get_future(), isSurface});
    const auto read = [](std::promise<Picture> reading, Picture picture) {
        RunGuarded("picture", [&] { picture.Read(); });
        reading.set_value(std::move(picture));
    };
    Worker::Run(read, TakeIn, std::move(reading), std::move(picture));
}

std::shared_ptr<Texture> Find(std::string_view image, Texture::Options options, bool mayWait) {
    auto& shelf = Open().TexturesWith(options);
    if (const auto found = shelf.find(image); found != shelf.end()) return found->second;
    const auto texture = std::make_shared<Texture>(ImageData{1, 1, {0, 0, 0, 0}}, options);
    shelf.emplace(image, texture);
    Picture picture{std::string(image), options.mipmaps ? Open().packed : std::nullopt};
    if (mayWait && Open().inBackground) {
        ReadSoon(std::move(picture), texture, options.repeat);
    } else {
        picture.Read();
        picture.GiveTo(texture);
    }
    return texture;
}

}

std::shared_ptr<Texture> SharedTexture(std::string_view image, Texture::Options options) {
    return Find(image, options, readers > 0);
}
std::shared_ptr<Texture> SharedTextureSoon(std::string_view image, Texture::Options options) {
    return Find(image, options, true);
}
std::shared_ptr<Texture> SharedPicture(std::string_view image) {
    return SharedTextureSoon(image, {.mipmaps = true});
}

ReadAhead::ReadAhead() { readers++; }
ReadAhead::~ReadAhead() { readers--; }
bool ArePicturesHere() { return awaited.empty(); }

void AwaitPictures(double most) {
    const auto until = std::chrono::steady_clock::now() + std::chrono::duration<double>(most);
    while (!std::ranges::all_of(awaited, &OnItsWay::isSurface) &&
           awaited.front().picture.wait_until(until) == std::future_status::ready)
        TakeIn();
}

void LoadInBackground(std::initializer_list<std::string_view> first) {
    Open().inBackground = true;
    Open().packed = PackedPictures::Format();
    for (std::string_view image : first) Open().kept.push_back(SharedPicture(image));
}

static MeshData MakeMesh(std::string_view name) {
    if (name == "box") return Box({-0.5f, -0.5f, -0.5f}, {0.5f, 0.5f, 0.5f});
    if (name == "sphere") return Sphere(0.5f);
    if (name == "floor") return FloorQuad();
    if (name == "wall") return WallQuad();
    return Assets::LoadMesh(name);
}

std::shared_ptr<GpuMesh> SharedMesh(std::string_view name) {
    auto& shelf = Open().meshes;
    auto found = shelf.find(name);
    if (found == shelf.end()) found = shelf.emplace(name, std::make_shared<GpuMesh>(MakeMesh(name))).first;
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
    Material& material = *found->second;
    if (!material.texture && !material.textureName.empty())
        material.texture = SharedTexture(material.textureName, kSurfaceTexture);
    return found->second;
}

void ReleaseUnused() {
    if (!library) return;
    auto release = [](auto& shelf) {
        std::erase_if(shelf, [](auto& item) { return item.second.use_count() == 1; });
    };
    for (auto& [name, material] : library->materials)
        if (material.use_count() == 1 && !material->textureName.empty()) material->texture.reset();
    release(library->meshes);
    for (auto& textures : library->textures) release(textures);
}

}
