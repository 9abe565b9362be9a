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

// ---- pictures

ImageData MakeImage(std::string_view name) {
    if (name != "dot" && name != "streak") return Assets::LoadImage(name);
    constexpr int kSize = 64;
    ImageData image{kSize, kSize, {}};
    for (int i = 0; i < kSize * kSize; i++) {
        const auto fromMiddle = [](int pixel) { return (float(pixel) + 0.5f) / kSize * 2 - 1; };
        const Vec2 place{name == "dot" ? fromMiddle(i % kSize) : 0, fromMiddle(i / kSize)};
        const float rest = std::max(1 - place.Length(), 0.f);
        image.pixels.insert(image.pixels.end(), 4, std::uint8_t(rest * rest * (3 - 2 * rest) * 255));
    }
    return image;
}

// One that is read on any thread, and then given to its texture on the main thread: as it was packed before,
// or else plainly, and packed for the next time.
struct Picture {
    std::string name;
    std::optional<BlockFormat> packing; // in which it may be packed
    ImageData pixels = {};
    std::optional<BlockImage> blocks = {}; // if it was packed before, in place of the pixels

    void Read() {
        RunGuarded("picture", [this] {
            if (packing) blocks = PackedPictures::Load(name, *packing);
            if (!blocks) pixels = MakeImage(name);
        });
    }

    void GiveTo(const std::shared_ptr<Texture>& texture) {
        if (blocks) return texture->SetImage(std::move(*blocks));
        if (pixels.IsEmpty()) return; // reading has failed
        texture->SetImage(std::move(pixels));
        const bool isSmall = texture->Width() * texture->Height() < PackedPictures::kFewPixels;
        if (!packing || isSmall) return;
        PackedPictures::Pack(name, *packing, [wanted = std::weak_ptr(texture)](BlockImage image) {
            if (const auto texture = wanted.lock()) texture->SetImage(std::move(image));
        });
    }
};

struct ComingPicture {
    std::weak_ptr<Texture> wanted; // by those who still show it
    std::future<Picture> picture;
    bool isSurface; // of a mesh, not of the canvas
};

// ---- all that is shared

struct Library {
    Shelf<Texture> textures[4]; // by repeat and mipmaps; all are smooth
    Shelf<GpuMesh> meshes;
    Shelf<Material> materials;
    bool hasReadMaterials = false;
    bool loadsInBackground = false;
    std::optional<BlockFormat> packing;         // set with that, if the graphics card can draw packed ones
    std::vector<std::shared_ptr<Texture>> kept; // for as long as there are graphics
    std::deque<ComingPicture> coming;           // in the order in which they are read
    // A frame later, when the scene's objects are gone.
    Connection unloaded = Scene::Unloaded().Add([](Scene&) { MainThread::Post(ReleaseUnused); });

    Shelf<Texture>& TexturesWith(Texture::Options options) {
        if (!options.smooth) throw Fault("shared textures are smooth");
        return textures[(options.repeat ? 1 : 0) + (options.mipmaps ? 2 : 0)];
    }
};

std::unique_ptr<Library> library; // as long as there are graphics

Library& OpenLibrary() {
    if (!library) {
        library = std::make_unique<Library>();
        gl::AtContextEnd([] { library.reset(); });
    }
    return *library;
}

// ---- pictures in the background

void ShowThoseThatCame() {
    using namespace std::chrono_literals;
    if (!library) return;
    auto& coming = library->coming;
    while (!coming.empty() && coming.front().picture.wait_for(0s) == std::future_status::ready) {
        ComingPicture next = std::move(coming.front());
        coming.pop_front();
        // The worker keeps its promises until the program ends.
        if (const auto texture = next.wanted.lock()) next.picture.get().GiveTo(texture);
    }
}

void ReadInBackground(Picture picture, const std::shared_ptr<Texture>& texture, bool isSurface) {
    std::promise<Picture> reading;
    library->coming.push_back({texture, reading.get_future(), isSurface});
    const auto read = [](std::promise<Picture> reading, Picture picture) {
        picture.Read();
        reading.set_value(std::move(picture));
    };
    Worker::Run(read, ShowThoseThatCame, std::move(reading), std::move(picture));
}

