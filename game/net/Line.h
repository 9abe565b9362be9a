// Whether there is a line to the servers: whatever arrives from one of them proves it.
#pragma once

namespace game::Line {

inline int arrived = 0; // answers and messages so far

// Gives a function that tells, whenever it is called, whether anything has arrived since this call.
inline auto IsBack() {
    return [before = arrived] { return arrived != before; };
}

}
