#include "game/play/match/ThrowMoves.h"

namespace game {

void AddMoves(ThrowData& record, const std::vector<BallMoveData>& moves) {
    AdjustData aim; // since a ball was chosen, until it is put back, as it has to be before the next
    for (const BallMoveData& move : moves) {
        if (move.type == EBallMoveType::Choose) {
            const auto ball = std::ranges::find(record.chooseBallIndexList, move.ballIndex);
            const bool isThere = ball != record.chooseBallIndexList.end(); // always: only those were offered
            record.chooseIndex = isThere ? int(ball - record.chooseBallIndexList.begin()) : 0;
            record.chooseTime = move.time;
            record.chooseDataList.push_back({record.chooseIndex, move.time});
        } else if (move.type == EBallMoveType::Move) {
            aim.ballAdjustData.push_back({move.posX, move.time});
        } else if (move.type == EBallMoveType::Switch) {
            const float begun = aim.ballAdjustData.empty() ? move.time : aim.ballAdjustData.front().t;
            aim.ballChangeData = {{.deltaTime = move.time - begun}, move.time};
            record.adjustDataList.push_back(std::exchange(aim, {}));
        }
    }
    record.adjustDataList.push_back(std::move(aim));
}

std::vector<BallMoveData> MovesOf(const ThrowData& record, int round, int throwIndex) {
    std::vector<BallMoveData> moves;
    int ball = 0;
    const auto add = [&](EBallMoveType type, float time, float across = 0) {
        moves.push_back({.type = type,
                         .ballIndex = ball,
                         .time = time,
                         .posX = across,
                         .roundIndex = round,
                         .throwIndex = throwIndex});
    };
    for (std::size_t i = 0; i < record.chooseDataList.size(); i++) {
        const auto& [place, time] = record.chooseDataList[i];
        if (place >= 0 && place < int(record.chooseBallIndexList.size()))
            ball = record.chooseBallIndexList[std::size_t(place)];
        add(EBallMoveType::Choose, time);
        if (i >= record.adjustDataList.size()) break;
        const AdjustData& aim = record.adjustDataList[i]; // what was done with that ball
        for (const auto& [across, moment] : aim.ballAdjustData) add(EBallMoveType::Move, moment, across);
        if (aim.ballChangeData) add(EBallMoveType::Switch, aim.ballChangeData->t);
    }
    return moves;
}

}
