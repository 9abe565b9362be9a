// The record of a throw in a match over HTTP. Games show it to the opponent from the choice of the ball on,
// with all that the player did while aiming. In other matches that is sent at once, and the record
// (PlaybackData) only begins with the throw.
#pragma once
#include "common/lane/ThrowRecords.h"
#include "common/records/CommonRecords.h"

namespace game {

// A part of the aiming: until the throw, or until the player takes another ball.
struct AdjustData {
    std::vector<TimeStampParam<float>> ballAdjustData; // the ball's place across the lane
    std::optional<TimeStampParam<ChooseBowlingParam>> ballChangeData;
};

// The player has chosen a ball.
struct ChooseData {
    int chooseIndex = 0; // its place in the player's list
    float chooseTime = 0;
};

class ThrowData : public ThrowCourse {
public:
    float roundEnterElapsedTime = 0;      // how much of the turn was over when the game came to it
    std::optional<EquipItem> ball, pin;   // with which it was thrown
    std::vector<int> chooseBallIndexList; // the balls that the player could choose from
    // By these two, the aiming is shown: which balls were chosen, and what was done with each.
    std::vector<ChooseData> chooseDataList;
    std::vector<AdjustData> adjustDataList;

    // ---- sent too, but nothing reads these

    int chooseIndex = 0; // the last choice
    float chooseTime = 0;
    std::vector<TimeStampParam<float>> ballAdjustData; // these two stay empty
    std::vector<TimeStampParam<ChooseBowlingParam>> ballChangeData;

    // Where the ball was across the lane at the time `t`; nothing without samples.
    static std::optional<float> SampleBallHorizonPos(const std::vector<TimeStampParam<float>>& samples,
                                                     float t);
};
std::string ToString(const ThrowData& data); // for the log
// These keep what both records have: the throw, and all that follows.
ThrowData ToThrowData(const PlaybackData& playback);
PlaybackData ToPlayback(const ThrowData& data);

// What is known of the opponent's throws 1 to 3 in a round. Unused: games keep RoundPlaybackData.
class RoundThrowData {
public:
    struct Throw {
        std::optional<ThrowData> data;
        int pinStatus = 0;     // a mask of the fallen pins, as the server tells it: it may come before `data`
        bool received = false; // all of this is known
        bool timeout = false;  // the turn has ended without a throw
        float finishTime = -1;
    };

    void Clear() { throws = {}; }
    Throw& At(int throwIndex) { return throws.at(throwIndex - 1); } // throws when there is no such throw
    // With any other number, these do nothing or return 0.
    void SetThrowPinStatus(int throwIndex, int mask);
    int GetThrowPinStatus(int throwIndex) const;
    bool IsPinHit(int throwIndex, int pin) const;
    int GetThrowScore(int throwIndex) const;

private:
    bool Has(int throwIndex) const { return throwIndex >= 1 && throwIndex <= std::ssize(throws); }
    std::array<Throw, 3> throws;
};

}
