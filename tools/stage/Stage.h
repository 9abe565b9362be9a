// The game without a display, for scripted players: it goes on frame by frame, is touched like a phone, and
// leaves pictures and a transcript of what was seen. StageServers begins the game itself.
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
    // Pictures and transcript go into the folder. Without one, none are kept.
    Stage(std::filesystem::path pictures, engine::Offscreen::Size size)
        : folder(std::move(pictures)), screen(size),
          transcript(folder.empty() ? folder : folder / "transcript.txt") {}

    // ---- time goes on
    void Run(float seconds);                                                // one frame at least
    bool RunUntil(const std::function<bool()>& reached, float mostSeconds); // false: it wasn't reached

    // ---- one finger
    void Tap(engine::Vec2 pixels);
    void Tap(const engine::Object& control); // with a line in the transcript
    // The same. Then lets so many seconds pass, and takes a picture if that has a name.
    void TapAndWait(const engine::Object& control, float seconds, const std::string& picture = "");
    static engine::Vec2 MiddleOf(const engine::Object& control); // on the screen, in pixels
    // Puts the finger down and moves it in so many seconds. It stays down until Release.
    void Pull(engine::Vec2 from, engine::Vec2 to, float seconds);
    void Release();

    // ---- what is seen
    engine::ImageData Picture();               // of the next frame
    void TakePicture(const std::string& name); // numbered in their order, with a line in the transcript
    void TakePictureAfter(float seconds, const std::string& name);
    std::function<void()> pictureTaken; // if set, called after each TakePicture
    // Where the game hasn't come to: takes the picture "lost", and tells what wasn't there. Always false.
    bool TellMissing(const std::string& what);
    void Film(bool on) { isFilming = on; } // ten pictures a second while it runs
    // Films all from now on, whatever Film says, with a picture each so many frames and motion.txt
    // (Motion.h).
    void FilmAll(int framesAPicture);

    // For runs whose transcripts are compared with former ones: what the game and its server draw at random
    // then only follows from the names of the chapter and the last moment. So a change of one throw leaves
    // the others as they were.
    void BeginChapter(const std::string& name);

private:
    enum class Kind { Single, OfFilm };
    void Save(const std::string& name, Kind kind);
    void Note(const std::string& moment);
    void SeedChance(const std::string& moment);

    const std::filesystem::path folder;
    engine::Offscreen screen;
    Transcript transcript;
    engine::Vec2 finger;              // where it was last
    std::string chapter;              // empty before the first one: chance isn't seeded then
    std::map<std::string, int> noted; // how often each moment has come in this chapter
    bool isFilming = false;           // by Film
    int framesAPicture = 6;           // of a film
    std::optional<Motion> motion;     // since FilmAll
    int framesFilmed = 0, picturesTaken = 0;
};
