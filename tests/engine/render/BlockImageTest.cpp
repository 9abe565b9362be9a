#include "engine/render/BlockImage.h"
#include "engine/render/Batch.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Texture.h"
#include "engine/render/Window.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// A soft gradient, and a sharp edge across it: what interface art is made of.
ImageData Art(int width, int height, bool isClear) {
    ImageData image{width, height, {}};
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const int alpha = isClear ? 255 * y / height : 255;
            const int colors[] = {x < y ? 255 * x / width : 250, 120, x < y ? 40 : 255 * y / height};
            for (int color : colors) image.pixels.push_back(std::uint8_t(color * alpha / 255));
            image.pixels.push_back(std::uint8_t(alpha));
        }
    return image;
}

ImageData Draw(Texture& texture, int width, int height) {
    RenderTarget target(width, height);
    target.Clear({0, 0, 0, 0});
    Batch batch;
    batch.SetSpace({{2 / float(width), 0, 0, 0, 0, -2 / float(height), 0, 0, 0, 0, 1, 0, -1, 1, 0, 1}});
    batch.Quad(&texture, {0, 0, float(width), float(height)}, {0, 0, 1, 1}, {});
    batch.Draw(target);
    return target.Read();
}

}

TEST(BlockImage, IsDrawnLikeThePictureThatItWasMadeOf) {
    const std::tuple<int, int, bool, BlockFormat> cases[] = {{128, 96, false, BlockFormat::Bptc},
                                                             {120, 72, true, BlockFormat::Bptc},
                                                             {128, 96, false, BlockFormat::Astc},
                                                             {120, 72, true, BlockFormat::Astc}};
    for (auto [width, height, isClear, format] : cases) {
        std::string problem;
        auto window = Window::Open({.hidden = true, .embedded = format == BlockFormat::Astc}, problem);
        ASSERT_TRUE(window) << problem;
        const ImageData art = Art(width, height, isClear);
        Texture plain(art, {.mipmaps = true}), packed(ImageData{1, 1, {0, 0, 0, 0}}, {.mipmaps = true});
        packed.SetImage(DecodeBlocks(EncodeBlocks(PackBlocks(art, format))).value());
        for (int part : {1, 2}) { // and from far
            const ImageData wanted = Draw(plain, width / part, height / part),
                            drawn = Draw(packed, width / part, height / part);
            double error = 0;
            for (std::size_t i = 0; i < wanted.pixels.size(); i++)
                error += std::pow(double(wanted.pixels[i]) - drawn.pixels[i], 2);
            EXPECT_LT(std::sqrt(error / double(wanted.pixels.size())), format == BlockFormat::Astc ? 5 : 2.5)
                << width << ' ' << isClear << ' ' << part;
        }
    }
}

TEST(BlockImage, RefusesDamagedFiles) {
    const std::string file = EncodeBlocks(PackBlocks(Art(8, 8, false), BlockFormat::Bptc));
    EXPECT_TRUE(DecodeBlocks(file));
    for (const std::string& damaged :
         {std::string(), file.substr(0, 11), file.substr(0, file.size() - 1), file + "x",
          "blk0" + file.substr(4), file.substr(0, 4) + std::string(8, '\xff')})
        EXPECT_FALSE(DecodeBlocks(damaged));
}
