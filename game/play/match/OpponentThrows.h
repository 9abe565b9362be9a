// What the match server tells of the opponent's throws. They may come from a program of the opponent's own:
// what can't be is ignored, and what is beyond all bounds is brought within them.
#pragma once
#include "common/lane/RoundPlaybackData.h"

namespace game {

struct ResponseWrapper;
struct ThrowDataResponse;

class OpponentThrows {
public:
    void Reset(int totalRound) { rounds.assign(totalRound, {}); }
    void ClearLastRound() { rounds.back() = {}; } // it is played again
    RoundPlaybackData::Throw& At(int round, int throwIndex) { return rounds.at(round - 1).At(throwIndex); }

    void Take(const ResponseWrapper& message); // others change nothing
    // All at once, as it comes over HTTP.
    void Take(int round, int throwIndex, const ThrowDataResponse& data);

private:
    RoundPlaybackData::Throw* Find(int round, int throwIndex);
    void TakeOperations(const BallOperationResponseData& data);
    void TakeThrow(const RemoteThrowResponseData& data);
    void TakeRecord(const TransmitThrowDataResponseData& data, const std::string& record);
    static void Keep(RoundPlaybackData::Throw& thrown, std::optional<PlaybackData> playback, int pins);

    std::vector<RoundPlaybackData> rounds;
};

}
