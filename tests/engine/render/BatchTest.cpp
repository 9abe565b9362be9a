/*
 * Records quads in a Batch, draws them on a small target and compares the result, pixel by pixel,
 * with rows of letters. The fixture opens a window, clears its target to opaque black and sets a
 * space of one unit per pixel, so places in the tests are pixels counted from the top left. Drawn
 * then draws what was recorded, reads the target back and turns it into text. The fixture's tests
 * run on both kinds of OpenGL, while the first test only counts calls and draws nothing.
 */
#include "engine/render/Batch.h"

#include "engine/render/RenderTarget.h"
#include "engine/render/Texture.h"
#include "tests/engine/render/AddQuad.h"
#include "tests/engine/render/HiddenWindow.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::StartsWith;

namespace {

constexpr int kBatchSide = 8; // pixels of what is drawn on

constexpr Rect kAll{0, 0, kBatchSide, kBatchSide};
constexpr Color kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1};

Rect Row(int y) { return {0, float(y), kBatchSide, 1}; }
ImageData Dot(std::uint8_t r, std::uint8_t g, std::uint8_t b, std::uint8_t a) { return {1, 1, {r, g, b, a}}; }

// White, yellow, red, green, "+" for half as light, or else "."
char LetterOf(const std::uint8_t* pixel) {
    // The limits leave room for rounding and blending. Full light is above 200, and a red of about
    // 128 falls between 60 and 200 and gives "+". Only red is looked at for "+", so a half light
    // green or blue counts as ".".
    const bool isRed = pixel[0] > 200, isGreen = pixel[1] > 200, isBlue = pixel[2] > 200;
    if (isRed && isGreen) return isBlue ? 'W' : 'Y';
    if (isRed) return 'R';
    if (isGreen) return 'G';
    return pixel[0] > 60 ? '+' : '.';
}

// On OpenGL as desktops have it, and as phones do.
class BatchOnScreen : public testing::TestWithParam<bool> {
protected:
    BatchOnScreen() {
        // Opaque black makes pixels that nothing covers come out as ".".
        target.Clear({0, 0, 0, 1});
        batch.SetSpace(PixelsOf(kBatchSide, kBatchSide));
    }
    // The rows of the picture from above, with a letter for each pixel. Black ones at its end are left out.
    std::string Drawn() {
        batch.Draw(target);
        const ImageData image = target.Read();
        std::string rows;
        for (std::size_t i = 0; i < kBatchSide * kBatchSide; i++) {
            rows += LetterOf(&image.pixels.at(i * 4));
            if (i % kBatchSide == kBatchSide - 1) rows += '\n';
        }
        // Expected pictures can thus end at their last row with something in it. Black rows above
        // that one stay, which is why the clip and mask tests list them.
        constexpr std::string_view kBlack = "........\n";
        while (rows.ends_with(kBlack)) rows.resize(rows.size() - kBlack.size());
        return rows;
    }

    // Members are made in this order and destroyed in the reverse one, so the window exists before
    // the target and the batch and outlives both. Keep it first.
    const std::unique_ptr<Window> window = OpenHiddenWindow(GetParam());
    RenderTarget target{kBatchSide, kBatchSide};
    Batch batch;
};

TEST(Batch, StartsACallOnlyWhenSomethingChanges) {
    Texture atlas(Dot(255, 255, 255, 255)), other(Dot(0, 0, 0, 255)), third(Dot(9, 9, 9, 255));
    Texture font(Texture::Format::Field, 1, 1, {});
    Batch batch;
    batch.SetSpace(PixelsOf(kBatchSide, kBatchSide));
    // Quads without a texture, with one picture and with a field of glyphs share one call, and
    // setting the clip that is already set doesn't end it. Three rounds therefore still count as
    // 1.
    for (int i = 0; i < 3; i++) {
        AddQuad(batch, nullptr, kAll, kRed);
        AddQuad(batch, &atlas, kAll, kRed);
        // Only room is made here. The corners stay unfilled, since nothing of this batch is drawn.
        batch.Quads(&font, 2, BatchVertex::Glyph);
        batch.SetClip({});
    }
    EXPECT_EQ(batch.CallCount(), 1u);
    AddQuad(batch, &other, kAll, kRed);
    AddQuad(batch, &atlas, kAll, kRed);
    EXPECT_EQ(batch.CallCount(), 1u) << "two pictures may alternate";
    // The call already holds two pictures, `atlas` and `other`, so a third one has to begin the
    // next call.
    AddQuad(batch, &third, kAll, kRed);
    EXPECT_EQ(batch.CallCount(), 2u);
    // The new call has room for `other` as its second picture, so it is the change of the clip
    // that brings the count to 3.
    batch.SetClip(Rect{0, 0, 4, 4});
    AddQuad(batch, &other, kAll, kRed);
    EXPECT_EQ(batch.CallCount(), 3u);
}

