#include "engine/render/Batch.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Texture.h"
#include "engine/render/Window.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// A canvas of 8 by 8 pixels, x right and y down.
const Matrix kPixels{{2 / 8.f, 0, 0, 0, 0, -2 / 8.f, 0, 0, 0, 0, 1, 0, -1, 1, 0, 1}};
constexpr Rect kAll{0, 0, 8, 8}, kWhole{0, 0, 1, 1};
constexpr Color kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1};

ImageData Dot(std::uint8_t r, std::uint8_t g, std::uint8_t b, std::uint8_t a) { return {1, 1, {r, g, b, a}}; }

class BatchOnScreen : public testing::TestWithParam<bool> {
protected:
    void SetUp() override {
        std::string error;
        window = Window::Open({.hidden = true, .embedded = GetParam()}, error);
        ASSERT_TRUE(window) << error;
        target.emplace(8, 8);
        target->Clear({0, 0, 0, 1});
        batch.emplace();
        batch->SetSpace(kPixels);
    }
    std::string Drawn() { // a letter for each pixel
        batch->Draw(*target);
        ImageData image = target->Read();
        std::string rows;
        for (int i = 0; i < 64; i++) {
            const std::uint8_t* p = &image.pixels[i * 4];
            rows += p[0] > 200 ? (p[1] > 200 ? 'W' : 'R') : p[1] > 200 ? 'G' : p[0] > 60 ? '+' : '.';
            if (i % 8 == 7) rows += '\n';
        }
        return rows;
    }
    std::unique_ptr<Window> window;
    std::optional<RenderTarget> target;
    std::optional<Batch> batch;
};

}

TEST(Batch, StartsACallOnlyWhenSomethingChanges) {
    Texture atlas(Dot(255, 255, 255, 255)), other(Dot(0, 0, 0, 255)), third(Dot(9, 9, 9, 255)),
        font(Texture::Format::Field, 1, 1, {});
    Batch batch;
    batch.SetSpace(kPixels);
    for (int i = 0; i < 3; i++) {
        batch.Quad(nullptr, kAll, kWhole, kRed);
        batch.Quad(&atlas, kAll, kWhole, kRed);
        batch.Quads(font, 2, BatchVertex::Glyph);
        batch.SetClip({});
    }
    EXPECT_EQ(batch.CallCount(), 1u);
    batch.Quad(&other, kAll, kWhole, kRed);
    batch.Quad(&atlas, kAll, kWhole, kRed);
    EXPECT_EQ(batch.CallCount(), 1u);
    batch.Quad(&third, kAll, kWhole, kRed);
    EXPECT_EQ(batch.CallCount(), 2u);
    batch.SetClip(Rect{0, 0, 4, 4});
    batch.Quad(&other, kAll, kWhole, kRed);
    EXPECT_EQ(batch.CallCount(), 3u);
}

TEST_P(BatchOnScreen, KeepsTheOrderOfPicturesThatAlternate) {
    Texture red(Dot(255, 0, 0, 255)), green(Dot(0, 255, 0, 255)), white(Dot(255, 255, 255, 255));
    batch->Quad(&red, kAll, kWhole, {});
    batch->Quad(&green, {0, 1, 8, 7}, kWhole, {});
    batch->Quad(&red, {0, 2, 8, 6}, kWhole, {});
    batch->Quad(&white, {0, 3, 8, 5}, kWhole, {});
    batch->Quad(&green, {0, 4, 8, 4}, kWhole, {});
    EXPECT_EQ(Drawn(), "RRRRRRRR\nGGGGGGGG\nRRRRRRRR\nWWWWWWWW\nGGGGGGGG\nGGGGGGGG\nGGGGGGGG\nGGGGGGGG\n");
}

TEST_P(BatchOnScreen, ClipsInPixelsFromTheTopLeft) {
    batch->SetClip(Rect{1, 2, 3, 2});
    batch->Quad(nullptr, kAll, kWhole, kRed);
    EXPECT_EQ(Drawn(), "........\n........\n.RRR....\n.RRR....\n........\n........\n........\n........\n");
}

