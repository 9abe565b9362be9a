#include "tools/stage/Stage.h"

#include "engine/assets/ImageFile.h"
#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/platform/Input.h"
#include "engine/scene/World.h"
#include "game/core/util/Random.h"
#include "tools/stage/Hands.h"
#include "tools/stage/StageServers.h"

#include <random>

using namespace engine;

namespace {
constexpr float kFrame = 1 / 60.f;
}

void Stage::Run(float seconds) {
    for (int left = std::max(1, int(seconds / kFrame)); left > 0; left--) {
        Input::NextFrame();
        const bool isTaken = (filming || motion) && frames++ % framesAPicture == 0;
        World::RunFrame(kFrame, isTaken);
        if (isTaken) Save("film");
        if (motion) motion->Look(taken);
    }
}

void Stage::FilmAll(int newFramesAPicture) {
    framesAPicture = newFramesAPicture;
    motion.emplace(folder / "motion.txt");
}

bool Stage::RunUntil(const std::function<bool()>& reached, float mostSeconds) {
    for (float time = 0; !reached(); time += kFrame) {
        if (time > mostSeconds) return false;
        Run(0);
    }
    return true;
}

void Stage::Tap(Vec2 pixels) {
    Pull(pixels, pixels, 0);
    Run(0.1f);
    Release();
}

Vec2 Stage::MiddleOf(const Object& control) {
    const std::array<Vec3, 4> corners = control.rect->WorldCorners();
    return Canvas::Main().ToScreen(Lerp(corners[0], corners[2], 0.5f));
}

void Stage::Tap(const Object& control) {
    Note("touch " + NameOf(control));
    Tap(MiddleOf(control));
}

void Stage::Pull(Vec2 from, Vec2 to, float seconds) {
    Input::Press(0, finger = from);
    Run(0);
    const int steps = int(seconds / kFrame);
    for (int i = 1; i <= steps; i++) {
        Input::Move(0, finger = Lerp(from, to, float(i) / float(steps)));
        Run(0);
    }
}

void Stage::Release() {
    Input::Release(0, finger);
    Run(0);
}

ImageData Stage::Picture() {
    screen.Run(0);
    return screen.Picture();
}

void Stage::TakePicture(const std::string& name) {
    screen.Run(0);
    Save(name);
    if (motion) motion->Look(taken);
    Note(name);
    if (pictureTaken) pictureTaken();
}

void Stage::Save(const std::string& name) {
    if (folder.empty()) return;
    const bool isFilm = name == "film";
    const std::string number = std::to_string(100000 + ++taken).substr(1);
    const std::filesystem::path file = folder / Concat(number, '-', name, isFilm ? ".jpg" : ".png");
    const ImageData picture = screen.Picture();
    if (!WriteFile(file, isFilm ? EncodeJpeg(picture) : EncodePng(picture)))
        throw Fault("cannot write " + file.string());
}

void Stage::Note(const std::string& moment) {
    transcript.Add(moment);
    if (!chapter.empty()) DrawAnew(moment);
}

void Stage::BeginChapter(const std::string& name) {
    chapter = name;
    noted.clear();
    transcript.Begin(name);
    DrawAnew("");
}

void Stage::DrawAnew(const std::string& moment) {
    const std::string place = Concat(chapter, '/', moment, '/', ++noted[moment]);
    std::array<unsigned, 2> seeds{};
    std::seed_seq(place.begin(), place.end()).generate(seeds.begin(), seeds.end());
    game::SeedRandom(seeds[0]);
    if (StageServers* servers = StageServers::Running())
        servers->Now().store.random = game::server::Luck(seeds[1]);
}
