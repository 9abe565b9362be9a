// Reads the index of an atlas, which lists its sprites. The first line is the image's size, each other one a
// sprite: "name x y width height", then the edges that keep their size when it stretches, as in Border.
#pragma once
#include "engine/assets/Assets.h"

#include <functional>
#include <map>

namespace engine::Assets {

using SpriteMap = std::map<std::string, Sprite, std::less<>>;

// Adds them to `sprites`. Each fault goes to `report`, which says whether to go on.
void ReadIndex(std::string_view text, const std::string& image, SpriteMap& sprites,
               const std::function<bool(const std::string& fault)>& report);
// The first fault in an index; empty when there is none.
std::string FaultOfIndex(std::string_view text);

}
