// The game without a display, moved on frame by frame and touched like a phone.
#pragma once
#include "engine/math/Vectors.h"
#include "engine/platform/Offscreen.h"
#include "tools/stage/Motion.h"
#include "tools/stage/Transcript.h"

#include <functional>
#include <map>

namespace engine {
class Object;
}

class Stage {
public:
    Stage(std::filesystem::path pictures, engine::Offscreen::Size size) // no folder: none are kept
        : folder(std::move(pictures)), screen(size),
          transcript(folder.empty() ? folder : folder / "transcript.txt") {}

    void Run(float seconds);
    bool RunUntil(const std::function<bool()>& reached, float mostSeconds);

    void Tap(engine::Vec2 pixels);
    void Tap(const engine::Object& control);                     // with a line in the transcript
    static engine::Vec2 MiddleOf(const engine::Object& control); // on the screen
    // Down, along the way in so many seconds, and still down.
    void Pull(engine::Vec2 from, engine::Vec2 to, float seconds);
    void Release();

    engine::ImageData Picture();               // of the next frame
    void TakePicture(const std::string& name); // numbered in their order, with a line in the transcript
    std::function<void()> pictureTaken;
    void Film(bool on) { filming = on; } // ten pictures a second while it runs
    // All of it from now on: a picture each so many frames, and what no eye can follow in motion.txt.
    void FilmAll(int framesAPicture);

    // For runs that are compared with former ones: what the game and its server draw after a moment follows
    // from the chapter and the moment alone. So a change of one throw leaves the others as they were.
    void BeginChapter(const std::string& name);

private:
    std::filesystem::path folder;
    void Save(const std::string& name);
    void Note(const std::string& moment);
    void DrawAnew(const std::string& moment);

    engine::Offscreen screen;
    Transcript transcript;
    engine::Vec2 finger;
    std::string chapter;              // empty: it draws as chance has it
    std::map<std::string, int> noted; // how often each moment has come in this chapter
    bool filming = false;
    int framesAPicture = 6; // of a film
    std::optional<Motion> motion;
    int frames = 0, taken = 0;
};
