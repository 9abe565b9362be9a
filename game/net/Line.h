// Whether the line to the servers works: whatever arrives from them proves it.
#pragma once

namespace game::Line {

inline int arrived = 0; // answers and messages so far

// A question that can be asked again and again: does it work since now?
inline auto IsBack() {
    return [before = arrived] { return arrived != before; };
}

}
