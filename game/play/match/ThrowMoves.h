// What a player does before a throw: as moves in the game, and as the record that goes over HTTP has it.
#pragma once
#include "common/lane/MatchThrowRecords.h"
#include "common/records/MatchFrames.h"

namespace game {

void AddMoves(ThrowData& record, const std::vector<BallMoveData>& moves); // by its chooseBallIndexList
std::vector<BallMoveData> MovesOf(const ThrowData& record, int round, int throwIndex);

}
