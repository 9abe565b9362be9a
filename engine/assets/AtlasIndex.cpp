#include "engine/assets/AtlasIndex.h"

#include "engine/base/Log.h"

#include <sstream>

namespace engine::Assets {

static bool Fits(const Rect& place, const Border& slice, Vec2 size) {
    const bool isInside = place.x >= 0 && place.y >= 0 && place.width > 0 && place.height > 0 &&
                          place.x + place.width <= size.x && place.y + place.height <= size.y;
    return isInside && std::min({slice.top, slice.right, slice.bottom, slice.left}) >= 0 &&
           slice.left + slice.right <= place.width && slice.top + slice.bottom <= place.height;
}

void ReadIndex(std::string_view text, const std::string& image, SpriteMap& sprites,
               const std::function<bool(const std::string& fault)>& report) {
    std::istringstream lines{std::string(text)};
    std::string line;
    Vec2 size;
    lines >> size.x >> size.y >> std::ws;
    for (int number = 2; std::getline(lines, line); number++) { // of the line
        std::istringstream fields(line);
        std::string name;
        Rect place;
        Border slice;
        fields >> name >> place.x >> place.y >> place.width >> place.height >> slice.top >> slice.right >>
            slice.bottom >> slice.left;
        if (!fields || !Fits(place, slice, size)) {
            const bool goesOn = report(Concat(number, ": not a sprite: ", line.substr(0, 100)));
            if (!goesOn) return;
            continue;
        }
        const Rect uv{place.x / size.x, place.y / size.y, place.width / size.x, place.height / size.y};
        const bool isNew = sprites.emplace(name, Sprite{image, uv, place.Size(), slice}).second;
        if (!isNew && !report(Concat(number, ": there is another ", name))) return;
    }
}

std::string FaultOfIndex(std::string_view text) {
    SpriteMap sprites;
    std::string first;
    ReadIndex(text, "", sprites, [&first](const std::string& fault) {
        first = fault;
        return false;
    });
    return sprites.empty() && first.empty() ? "no sprites" : first;
}

}
