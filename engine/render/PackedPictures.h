// Pictures that were packed for the graphics card before, in the player's folder:
// "packed/sprites-ui@….blocks".
#pragma once
#include "engine/render/BlockImage.h"

#include <functional>

namespace engine::PackedPictures {

constexpr int kFewPixels = 256 * 128; // smaller pictures stay unpacked
std::optional<BlockFormat> Format();  // that this graphics card can draw; main thread
std::optional<BlockImage> Load(std::string_view image, BlockFormat format); // any thread
// Packs and keeps a picture some time later. `done` follows on the main thread, unless that was impossible.
void Pack(std::string image, BlockFormat format, std::function<void(BlockImage)> done);

}
