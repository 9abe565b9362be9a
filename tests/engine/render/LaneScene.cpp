/*
 * Builds a bowling lane out of simple meshes and computed textures, with no files needed. Color
 * functions such as Wood and Marble are sampled by MakeTexture. The Add methods then make meshes
 * and materials, and each part passes through LaneScene::Add, which stores it with its owners. All
 * randomness comes from Hash, which depends only on its arguments, so the scene is the same on
 * each run.
 */
#include "tests/engine/render/LaneScene.h"

#include "engine/render/Shapes.h"
#include "engine/render/Texture.h"

using namespace engine;

namespace {

// ---- chance that is always the same

// From 0 to 1.
float Hash(int x, int y, int z = 0) {
    // Unsigned numbers wrap on overflow by rule, and negative places convert to them in a defined
    // way. The lowest 16 bits, divided by 65535, give 0 to 1 with both ends included.
    std::uint32_t h =
        std::uint32_t(x) * 374761393u + std::uint32_t(y) * 668265263u + std::uint32_t(z) * 2147483647u;
    h = (h ^ (h >> 13)) * 1274126177u;
    return float((h ^ (h >> 16)) & 0xffff) / 65535.f;
}

// From -1 to 1, and smooth between whole numbers.
float Noise(Vec3 p) {
    // Rounds down rather than towards 0, so that the fractions below stay from 0 to 1 for negative
    // places too.
    int x = int(std::floor(p.x)), y = int(std::floor(p.y)), z = int(std::floor(p.z));
    // Flat at 0 and 1, so no creases show where cells meet: 0.25 becomes 0.156, and 0.5 stays.
    auto soft = [](float t) { return t * t * (3 - 2 * t); };
    float tx = soft(p.x - float(x)), ty = soft(p.y - float(y)), tz = soft(p.z - float(z));
    auto side = [&](int k) {
        return Lerp(Lerp(Hash(x, y, k), Hash(x + 1, y, k), tx),
                    Lerp(Hash(x, y + 1, k), Hash(x + 1, y + 1, k), tx), ty);
    };
    return Lerp(side(z), side(z + 1), tz) * 2 - 1;
}

// Noise of several sizes, each half as large as the one before.
float Turbulence(Vec3 p) {
    float sum = 0, size = 1;
    for (int i = 0; i < 5; i++) {
        // The weights 1, 0.5, 0.25, 0.125 and 0.0625 keep the sum below 1.94. Taking the absolute
        // value makes sharp folds where the noise passes 0, which become the veins of the marble.
        sum += std::abs(Noise(p)) * size;
        size /= 2;
        // Twice as fine each time. The shift keeps the grids of the sizes from lying on one
        // another.
        p = p * 2 + Vec3{3.1f, 1.7f, 5.3f};
    }
    return sum;
}

// ---- pictures: `color` gives that of a place, from 0 to 1 across and down

std::shared_ptr<Texture> MakeTexture(int width, int height, auto&& color) {
    ImageData image{width, height, {}};
    image.pixels.reserve(std::size_t(width) * height * 4);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            // Samples the middle of each pixel, so neither value reaches 0 or 1. Wood relies on
            // it: its board number stays at 38 or below.
            Color c = color((float(x) + 0.5f) / float(width), (float(y) + 0.5f) / float(height));
            for (float v : {c.r, c.g, c.b, 1.f})
                image.pixels.push_back(std::uint8_t(Clamp01(v) * 255 + 0.5f));
        }
    return std::make_shared<Texture>(std::move(image), Texture::Options{.repeat = true, .mipmaps = true});
}

