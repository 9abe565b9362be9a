// Who plays: all that players of the monkey's game differ in.
#pragma once
#include "engine/platform/Offscreen.h"
#include "tools/stage/StageServers.h"

struct Person {
    engine::Offscreen::Size window{360, 640};
    std::string language = "English";
    bool hasStore = false, hasVideos = false; // as on a phone
    bool isNew = false;                       // begins with the first throws
    bool isGuided = false;                    // has matches behind, but not the guides that come after them
    bool isVisitor = false;                   // plays on a friend's server

    // The same one for the same seed. Most play at their desk, on their own server.
    static Person Of(unsigned seed);
    std::string Told() const; // "English, 360x640, new"

    StageServers::Outside Trusted() const;   // what the servers must be made with
    void Start(StageServers& servers) const; // begins the game as this person
};