TEST_P(BatchOnScreen, KeepsTheOrderOfPicturesThatAlternate) {
    Texture red(Dot(255, 0, 0, 255)), green(Dot(0, 255, 0, 255)), white(Dot(255, 255, 255, 255));
    // Each picture reaches from its top to the bottom of the target, so a row shows the last one
    // that begins at or above it. Row 2 is red only if the second red quad is drawn after the
    // green one: gathering quads by texture would let green cover it. With three textures the
    // order must also hold from one call to the next.
    const std::pair<Texture*, float> pictures[] = {
        {&red, 0}, {&green, 1}, {&red, 2}, {&white, 3}, {&green, 4}};
    for (const auto& [picture, top] : pictures)
        AddQuad(batch, picture, {0, top, kBatchSide, kBatchSide - top});
    EXPECT_EQ(Drawn(), "RRRRRRRR\n"
                       "GGGGGGGG\n"
                       "RRRRRRRR\n"
                       "WWWWWWWW\n"
                       "GGGGGGGG\n"
                       "GGGGGGGG\n"
                       "GGGGGGGG\n"
                       "GGGGGGGG\n");
}

TEST_P(BatchOnScreen, ClipsInPixelsFromTheTopLeft) {
    // Covers columns 1 to 3 and rows 2 and 3 from above. OpenGL counts rows from below, where the
    // same numbers would mean rows 4 and 5 from above, so this shows that y is turned over.
    batch.SetClip(Rect{1, 2, 3, 2});
    AddQuad(batch, nullptr, kAll, kRed);
    EXPECT_EQ(Drawn(), "........\n"
                       "........\n"
                       ".RRR....\n"
                       ".RRR....\n");
}

TEST_P(BatchOnScreen, MasksNestAndEnd) {
    // One clear and one white pixel stretched over the target. Without smoothing the edge between
    // them stays sharp, and the mask covers exactly columns 0 to 3.
    Texture leftHalf(ImageData{2, 1, {255, 255, 255, 255, 0, 0, 0, 0}}, {.smooth = false});
    // Quads between BeginMask and UseMask shape the mask and don't appear themselves. What follows
    // UseMask is cut by it until the matching EndMask. The second mask begins while the first is
    // in use, so both apply: columns 0 to 3 of the first and rows 2 to 4 of the second leave the
    // red block.
    batch.BeginMask();
    AddQuad(batch, &leftHalf, kAll);
    batch.UseMask();
    batch.BeginMask();
    AddQuad(batch, nullptr, {0, 2, 8, 3});
    batch.UseMask();
    AddQuad(batch, nullptr, kAll, kRed); // where both masks are
    batch.EndMask();
    AddQuad(batch, nullptr, Row(6), kGreen); // where the first one is
    batch.EndMask();
    AddQuad(batch, nullptr, Row(7), kGreen);
    EXPECT_EQ(Drawn(), "........\n"
                       "........\n"
                       "RRRR....\n"
                       "RRRR....\n"
                       "RRRR....\n"
                       "........\n"
                       "GGGG....\n"
                       "GGGGGGGG\n");
}

TEST_P(BatchOnScreen, BlendsPicturesThatAreHalfClear) {
    // On black, its red ends up between the limits 60 and 200 of LetterOf, neither full nor gone.
    Texture half(Dot(128, 0, 0, 128));
    AddQuad(batch, &half, Row(0));
    EXPECT_THAT(Drawn(), StartsWith("++++++++\n"));
}

