// A throw on the visible lane as a record: kept while it happens, and shown again without physics.
#pragma once
#include "common/lane/ThrowRecords.h"

namespace game {

class RegularBowlingScene;

// Reads a strike that comes with the game; without its file, that is a fault.
TutorialStrikeData ReadStrike(const std::string& name);
// Adds the present moment, called `time`: where the ball is, and the pins that were touched.
void RecordHit(const RegularBowlingScene& lane, TutorialStrikeData& record, float time);
// Moves ball and pins to where they were at `time`, and turns the ball as in so many seconds. Pins that were
// taken off the lane leave with their last sample.
void ShowRecordedHit(RegularBowlingScene& lane, const TutorialStrikeData& record, float time, float seconds);

}
