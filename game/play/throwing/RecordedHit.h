// A throw on the lane as a record: kept while it happens, and shown again without physics.
#pragma once
#include "common/lane/ThrowRecords.h"

namespace game {

class RegularBowlingScene;

// One of those that come with the game.
TutorialStrikeData ReadStrike(const std::string& name);
// Adds this moment: the ball, and the pins that were touched.
void RecordHit(const RegularBowlingScene& lane, TutorialStrikeData& record, float time);
// Ball and pins as they were then, the ball `seconds` further turned. Pins that were taken off the lane leave
// with their last sample.
void ShowHit(RegularBowlingScene& lane, const TutorialStrikeData& record, float time, float seconds);

}
