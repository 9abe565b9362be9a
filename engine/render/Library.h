// Textures, meshes and materials by their names, shared by all who use them. Each is loaded on its first use,
// and kept until ReleaseUnused. What is missing is logged, and shown as a placeholder. For the main thread.
#pragma once
#include "engine/render/Texture.h"

#include <initializer_list>
#include <memory>
#include <string_view>

namespace engine {

class GpuMesh;
class Material;

// An asset ("textures/ball_11"), "dot" or "streak": soft and white, the second along u. Empty: a placeholder.
std::shared_ptr<Texture> SharedTexture(std::string_view image, Texture::Options options = {.mipmaps = true});
inline constexpr Texture::Options kSurfaceTexture{.repeat = true, .mipmaps = true}; // for meshes
// An asset ("models/BowlingPin"), or one of "box", "sphere", "floor" and "wall", one metre wide.
std::shared_ptr<GpuMesh> SharedMesh(std::string_view name);
// A row of any file in materials/.
std::shared_ptr<Material> SharedMaterial(std::string_view name);

// ---- pictures that another thread reads, so that no frame waits: each is one clear pixel until it has come

// From now on. `first`: pictures that are always kept.
void LoadInBackground(std::initializer_list<std::string_view> first);
// Like SharedTexture, but read in the background if the program does so.
std::shared_ptr<Texture> SharedTextureSoon(std::string_view image, Texture::Options options);
std::shared_ptr<Texture> SharedPicture(std::string_view image); // the same, for the canvas
// While one of these exists, SharedTexture reads in the background, too, also for materials. Its owner shows
// none of them until ArePicturesHere.
class ReadAhead {
public:
    ReadAhead();
    ~ReadAhead();
    ReadAhead(const ReadAhead&) = delete;
};
bool ArePicturesHere();             // all that are read in the background
void AwaitPictures(double seconds); // waits for those of the canvas, but no longer than that

void ReleaseUnused(); // runs by itself after each scene that goes

}
