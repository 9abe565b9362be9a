// Finds movements that no eye can follow, in windows and on the lane: a thing that comes or goes at once in
// full view, is there for a moment only, or jumps. Tools that film the game write them to a list beside the
// film, with lines such as "00123  came  ShopWindow /offers/title and 3 more" for picture 123.
#pragma once
#include "engine/math/Vectors.h"

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>

namespace engine {
class Camera;
class Object;
}

class Motion {
public:
    explicit Motion(const std::filesystem::path& file) : list(file) {}
    void Look(int picture); // call it after each frame, with the number of the film's last picture

private:
    struct Thing {
        const engine::Object* object = nullptr; // only valid in the frame in which it is seen
        std::string name;                       // window and path
        engine::Rect place;                     // on the screen, in heights of the screen
        float alpha = 1;
        bool isInFullView = false; // no part is cut off
        engine::Vec2 way;          // how far it has moved since the frame before
        int framesBefore = 0;      // in which it has been seen without a break
        bool isOnLane = false;     // and so moves with the camera
    };
    using Things = std::map<std::uint64_t, Thing>; // by NumberOf their objects
    struct View {                                  // of the lane's camera
        engine::Vec3 eye, direction;
        engine::Vec3 way, turn; // their changes since the frame before
    };
    struct Finding {
        Thing largest;
        int count = 0;
    };

    static void LookAtInterface(Things& things);
    void LookAtLane(Things& things);
    void FollowView(const engine::Camera& camera);
    void FindWhatCameOrJumped(Things& now);
    void FindWhatWent(const Things& now);
    void Compare(const Thing& before, Thing& now);
    void Note(const std::string& what, const Thing& thing);
    void Write(int picture);

    std::ofstream list;
    std::int64_t frame = 0;     // the last one that was looked at
    Things seen;                // in it
    View view;                  // in it
    bool hasViewJumped = false; // in it, and with it all that stands on the lane
    std::map<std::pair<std::string, std::string>, Finding> findings; // by what has happened, and the window
};
