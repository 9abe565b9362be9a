// What a game knows of one player's throws in a round of an online match. It arrives bit by bit: how the
// player aims, then the throw, then the record of what fell.
#pragma once
#include "common/lane/ThrowRecords.h"
#include "common/records/MatchFrames.h"

namespace game {

class RoundPlaybackData {
public:
    struct Throw {
        std::vector<BallMoveData> ballMoveDataList;
        std::vector<int> chooseBallIndexList; // the balls that the player can choose from

        bool throwReceived = false; // what follows, up to `throwParam`, is known
        bool timeout = false;       // the turn has ended without a throw
        float releaseTime = 0, throwTime = 0;
        XVector3 throwPos;
        ThrowParam throwParam;

        std::optional<PlaybackData> playbackData;
        bool isRecordBad = false; // the record can't be shown: only the fallen pins in it are right
    };

    Throw& At(int throwIndex) { return throws.at(throwIndex - 1); } // from 1 to 3
    const Throw& At(int throwIndex) const { return throws.at(throwIndex - 1); }

private:
    std::array<Throw, 3> throws;
};

}
