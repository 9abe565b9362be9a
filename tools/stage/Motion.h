// Names what no eye can follow: what came or went at once in full view, was there for a moment only, or
// jumped.
#pragma once
#include "engine/math/Vectors.h"

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>

namespace engine {
class Object;
}

class Motion {
public:
    explicit Motion(const std::filesystem::path& file) : list(file) {}
    void Look(int picture); // after each frame; `picture`: the film's last one

private:
    struct Thing {
        std::string name;   // window and path
        engine::Rect place; // in heights of the screen
        float alpha = 1;
        bool isWhole = false; // no part is cut off
        engine::Vec2 way;     // since the frame before
        int frames = 0;       // that it has been seen
        bool isOnLane = false;
    };
    using Things = std::map<const engine::Object*, Thing>;

    static void LookAtInterface(Things& things);
    void LookAtLane(Things& things);
    void Compare(const Thing& before, Thing& now);
    void Tell(const std::string& what, const Thing& thing);

    std::ofstream list;
    Things seen;
    engine::Vec3 eye, direction, eyeWay, eyeTurn; // of the lane's camera
    std::int64_t frame = 0;
    // In this frame, by what happened in which window: the largest thing, and how many.
    std::map<std::string, std::pair<Thing, int>> told;
};
