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

#include <cstdio>
#include <random>

using namespace engine;

// Rounded down: a second has 59, as kFrameSeconds is a little more than a 60th. Transcripts count on it.
static int FramesIn(float seconds) { return int(seconds / kFrameSeconds); }

// ---- time goes on

void Stage::Run(float seconds) {
    for (int left = std::max(1, FramesIn(seconds)); left > 0; left--) {
        Input::NextFrame();
        const bool isFilmed = isFilming || motion;
        const bool isTaken = isFilmed && framesFilmed % framesAPicture == 0;
        if (isFilmed) framesFilmed++;
        World::RunFrame(kFrameSeconds, isTaken);
        if (isTaken) Save("film", Kind::OfFilm);
        if (motion) motion->Look(picturesTaken);
    }
}

bool Stage::RunUntil(const std::function<bool()>& reached, float mostSeconds) {
    for (float time = 0; !reached(); time += kFrameSeconds) {
        if (time > mostSeconds) return false;
        Run(0);
    }
    return true;
}

// ---- one finger

void Stage::Tap(Vec2 pixels) {
    Pull(pixels, pixels, 0);
    Run(0.1f);
    Release();
}

Vec2 Stage::MiddleOf(const Object& control) { return Canvas::Main().ToScreen(::MiddleOf(control)); }

void Stage::Tap(const Object& control) {
    Note("touch " + NameOf(control));
    Tap(MiddleOf(control));
}

void Stage::TapAndWait(const Object& control, float seconds, const std::string& picture) {
    Tap(control);
    Run(seconds);
    if (!picture.empty()) TakePicture(picture);
}

void Stage::TakePictureAfter(float seconds, const std::string& name) {
    Run(seconds);
    TakePicture(name);
}

void Stage::Pull(Vec2 from, Vec2 to, float seconds) {
    finger = from;
    Input::Press(0, finger);
    Run(0);
    const int steps = std::max(FramesIn(seconds), from == to ? 0 : 1);
    for (int i = 1; i <= steps; i++) {
        finger = Lerp(from, to, float(i) / float(steps));
        Input::Move(0, finger);
        Run(0);
    }
}

void Stage::Release() {
    Input::Release(0, finger);
    Run(0);
}

// ---- what is seen

bool Stage::TellMissing(const std::string& what) {
    TakePicture("lost");
    std::fprintf(stderr, "%s wasn't there.\n", what.c_str());
    return false;
}

ImageData Stage::Picture() {
    screen.Run(0); // which draws a frame, unlike our own, and isn't filmed
    return screen.Picture();
}

void Stage::TakePicture(const std::string& name) {
    screen.Run(0);
    Save(name, Kind::Single);
    if (motion) motion->Look(picturesTaken);
    Note(name);
    if (pictureTaken) pictureTaken();
}

void Stage::FilmAll(int newFramesAPicture) {
    if (folder.empty()) return;
    framesAPicture = newFramesAPicture;
    motion.emplace(folder / "motion.txt");
}

void Stage::Save(const std::string& name, Kind kind) {
    if (folder.empty()) return;
    picturesTaken++;
    const std::string number = std::to_string(100000 + picturesTaken).substr(1); // "00001"
    const ImageData picture = screen.Picture();
    const bool isSmall = kind == Kind::OfFilm; // there are thousands
    const std::filesystem::path file = folder / Concat(number, '-', name, isSmall ? ".jpg" : ".png");
    if (!WriteFile(file, isSmall ? EncodeJpeg(picture) : EncodePng(picture)))
        throw Fault("cannot write " + file.string());
}

// ---- runs that are compared

void Stage::BeginChapter(const std::string& name) {
    chapter = name;
    noted.clear();
    transcript.Begin(name);
    SeedChance("");
}

void Stage::Note(const std::string& moment) {
    transcript.Add(moment);
    if (!chapter.empty()) SeedChance(moment);
}

void Stage::SeedChance(const std::string& moment) {
    noted[moment]++;
    const std::string place = Concat(chapter, '/', moment, '/', noted[moment]);
    std::array<unsigned, 2> seeds{};
    std::seed_seq(place.begin(), place.end()).generate(seeds.begin(), seeds.end());
    game::SeedRandom(seeds[0]);
    if (StageServers* servers = StageServers::Running())
        servers->Now().store.random = game::server::Luck(seeds[1]);
}
