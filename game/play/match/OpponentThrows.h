// Keeps what the server tells of the opponent's throws in an online match. It may come from a program of the
// opponent's own. So what can't be is ignored, and numbers beyond all bounds are brought within them.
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

    void Take(const ResponseWrapper& message); // any message; those about something else change nothing
    // A whole throw at once, as the older match gets it.
    void Take(int round, int throwIndex, const ThrowDataResponse& data);

private:
    RoundPlaybackData::Throw* Find(int round, int throwIndex); // null if there can't be such a throw
    void TakeOperations(const BallOperationResponseData& data);
    void TakeThrow(const RemoteThrowResponseData& data);
    void TakeRecord(const TransmitThrowDataResponseData& data, const std::string& record);
    // `pins`: a mask of those that the server counts as fallen.
    static void Keep(RoundPlaybackData::Throw& thrown, std::optional<PlaybackData> playback, int pins);

    std::vector<RoundPlaybackData> rounds;
};

}
