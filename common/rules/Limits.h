// What the server allows, and the game shows beforehand.
#pragma once

namespace game {

constexpr int kBallsInUse = 6;
constexpr int kGiftsADay = 50;        // sent to friends, and as many collected
constexpr int kRemovedHours = 24;     // that a club keeps out whom it has removed
constexpr double kAnswerSeconds = 30; // that a challenger waits, once the other game knows

}