TEST_P(BatchOnScreen, GlyphsReachAsFarAsTheirEdge) {
    Texture font(Texture::Format::Field, 1, 1, {});
    const std::uint8_t slightlyOutside = 90;
    font.Update(0, 0, 1, 1, &slightlyOutside);
    // The same value of the field counts as outside with an edge of 0 and as inside with 60, which
    // moves the outline outwards. The green quad below each glyph shows whether the glyph covered
    // the row.
    for (const auto& [row, edge] : {std::pair{Row(0), 0}, {Row(1), 60}}) {
        AddQuad(batch, nullptr, row, kGreen);
        BatchVertex* corners = AddQuad(batch, &font, row, kRed, BatchVertex::Glyph);
        for (int i = 0; i < 4; i++) corners[i].edge = std::int8_t(edge);
    }
    EXPECT_THAT(Drawn(), StartsWith("GGGGGGGG\n"
                                    "RRRRRRRR\n"));
}

TEST_P(BatchOnScreen, ColorsCoverAndGlowAddsLight) {
    for (const int row : {0, 1}) AddQuad(batch, nullptr, Row(row), kGreen);
    AddQuad(batch, nullptr, Row(0), kRed);
    BatchVertex* light = AddQuad(batch, nullptr, Row(1), kRed);
    // With full glow the red is added to the green that is there, which gives yellow. In row 0 the
    // same red without glow replaces the green.
    for (int i = 0; i < 4; i++) light[i].glow = 255;
    EXPECT_THAT(Drawn(), StartsWith("RRRRRRRR\n"
                                    "YYYYYYYY\n"));
}

// As small Chinese letters have them: a stroke and a gap in each pixel.
TEST_P(BatchOnScreen, ShowsStrokesAndGapsFinerThanAPixelAsGrey) {
    constexpr int kWidth = 36;
    Texture font(Texture::Format::Field, kWidth, 1, {});
    std::vector<std::uint8_t> stripes;
    // Two texels just inside the outline, then two just outside it, so the pattern repeats every 4
    // texels.
    for (int x = 0; x < kWidth; x++) stripes.push_back(x % 4 < 2 ? 133 : 122);
    font.Update(0, 0, kWidth, 1, stripes.data());
    BatchVertex* corners = batch.Quads(&font, 4, BatchVertex::Glyph);
    for (int row = 0; row < 4; row++) { // the pixels' middles lie on edges, then on gaps, edges, strokes
        // 32 texels over 8 pixels are 4 for each pixel, one whole stroke and gap. Each row starts
        // one texel further, so the last needs 3 + 32 = 35 of the 36. The middle of the first
        // pixel lies at texel 2 + row: 3 is the middle of a gap and 5 that of a stroke. A single
        // sample there would give black and white instead of an even grey.
        const Rect part{float(row) / kWidth, 0, 32.f / kWidth, 1};
        PlaceCorners(corners + 4 * row, Row(row), part);
    }
    EXPECT_EQ(Drawn(), "++++++++\n"
                       "++++++++\n"
                       "++++++++\n"
                       "++++++++\n");
}

TEST_P(BatchOnScreen, KeepsTheLinesOfPicturesThatAreShownSmaller) {
    constexpr int kSide = 4 * kBatchSide;
    ImageData stripes{kSide, kSide, {}}; // four pixels white, four clear
    // A row of 32 pixels holds a whole number of the 8 pixel patterns, so counting on through all
    // rows gives upright stripes.
    for (int i = 0; i < kSide * kSide; i++)
        stripes.pixels.insert(stripes.pixels.end(), 4, i % 8 < 4 ? 255 : 0);
    Texture picture(stripes, {.mipmaps = true});
    batch.SetSpace(PixelsOf(kSide, kSide)); // so that four of them are one pixel of the target
    // Fills the top row of the target, shifted by one texel, so the first pixel covers texels 1 to
    // 4: three white and one clear. Plain averaging would give 255 * 3 / 4 = 191 there and 64 in
    // the next pixel, both "+". The expected letters need a sharper result than that.
    PlaceCorners(batch.Quads(&picture, 1), {0, 0, kSide, 4}, {1 / 32.f, 0, 1, 1 / 8.f});
    EXPECT_THAT(Drawn(), StartsWith("W.W.W.W.\n"));
}

INSTANTIATE_TEST_SUITE_P(Gl, BatchOnScreen, testing::Values(false, true),
                         [](const auto& info) { return info.param ? "Embedded" : "Desktop"; });

}
