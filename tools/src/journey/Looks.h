// Goes from touch to touch, and looks at what they bring.
#pragma once
#include "tools/stage/Stage.h"

#include <span>
#include <string_view>

// A touch, and how the picture after it is called.
struct Look {
    std::string_view control; // by its path, or by its text: "=done"
    const char* picture = nullptr;
};

// In the window in front, or in a bubble above it.
engine::Object* FindSeen(std::string_view control);
bool IsTouchable(const engine::Object& control);         // nothing lies over its middle
void PullDownTo(Stage& stage, std::string_view control); // which lies above what is seen of a list
void PassRewards(Stage& stage);                          // what has been won, and questions about the game
bool LookAt(Stage& stage, std::span<const Look> looks);  // false, and told, when something isn't there
