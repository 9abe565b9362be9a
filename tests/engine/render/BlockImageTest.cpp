/*
 * Packs a made-up picture into blocks, takes it through the file format and back, and checks that
 * it is drawn nearly like the unpacked original. Both are drawn with the same Batch code on
 * targets of their own, so that the difference comes from the packing. A second test damages a
 * valid file in several ways and expects each to be refused.
 */
#include "engine/render/BlockImage.h"

#include "engine/render/RenderTarget.h"
#include "engine/render/Texture.h"
#include "tests/engine/render/AddQuad.h"
#include "tests/engine/render/HiddenWindow.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// A soft gradient, and a sharp edge across it: what interface art is made of.
ImageData MakeArt(int width, int height, bool fadesOut) {
    ImageData image{width, height, {}};
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const bool isBelowEdge = x < y;
            // The edge runs along the diagonal x = y, so it cuts through blocks instead of
            // following their borders, which is harder to pack than a straight line.
            const int red = isBelowEdge ? 255 * x / width : 250, blue = isBelowEdge ? 40 : 255 * y / height;
            const int alpha = fadesOut ? 255 * y / height : 255;
            // Colors are stored already multiplied by alpha: with alpha 127, a green of 120
            // becomes 120 * 127 / 255 = 59.
            for (const int color : {red, 120, blue})
                image.pixels.push_back(std::uint8_t(color * alpha / 255));
            image.pixels.push_back(std::uint8_t(alpha));
        }
    return image;
}

// Needs an open window. The target starts fully clear, so the alpha of the texture is compared as
// well as its colors.
ImageData DrawOn(Texture& texture, int width, int height) {
    RenderTarget target(width, height);
    target.Clear({0, 0, 0, 0});
    Batch batch;
    batch.SetSpace(PixelsOf(width, height));
    AddQuad(batch, &texture, {0, 0, float(width), float(height)});
    batch.Draw(target);
    return target.Read();
}

// The root of the mean square, for all values of all pixels.
double DifferenceOf(const ImageData& one, const ImageData& other) {
    // Both images must be of the same size. A smaller `other` makes `at` throw.
    double squares = 0;
    for (std::size_t i = 0; i < one.pixels.size(); i++)
        squares += std::pow(double(one.pixels[i]) - other.pixels.at(i), 2);
    return std::sqrt(squares / double(one.pixels.size()));
}

TEST(BlockImage, IsDrawnLikeThePictureThatItWasMadeOf) {
    const struct {
        BlockFormat format;
        int width, height;
        bool fadesOut;
        double most; // by which they may differ, of 255
    } cases[] = {{BlockFormat::Bptc, 128, 96, false, 2.5},
                 {BlockFormat::Bptc, 120, 72, true, 2.5},
                 {BlockFormat::Astc, 128, 96, false, 5},
                 {BlockFormat::Astc, 120, 72, true, 5}};
    for (const auto& [format, width, height, fadesOut, most] : cases) {
        // Astc is tried on the embedded kind of OpenGL and Bptc on that of desktops. The window is
        // made first in each round, so it outlives the textures and targets of that round.
        const auto window = OpenHiddenWindow(format == BlockFormat::Astc);
        const ImageData art = MakeArt(width, height, fadesOut);
        // `packed` starts as a single clear pixel, so SetImage also has to replace a picture of
        // another size. The call of `value` throws if DecodeBlocks refuses what EncodeBlocks
        // wrote.
        Texture plain(art, {.mipmaps = true}), packed(ImageData{1, 1, {0, 0, 0, 0}}, {.mipmaps = true});
        packed.SetImage(DecodeBlocks(EncodeBlocks(PackBlocks(art, format))).value());
        // At half size the smaller mipmaps are drawn, so those of the packed image are compared
        // too. 120 by 72 becomes 60 by 36.
        for (const int part : {1, 2}) { // in full size, and from far
            const ImageData wanted = DrawOn(plain, width / part, height / part);
            const ImageData drawn = DrawOn(packed, width / part, height / part);
            EXPECT_LT(DifferenceOf(wanted, drawn), most) << width << ' ' << fadesOut << ' ' << part;
        }
    }
}

TEST(BlockImage, RefusesDamagedFiles) {
    const std::string file = EncodeBlocks(PackBlocks(MakeArt(8, 8, false), BlockFormat::Bptc));
    // The whole file must be accepted first, or the refusals below would prove nothing.
    EXPECT_TRUE(DecodeBlocks(file));
    const std::string mark = file.substr(0, 4), rest = file.substr(4);
    // The length has to fit exactly: one byte less and one byte more are both refused.
    const std::pair<const char*, std::string> cases[] = {
        {"empty", ""},
        {"only its head", file.substr(0, 11)},
        {"a byte is missing", file.substr(0, file.size() - 1)},
        {"a byte too many", file + "x"},
        {"another mark", "blk0" + rest},
        {"of a senseless size", mark + std::string(8, '\xff')},
    };
    for (const auto& [what, damaged] : cases) EXPECT_FALSE(DecodeBlocks(damaged)) << what;
}

}
