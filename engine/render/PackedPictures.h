// Keeps pictures in the player's folder as they were packed for the graphics card (see BlockImage), since
// packing takes long: "packed/sprites-ui@….blocks", with the version of the picture behind the "@".
#pragma once
#include "engine/render/BlockImage.h"

#include <functional>

namespace engine::PackedPictures {

constexpr int kFewPixels = 256 * 128; // smaller pictures aren't worth it
// The format that this graphics card can draw, if there is one. For the main thread.
std::optional<BlockFormat> Format();
// Nothing when the picture wasn't packed yet. For any thread.
std::optional<BlockImage> Load(std::string_view image, BlockFormat format);
// Packs and keeps a picture in the background. `done` follows on the main thread, if that was possible.
void Pack(std::string image, BlockFormat format, std::function<void(BlockImage)> done);

}
