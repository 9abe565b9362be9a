// Assets by name, which is the path below the package folder without the ending ("pictures/arena",
// "textures/ball/comet", "models/pin"). Nothing here fails: what is missing or damaged is logged, and a
// placeholder stands in for it.
#pragma once
#include "engine/assets/Folders.h"
#include "engine/math/Vectors.h"
#include "engine/render/ImageData.h"
#include "engine/render/MeshData.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine::Assets {

// For tests and tools, before anything is loaded. An empty path keeps the folder as it is.
void SetFolders(const std::filesystem::path& package, const std::filesystem::path& writable);

// Files from a server can take the place of the package's. They lie in this folder, each at the path that the
// other has in the package. It is below the writable folder, and doesn't change while it is used.
void SetDownloads(const std::filesystem::path& folder);
// Whether they do, from this call on, and FindThing finds the pictures among them. Sprites that are shown
// already keep their picture.
void UseDownloads(bool wanted);
// The path of a file such as "fonts/Lato-Bold.font": the downloaded one, or else the package's.
std::filesystem::path FileInUse(const std::string& name);

struct Border {
    float top = 0, right = 0, bottom = 0, left = 0;
};

// A part of an image.
struct Sprite {
    std::string image = {}; // for LoadImage
    Rect uv = {};           // 0..1, from the image's top left corner
    Vec2 size = {};         // in canvas units
    Border slice = {};      // the edges that keep their size when it stretches
    bool missing = false;   // it is the placeholder
};

// A sprite of an atlas ("btn-primary", "glyph-gear", "flag_fi") or a whole picture (the name of its file
// alone). The same object each time; a grey checker when there is none, which is logged once. Main thread.
const Sprite& FindSprite(std::string_view name);
std::vector<std::string> Atlases(); // their images, for LoadImage
// The same, but a picture that was downloaded comes first. It could show anything, even words: only for
// things on cards, and never for what speaks for the game, such as its frames, signs and money.
const Sprite& FindThing(std::string_view name);
// Whether it is the seal that only letters of the game's makers bear. Nobody else's texts may show it.
bool IsSeal(std::string_view sprite);

// The file of an image, below the package folder.
std::string ImagePath(std::string_view name);
// From any thread. The grey checker when it can't be read.
ImageData LoadImage(std::string_view name);
// From any thread. An empty mesh when it can't be read.
MeshData LoadMesh(std::string_view name);

}
