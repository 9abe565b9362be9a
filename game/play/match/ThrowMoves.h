// What a player does before a throw (chooses a ball, slides it, puts it back) has two forms: the moves of
// BallMoveData, one after another, and the lists of ThrowData, the record that the older match sends. These
// functions turn one into the other. How the stick was drawn (EBallMoveType::Drag) isn't in the record.
#pragma once
#include "common/lane/MatchThrowRecords.h"
#include "common/records/MatchFrames.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "game/core/util/Util.h"

namespace game {

// `record` already has its chooseBallIndexList, by which it names balls.
void AddMoves(ThrowData& record, const std::vector<BallMoveData>& moves);
std::vector<BallMoveData> MovesOf(const ThrowData& record, int round, int throwIndex);

// A throw's record as it is sent, in both kinds of matches. Await it: it is made in the background.
template <class Record> auto TextOf(std::shared_ptr<const Record> record) {
    const auto pack = [](const auto& thrown) { return engine::ToBase64(GameUtil::PackThrowData(*thrown)); };
    return Util::ExecuteInBackground(pack, std::move(record));
}

}
