// Textures, meshes and materials by asset name, shared by all who use them. Main thread.
#pragma once
#include "engine/render/Texture.h"

#include <initializer_list>
#include <memory>
#include <string_view>

namespace engine {

class GpuMesh;
class Material;

// Loaded on the first use and kept until ReleaseUnused. A missing one shows the placeholder and is logged.
// An asset ("textures/ball_11"), or one of "dot" and "streak": soft and white, the second along u.
std::shared_ptr<Texture> SharedTexture(std::string_view image, Texture::Options options = {.mipmaps = true});
// For what is put on a mesh.
inline constexpr Texture::Options kSurfaceTexture{.repeat = true, .mipmaps = true};
// An asset ("models/BowlingPin"), or one of "box", "sphere", "floor" and "wall", one metre wide.
std::shared_ptr<GpuMesh> SharedMesh(std::string_view name);
// A row of any file in materials/.
std::shared_ptr<Material> SharedMaterial(std::string_view name);

// The same, but once loading is in the background, one clear pixel until it has arrived. Nothing is read
// twice.
std::shared_ptr<Texture> SharedTextureSoon(std::string_view image, Texture::Options options);
std::shared_ptr<Texture> SharedPicture(std::string_view image); // for the canvas
// While one exists, pictures are loaded in the background, also those of materials. Its owner shows none of
// them until ArePicturesHere.
class ReadAhead {
public:
    ReadAhead();
    ~ReadAhead();
    ReadAhead(const ReadAhead&) = delete;
};
bool ArePicturesHere();          // all that are read in the background
void AwaitPictures(double most); // waits for those of the canvas, so many seconds at most
// For a program whose frames must not wait. Begins with these pictures, which then stay.
void LoadInBackground(std::initializer_list<std::string_view> first);
void ReleaseUnused(); // runs by itself after each scene that goes

}
