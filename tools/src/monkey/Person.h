// Who plays: what players differ in.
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
    std::string Told() const;

    StageServers::Outside Trusted() const;
    void Start(StageServers& servers) const;
};