// 39 boards side by side, each of three pieces with ends of its own.
Color Wood(float u, float v) {
    float across = u * 39;
    int board = int(across);
    // Each board is shifted by a length of its own, so the ends don't line up. From v = 0 to 1
    // `along` grows by 3, a whole round of pieces, so they continue where the texture repeats.
    float along = v * 3 + Hash(board, 7) * 3;
    int piece = int(along) % 3;
    float own = Hash(board * 3 + piece, 1);
    float grain = Noise({across * 2.2f + own * 31, v * 12, own * 17}) * 0.12f +
                  Noise({across * 9, v * 24, own * 9}) * 0.06f;
    // Distance to the nearer side of the board, reaching 1 at 0.06 of its width. Closer in, the
    // tone falls towards 0.66: at 0.03 it is 0.83 before the grain.
    float edge = std::min(across - float(board), 1 - across + float(board)) / 0.06f;
    float end = std::min(along - std::floor(along), 1 - along + std::floor(along)) / 0.004f;
    float tone = (1 + grain) * Lerp(0.66f, 1, Clamp01(edge) * Clamp01(end));
    Color c = Lerp(Color{0.8f, 0.55f, 0.32f}, Color{0.92f, 0.7f, 0.45f}, own);
    return {c.r * tone, c.g * tone, c.b * tone};
}

Color Marble(float u, float v) {
    // Places the point on a ball of radius 1 and takes the noise there in space. The left and
    // right ends of the texture therefore meet without a seam, and the pattern isn't pinched at
    // the poles.
    float angle = u * 2 * kPi, height = std::sin((0.5f - v) * kPi), radius = std::sqrt(1 - height * height);
    Vec3 p{radius * std::cos(angle), height, radius * std::sin(angle)};
    float wave = 0.5f + 0.5f * std::sin(p.y * 5 + p.x * 3 + 9 * Turbulence(p * 1.6f));
    Color c = Lerp(Color{0.08f, 0.04f, 0.35f}, Color{0.1f, 0.52f, 1}, wave);
    // Pink begins only where the wave is above 0.75: at 0.875 its share is 0.5 * 0.9 = 0.45.
    return Lerp(c, {1, 0.35f, 0.75f}, Clamp01((wave - 0.75f) * 4) * 0.9f);
}

// White with two red stripes around the neck.
Color PinPaint(float, float v) {
    const float height = (1 - v) * 17.3f; // inches along the profile
    const bool isRed = (height > 11.1f && height < 11.75f) || (height > 12.3f && height < 12.95f);
    return isRed ? Color{0.75f, 0.08f, 0.1f} : Color{0.95f, 0.93f, 0.89f};
}

// The board over the pins: a low sun, stars and two ridges.
Color Dusk(float u, float v) {
    // AddEnd shows this picture 9 wide and 1.4 high, a ratio of about 6.4. Scaling x by the same
    // keeps the sun round.
    float x = (u - 0.5f) * 6.4f, y = 1 - v;
    Color sky = Lerp(Color{0.85f, 0.33f, 0.5f}, {0.14f, 0.07f, 0.42f}, Clamp01(y * 1.2f));
    // Painted from back to front, each layer over the last: sky, stars, sun, far ridge, near
    // ridge. Changing the order changes what hides what.
    if (Hash(int(u * 300), int(v * 110)) > 0.9994f && y > 0.5f) sky = {1, 1, 1};
    if (Vec2{x, y - 0.4f}.Length() < 0.42f) sky = Lerp(Color{1, 0.5f, 0.2f}, {1, 0.85f, 0.35f}, Clamp01(y));
    auto ridge = [&](float base, float height, float step, float shift) {
        float t = (u + shift) * step, peak = std::abs(t - std::floor(t) - 0.5f) * 2;
        return y < base + height * peak * (0.5f + Hash(int(t), 3) * 0.5f);
    };
    if (ridge(0.2f, 0.25f, 7, 0.1f)) sky = {0.42f, 0.17f, 0.58f};
    if (ridge(0.08f, 0.2f, 5, 0.43f)) sky = {0.23f, 0.1f, 0.48f};
    return sky;
}

// ---- meshes and materials

