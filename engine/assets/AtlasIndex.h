// The sprites of an atlas, as its index lists them. First line: size of the image. Then "name x y width
// height" and the four edges of its nine-slice.
#pragma once
#include "engine/assets/Assets.h"

#include <functional>
#include <map>

namespace engine::Assets {

using SpriteMap = std::map<std::string, Sprite, std::less<>>;

// Each fault goes to `report`, which says whether to go on.
void ReadIndex(std::string_view text, const std::string& image, SpriteMap& sprites,
               const std::function<bool(const std::string& fault)>& report);
// The first fault, if there is any.
std::string FaultOfIndex(std::string_view text);

}