std::shared_ptr<Texture> FindOrLoad(std::string_view image, Texture::Options options, bool mayComeLater) {
    Library& all = OpenLibrary();
    auto& shelf = all.TexturesWith(options);
    if (const auto found = shelf.find(image); found != shelf.end()) return found->second;
    const auto texture = std::make_shared<Texture>(ImageData{1, 1, {0, 0, 0, 0}}, options);
    shelf.emplace(image, texture);
    Picture picture{std::string(image), options.mipmaps ? all.packing : std::nullopt};
    if (mayComeLater && all.loadsInBackground) {
        ReadInBackground(std::move(picture), texture, options.repeat);
    } else {
        picture.Read();
        picture.GiveTo(texture);
    }
    return texture;
}

int readers = 0; // how many ReadAhead there are

}

std::shared_ptr<Texture> SharedTexture(std::string_view image, Texture::Options options) {
    return FindOrLoad(image, options, readers > 0);
}
std::shared_ptr<Texture> SharedTextureSoon(std::string_view image, Texture::Options options) {
    return FindOrLoad(image, options, true);
}
std::shared_ptr<Texture> SharedPicture(std::string_view image) {
    return SharedTextureSoon(image, {.mipmaps = true});
}

ReadAhead::ReadAhead() { readers++; }
ReadAhead::~ReadAhead() { readers--; }
bool ArePicturesHere() { return !library || library->coming.empty(); }

void AwaitPictures(double seconds) {
    if (!library) return;
    const auto& coming = library->coming;
    const auto until = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    const auto isOneOfCanvas = [&] { return !std::ranges::all_of(coming, &ComingPicture::isSurface); };
    // They come in their order, so the first one is awaited, whatever it is for.
    while (isOneOfCanvas() && coming.front().picture.wait_until(until) == std::future_status::ready)
        ShowThoseThatCame();
}

void LoadInBackground(std::initializer_list<std::string_view> first) {
    Library& all = OpenLibrary();
    all.loadsInBackground = true;
    all.packing = PackedPictures::Format();
    for (std::string_view image : first) all.kept.push_back(SharedPicture(image));
}

// ---- meshes

static MeshData MakeMesh(std::string_view name) {
    if (name == "box") return Box({-0.5f, -0.5f, -0.5f}, {0.5f, 0.5f, 0.5f});
    if (name == "sphere") return Sphere(0.5f);
    if (name == "floor") return FloorQuad();
    if (name == "wall") return WallQuad();
    return Assets::LoadMesh(name);
}

std::shared_ptr<GpuMesh> SharedMesh(std::string_view name) {
    auto& shelf = OpenLibrary().meshes;
    if (const auto found = shelf.find(name); found != shelf.end()) return found->second;
    const auto mesh = std::make_shared<GpuMesh>(MakeMesh(name));
    shelf.emplace(name, mesh);
    return mesh;
}

// ---- materials

// Each file has several, by names that no other has.
static void ReadMaterials(Shelf<Material>& materials) {
    std::error_code none; // without the folder there are none
    for (const auto& file :
         std::filesystem::directory_iterator(Assets::PackageFolder() / "materials", none)) {
        std::map<std::string, Material> rows;
        const JsonResult result = ReadJson(ReadFile(file.path()).value_or(""), rows);
        if (!result) LogError(file.path().string(), ": ", result.error);
        for (const auto& [name, row] : rows) materials[name] = std::make_shared<Material>(row);
    }
}

std::shared_ptr<Material> SharedMaterial(std::string_view name) {
    Library& all = OpenLibrary();
    if (!all.hasReadMaterials) {
        all.hasReadMaterials = true;
        ReadMaterials(all.materials);
    }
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

// ---- the end

void ReleaseUnused() {
    if (!library) return;
    // Materials first, since they hold textures.
    for (auto& [name, material] : library->materials)
        if (material.use_count() == 1 && !material->textureName.empty()) material->texture.reset();
    const auto release = [](auto& shelf) {
        std::erase_if(shelf, [](auto& item) { return item.second.use_count() == 1; });
    };
    release(library->meshes);
    for (auto& textures : library->textures) release(textures);
}

}
