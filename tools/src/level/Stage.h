// The game without a display, moved on frame by frame and touched like a phone.
#pragma once
#include "engine/math/Vectors.h"
#include "engine/platform/Offscreen.h"

#include <functional>

namespace engine {
class Object;
}

class Stage {
public:
    explicit Stage(std::filesystem::path pictures) : folder(std::move(pictures)) {}

    void Run(float seconds);
    bool RunUntil(const std::function<bool()>& reached, float mostSeconds);

    void Tap(engine::Vec2 pixels);
    void Tap(const engine::Object& control); // in its middle
    // Down, along the way in so many seconds, and still down.
    void Pull(engine::Vec2 from, engine::Vec2 to, float seconds);
    void Release();

    void TakePicture(const std::string& name); // numbered in their order

private:
    std::filesystem::path folder;
    engine::Offscreen screen{1080, 1920};
    engine::Vec2 finger;
    int taken = 0;
};