MeshData Pin() {
    constexpr float kInch = 0.0254f;
    constexpr Vec2 kShape[] = {{1.015f, 0},       {1.414f, 0.75f}, {1.953f, 2.25f},   {2.255f, 3.375f},
                               {2.383f, 4.5f},    {2.28f, 5.875f}, {1.85f, 7.25f},    {1.235f, 8.625f},
                               {0.985f, 9.375f},  {0.9f, 10},      {0.935f, 10.875f}, {1.045f, 11.75f},
                               {1.205f, 12.625f}, {1.273f, 13.5f}};
    // Starts on the axis, which closes the base.
    std::vector<Vec2> profile{{0, 0}, {1.015f, 0}}; // radius and height in inches
    for (Vec2 p : SmoothProfile(kShape, 4)) profile.push_back(p);
    // A quarter of a circle in steps of 9 degrees. It carries on from the radius 1.273 of the last
    // point and ends on the axis at 13.6 + 1.273 = 14.873 inches, about 0.378 after the scaling
    // below.
    for (int i = 1; i <= 10; i++) { // the round head
        float angle = float(i) * kPi / 20;
        profile.push_back({1.273f * std::cos(angle), 13.6f + 1.273f * std::sin(angle)});
    }
    for (Vec2& p : profile) p = p * kInch;
    return Lathe(profile, 40);
}

MeshData Arrow() { // points down the lane
    MeshData mesh;
    for (Vec3 p : {Vec3{-0.03f, 0, -0.08f}, {0, 0, 0.08f}, {0.03f, 0, -0.08f}})
        mesh.vertices.push_back({p, Vec3::Up(), {}});
    mesh.indices = {0, 1, 2};
    return mesh;
}

Material Paint(Color tint, float smoothness = 0.65f) { return {.tint = tint, .smoothness = smoothness}; }
Material Glowing(Color tint) { return {.tint = tint, .unlit = true, .smoothness = 0.65f}; }

constexpr float kStart = -3, kDeck = 7.1f, kPit = 7.9f; // along the lane: its ends, and that of the pit
constexpr Color kViolet{0.36f, 0.22f, 0.78f};

}

// `coarse` divides the sizes of the larger textures, so it has to be at least 1. With 8, the
// picture over the pins is 128 by 48.
LaneScene::LaneScene(int coarse) {
    AddLanes(coarse);
    AddEnd(coarse);
    AddArrows();
    AddPins();
    AddBall(coarse);
    view.position = {0, 0.95f, -1.35f};
    view.rotation = Quat::LookRotation(Vec3{0, 0.22f, 3.6f} - view.position);
    view.lens = 58;
}

MeshItem& LaneScene::Add(MeshData mesh, const Material& material, Vec3 position) {
    // Items hold plain pointers, and these shared ones keep the targets alive and in place while
    // the lists grow. Callers that change the item do so at once through the reference and don't
    // keep it past the next Add.
    meshes.push_back(std::make_shared<GpuMesh>(std::move(mesh)));
    materials.push_back(std::make_shared<Material>(material));
    return items.emplace_back(MeshItem{.mesh = meshes.back().get(),
                                       .material = materials.back().get(),
                                       .place = Matrix::Compose(position, {}, Vec3::One()),
                                       .castsShadow = false});
}

