#include "tools/stage/Transcript.h"

#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "game/core/audio/Heard.h"
#include "game/simulation/RegularBowlingScene.h"
#include "tools/stage/Sight.h"

#include <cmath>

using namespace engine;
using namespace game;

namespace {

#define GAME_SOUND(name) #name,
constexpr const char* kSounds[] = {GAME_SOUNDS(GAME_SOUND)};
#undef GAME_SOUND

int Percent(float part) { return int(std::lround(part * 100)); }

std::string Place(Vec2 point, Vec2 screen) {
    return Concat(Percent(point.x / screen.x), ',', Percent(point.y / screen.y));
}

// Only roughly, or each new shade would change all transcripts. Empty for grey, black and white.
std::string ColourOf(Color colour) {
    constexpr float kClear = 0.35f;
    const float most = std::max({colour.r, colour.g, colour.b});
    const float least = std::min({colour.r, colour.g, colour.b});
    if (most - least < kClear) return "";
    if (colour.b == least) { // from red over yellow to green
        if (colour.g <= 0.6f * colour.r) return " red";
        return colour.r > 0.8f * colour.g ? " yellow" : " green";
    }
    if (colour.b == most) return " blue";
    return colour.g == most ? " green" : " red";
}

// Whether it is only a surface that other things stand on.
bool IsBackground(const Image& image) {
    const Object& object = image.Owner();
    if (image.SpriteName().empty()) return true;
    const bool isTouched = object.Get<TouchTarget>() || object.Parent()->Get<TouchTarget>();
    return !isTouched && image.fill == 1 && Assets::FindSprite(image.SpriteName()).slice.left > 0;
}

// A text in quotes, or the name of a picture, with its state. Empty for what says nothing.
std::string Read(const Seen& seen) {
    constexpr float kFaint = 0.7f; // alpha or light of what looks switched off
    std::string read;
    if (seen.text)
        read = Concat('"', ReplaceAll(seen.text->Shown(), "\n", "\\n"), '"', ColourOf(seen.text->color));
    else if (seen.image && !IsBackground(*seen.image))
        read = seen.image->SpriteName();
    else
        return "";
    if (const auto* bar = seen.graphic->Owner().Get<Slider>())
        read += Concat(' ', Percent(bar->Value()), '%');
    if (seen.image && seen.image->fill < 1) read += Concat(' ', Percent(seen.image->fill), '%');
    if (seen.alpha < kFaint || seen.light < kFaint || seen.graphic->tone > 0) read += " pale";
    return read;
}

using Lines = std::vector<std::string>;

// What stands beside each other makes one line.
void ReadInterface(Lines& lines) {
    constexpr float kRow = 0.015f; // of the screen's height
    const Vec2 screen = Canvas::Main().Owner().rect->Size();
    std::optional<float> row; // the height of the line that was written last
    for (const Seen& seen : LookAtScreen()) {
        const std::string read = Read(seen);
        if (read.empty()) continue;
        const Vec2 middle = seen.Part().Center();
        if (row && std::abs(middle.y - *row) < kRow * screen.y) {
            lines.back() += ", " + read;
            continue;
        }
        lines.push_back(Concat(Place(middle, screen), ' ', read));
        row = middle.y;
    }
}

std::string PlaceSeenBy(const Camera& camera, Vec3 point) {
    const Vec2 screen{float(Screen::Width()), float(Screen::Height())};
    return Place(camera.WorldToScreen(point).XY(), screen);
}

std::string ReadBall(const BowlingBall& ball, const Camera& camera) {
    const Vec3 middle = ball.Owner().Position();
    const Vec3 edge = middle + (camera.Owner().Rotation() * Vec3::Right()) * ball.realRadius();
    const float size = (camera.WorldToScreen(edge) - camera.WorldToScreen(middle)).XY().Length() * 2;
    return Concat(PlaceSeenBy(camera, middle), " ball ", ball.configId, ", ",
                  Percent(size / float(Screen::Width())), "% wide");
}

// The ball and the pins that stand, as the camera shows them.
void ReadLane(Lines& lines) {
    RegularBowlingScene* lane = RegularBowlingScene::Instance();
    if (!lane || !lane->cameraController) return;
    const auto& camera = lane->cameraController->Owner().Need<Camera>();
    const BowlingBall* ball = lane->Balls().bowlingBall();
    if (ball && ball->IsActive()) lines.push_back(ReadBall(*ball, camera));
    std::string standing;
    for (const auto& pin : lane->Pins().bowlingPins())
        if (pin->Owner().IsActive() && !lane->IsPinFallen(*pin)) standing += Concat(' ', pin->pinIndex + 1);
    if (const auto headPin = lane->Pins().SpotOf(0))
        lines.push_back(Concat(PlaceSeenBy(camera, *headPin), " pins", standing));
}

}

Transcript::Transcript(const std::filesystem::path& path) {
    if (path.empty()) return;
    std::filesystem::create_directories(path.parent_path());
    file.open(path);
    hears = heard.Add([this](AudioEnum sound) {
        const bool isKnown = std::size_t(sound) < std::size(kSounds);
        if (isKnown && !IsImpact(sound)) sounds += Concat(' ', kSounds[int(sound)]);
    });
}

void Transcript::Begin(const std::string& chapter) {
    file << "\n# " << chapter << '\n';
    sounds.clear();
    before.clear();
}

void Transcript::Add(const std::string& moment) {
    if (!file.is_open()) return;
    Lines now;
    ReadLane(now);
    ReadInterface(now);
    if (!sounds.empty()) file << "  heard" << sounds << '\n';
    sounds.clear();
    file << moment << '\n';
    std::size_t same = 0;
    for (const std::string& line : now)
        if (std::ranges::count(before, line))
            same++;
        else
            file << "  " << line << '\n';
    if (same > 0) file << "  and " << same << " lines as before\n";
    file << std::flush;
    before = std::move(now);
}
