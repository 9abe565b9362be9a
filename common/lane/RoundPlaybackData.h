// What is known of one player's throws in a round of an online match.
#pragma once
#include "common/lane/ThrowRecords.h"
#include "common/records/MatchFrames.h"

namespace game {

class RoundPlaybackData {
public:
    struct Throw {
        std::vector<BallMoveData> ballMoveDataList;
        std::vector<int> chooseBallIndexList;
        bool throwReceived = false; // what follows is known
        bool timeout = false;       // the turn's end has thrown it
        float releaseTime = 0, throwTime = 0;
        XVector3 throwPos;
        ThrowParam throwParam;
        std::optional<PlaybackData> playbackData; // comes later than the throw
        bool isRecordBad = false;                 // of it, only the pins are known
    };

    Throw& At(int throwIndex) { return throws.at(throwIndex - 1); } // from 1 to 3
    const Throw& At(int throwIndex) const { return throws.at(throwIndex - 1); }

private:
    std::array<Throw, 3> throws;
};

}