// The lane with its gutters, and on either side a ledge and half of the next lane.
void LaneScene::AddLanes(int coarse) {
    Material lane = Paint({0.95f, 0.86f, 0.76f}, 0.88f);
    lane.mirrors = true;
    lane.texture = MakeTexture(1024 / coarse, 2048 / coarse, Wood);
    // The lane is 1.06 wide, so the 39 boards fill it exactly once. Along the lane the texture
    // repeats.
    lane.textureScale = {1 / 1.06f, 0.25f};
    Add(Box({-0.53f, -0.12f, kStart}, {0.53f, 0, kDeck}), lane).reflection = Reflection::Hidden;
    // Copied after the texture is set, so both materials share it.
    Material neighbour = lane;
    neighbour.mirrors = false;

    for (const float side : {-1.f, 1.f}) {
        // From one corner to the other, on this side: x counts outwards from the middle of the lane.
        const auto addBlock = [&](Vec3 from, Vec3 to, const Material& material) {
            // On the left side the order turns round: 0.53 and 0.8 become -0.53 and -0.8. Sorting
            // them again gives Box its lower corner first.
            const float a = from.x * side, b = to.x * side;
            Add(Box({std::min(a, b), from.y, from.z}, {std::max(a, b), to.y, to.z}), material);
        };
        const float gate = kDeck - 0.9f; // where the walls beside the pins begin
        addBlock({0.53f, -0.14f, kStart}, {0.8f, -0.1f, kPit}, Paint({0.2f, 0.19f, 0.27f}));
        addBlock({0.8f, -0.14f, kStart}, {1.55f, 0.05f, gate}, Paint(kViolet, 0.75f));
        addBlock({0.8f, 0.05f, kStart}, {0.825f, 0.062f, gate}, Glowing({1.5f, 1.1f, 0.42f}));
        addBlock({0.84f, -0.14f, gate}, {1.55f, 0.95f, kPit}, Paint({0.2f, 0.13f, 0.4f}));
        addBlock({1.55f, -0.12f, kStart}, {2.6f, 0, kDeck}, neighbour);
        addBlock({2.6f, -0.12f, kStart}, {4.5f, 0.04f, kDeck}, Paint(kViolet, 0.75f));
        addBlock({1.55f, -0.14f, kDeck}, {4.5f, 0.95f, kPit}, Paint({0.1f, 0.08f, 0.18f}));
    }
}

// The wall behind the pins, and the picture over them.
void LaneScene::AddEnd(int coarse) {
    Add(Box({-1, -0.14f, kPit}, {1, 0.95f, kPit + 0.1f}), Paint({0.1f, 0.08f, 0.16f}, 0.4f));
    Material board = Glowing({1, 1, 1});
    board.texture = MakeTexture(1024 / coarse, 384 / coarse, Dusk);
    // Replaces the place that Add composed, since Add takes only a position and this quad needs a
    // size.
    Add(WallQuad(), board).place = Matrix::Compose({0, 1.6f, kDeck - 0.95f}, {}, {9, 1.4f, 1});
    Add(Box({-4.5f, 0.9f, kDeck - 1}, {4.5f, 0.925f, kDeck - 0.94f}), Glowing({1.5f, 1.1f, 0.42f}));
}

void LaneScene::AddArrows() {
    const Material mark = Paint({0.62f, 0.16f, 0.22f}, 0.85f);
    for (int i = -3; i <= 3; i++) {
        // Seven arrows in a V, the middle one furthest away at z = 2 and the outer ones at 1.46.
        // They lie 0.002 over the lane, so that the two surfaces don't fight for the same depth.
        const Vec3 place{float(i) * 0.15f, 0.002f, 2 - std::abs(float(i)) * 0.18f};
        Add(Arrow(), mark, place).reflection = Reflection::Hidden;
    }
}

void LaneScene::AddPins() {
    Material pin = Paint({1, 1, 1}, 0.78f);
    pin.texture = MakeTexture(4, 512, PinPaint);
    for (int row = 0; row < 4; row++)
        for (int i = 0; i <= row; i++) {
            // Rows of 1, 2, 3 and 4 make ten pins. Neighbours in a row are 0.3048 apart, and rows
            // 0.264, the height of a triangle with equal sides of that length, so neighbouring
            // pins in different rows are as far apart.
            const Vec3 fromHeadPin{(float(i) - float(row) / 2) * 0.3048f, 0, float(row) * 0.264f};
            Add(Pin(), pin, kHeadPin + fromHeadPin).castsShadow = true;
        }
}

void LaneScene::AddBall(int coarse) {
    Material marble = Paint({1, 1, 1}, 0.92f);
    marble.texture = MakeTexture(1024 / coarse, 512 / coarse, Marble);
    // Taken before Add, when the number of items is still the index that the ball will get.
    ball = items.size();
    Add(Sphere(kBall.y), marble, kBall).castsShadow = true;
}