TEST_P(BatchOnScreen, MasksNestAndEnd) {
    ImageData halves{2, 1, {255, 255, 255, 255, 0, 0, 0, 0}};
    Texture shape(halves, {.smooth = false});
    batch->BeginMask();
    batch->Quad(&shape, kAll, kWhole, {}); // the left half
    batch->UseMask();
    batch->BeginMask();
    batch->Quad(nullptr, {0, 2, 8, 3}, kWhole, {});
    batch->UseMask();
    batch->Quad(nullptr, kAll, kWhole, kRed);
    batch->EndMask();
    batch->Quad(nullptr, {0, 6, 8, 1}, kWhole, kGreen);
    batch->EndMask();
    batch->Quad(nullptr, {0, 7, 8, 1}, kWhole, kGreen);
    EXPECT_EQ(Drawn(), "........\n........\nRRRR....\nRRRR....\nRRRR....\n........\nGGGG....\nGGGGGGGG\n");
}

TEST_P(BatchOnScreen, BlendsPremultipliedPicturesGlyphsAndGlow) {
    Texture half(Dot(128, 0, 0, 128)), font(Texture::Format::Field, 1, 1, {});
    const std::uint8_t outside = 90;
    font.Update(0, 0, 1, 1, &outside);
    batch->Quad(&half, {0, 0, 8, 1}, kWhole, {});
    auto glyph = [&](float y, int edge) {
        batch->Quad(nullptr, {0, y, 8, 1}, kWhole, kGreen);
        BatchVertex* corners = batch->Quads(font, 1, BatchVertex::Glyph);
        for (int i = 0; i < 4; i++) {
            corners[i] = corners[i - 4]; // the quad before, which the batch keeps in the same buffer
            corners[i].kind = BatchVertex::Glyph;
            corners[i].color = PackColor(kRed);
            corners[i].edge = std::int8_t(edge);
        }
    };
    glyph(1, 0);
    glyph(2, 60);
    batch->Quad(nullptr, {0, 3, 8, 1}, kWhole, kGreen);
    batch->Quad(nullptr, {0, 3, 8, 1}, kWhole, kRed);
    batch->Quad(nullptr, {0, 4, 8, 1}, kWhole, kGreen);
    BatchVertex* light = batch->Quads(1);
    for (int i = 0; i < 4; i++) {
        light[i] = light[i - 4];
        light[i].color = PackColor(kRed);
        light[i].glow = 255;
    }
    EXPECT_EQ(Drawn(), "++++++++\nGGGGGGGG\nRRRRRRRR\nRRRRRRRR\nWWWWWWWW\n........\n........\n........\n");
}

// As small Chinese letters have them: a stroke and a gap in each pixel.
TEST_P(BatchOnScreen, ShowsStrokesAndGapsFinerThanAPixelAsGrey) {
    Texture font(Texture::Format::Field, 36, 1, {});
    std::vector<std::uint8_t> stripes;
    for (int x = 0; x < 36; x++) stripes.push_back(x % 4 < 2 ? 133 : 122);
    font.Update(0, 0, 36, 1, stripes.data());
    BatchVertex* corner = batch->Quads(font, 4, BatchVertex::Glyph);
    for (int row = 0; row < 4; row++) { // the pixels' middles lie on edges, then on gaps, edges, strokes
        for (Vec2 t : {Vec2{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
            corner->position = {8 * t.x, float(row) + t.y, 0};
            corner->uv = {(float(row) + 32 * t.x) / 36, t.y};
            corner++;
        }
    }
    EXPECT_EQ(Drawn(), "++++++++\n++++++++\n++++++++\n++++++++\n........\n........\n........\n........\n");
}

TEST_P(BatchOnScreen, KeepsTheLinesOfPicturesThatAreShownSmaller) {
    ImageData stripes{32, 32, {}};
    for (int i = 0; i < 32 * 32; i++) stripes.pixels.insert(stripes.pixels.end(), 4, i % 8 < 4 ? 255 : 0);
    Texture picture(stripes, {.mipmaps = true});
    batch->SetSpace({{2 / 32.f, 0, 0, 0, 0, -2 / 32.f, 0, 0, 0, 0, 1, 0, -1, 1, 0, 1}}); // four units a pixel
    batch->Quad(&picture, {0, 0, 32, 4}, {1 / 32.f, 0, 1, 1 / 8.f}, {});
    EXPECT_EQ(Drawn().substr(0, 9), "W.W.W.W.\n");
}

INSTANTIATE_TEST_SUITE_P(Gl, BatchOnScreen, testing::Values(false, true),
                         [](auto& info) { return info.param ? "Embedded" : "Desktop"; });
