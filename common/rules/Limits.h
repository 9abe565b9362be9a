// Limits that the server keeps to, and that games show to players beforehand.
#pragma once

namespace game {

constexpr int kBallsInUse = 6;        // balls that a player takes along to a match
constexpr int kGiftsADay = 50;        // gifts sent to friends, and as many taken
constexpr int kRemovedHours = 24;     // how long a removed member can't come back to the club
constexpr double kAnswerSeconds = 30; // how long a challenge waits once the other game knows of it

}
