#include "tools/assetbuild/Atlas.h"

#include "tools/assetbuild/Drawing.h"
#include "tools/assetbuild/Program.h"

#include <algorithm>
#include <sstream>
#include <stdexcept>

#define STB_RECT_PACK_IMPLEMENTATION
#include <stb/stb_rect_pack.h>

namespace {

// A sprite's border pixels are repeated around it, so that filtering takes nothing from its neighbours,
// also in half and quarter size.
constexpr int kBorder = 4;
int WithBorder(int length) { return (length + 2 * kBorder + kBorder - 1) / kBorder * kBorder; }

struct PageSize {
    int width, height;
};
// The last is what every device can take.
constexpr PageSize kPageSizes[] = {{256, 256},   {512, 256},   {512, 512},  {1024, 512},
                                   {1024, 1024}, {2048, 1024}, {2048, 2048}};

struct PackedPage {
    engine::ImageData image;        // still empty
    std::vector<stbrp_rect> places; // of the sprites with their borders; `id` is the sprite's index
};

// Finds places on the smallest page that holds all sprites.
PackedPage Pack(const std::vector<Sprite>& sprites) {
    for (const auto [width, height] : kPageSizes) {
        std::vector<stbrp_rect> places;
        for (const Sprite& sprite : sprites)
            places.push_back(
                {int(places.size()), WithBorder(sprite.image.width), WithBorder(sprite.image.height)});
        std::vector<stbrp_node> nodes(width);
        stbrp_context context;
        stbrp_init_target(&context, width, height, nodes.data(), width);
        if (stbrp_pack_rects(&context, places.data(), int(places.size())))
            return {{width, height, std::vector<std::uint8_t>(std::size_t(width) * height * 4)}, places};
    }
    throw std::runtime_error("the atlas is full: move some of its drawings into a folder of their own");
}

void CopyWithBorder(engine::ImageData& page, const engine::ImageData& image, int left, int top) {
    for (int y = -kBorder; y < WithBorder(image.height) - kBorder; y++) {
        for (int x = -kBorder; x < WithBorder(image.width) - kBorder; x++) {
            const int fromX = std::clamp(x, 0, image.width - 1), fromY = std::clamp(y, 0, image.height - 1);
            std::copy_n(&image.pixels[(std::size_t(fromY) * image.width + fromX) * 4], 4,
                        &page.pixels[(std::size_t(top + y) * page.width + left + x) * 4]);
        }
    }
}

}

void WriteAtlas(const std::string& output, const std::vector<Sprite>& sprites) {
    auto [page, places] = Pack(sprites);
    std::ostringstream index;
    index << page.width << ' ' << page.height << '\n';
    for (const stbrp_rect& place : places) {
        const auto& [name, slice, image] = sprites[place.id];
        const int left = place.x + kBorder, top = place.y + kBorder;
        CopyWithBorder(page, image, left, top);
        index << name << ' ' << left << ' ' << top << ' ' << image.width << ' ' << image.height << ' '
              << slice.top << ' ' << slice.right << ' ' << slice.bottom << ' ' << slice.left << '\n';
    }
    WriteOutput(output + ".index", index.str());
    WriteImage(output + ".qoi", page);
}
