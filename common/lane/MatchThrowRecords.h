// The throw of a match that is played over HTTP: with the choice of the ball and the aiming before it.
#pragma once
#include "common/lane/ThrowRecords.h"
#include "common/records/CommonRecords.h"

namespace game {

// One phase of aiming, ended by the throw or by a change of the ball.
struct AdjustData {
    std::vector<TimeStampParam<float>> ballAdjustData; // the ball's place across the lane
    std::optional<TimeStampParam<ChooseBowlingParam>> ballChangeData;
};

struct ChooseData {
    int chooseIndex = 0; // slot of the rack
    float chooseTime = 0;
};

class ThrowData : public PinResult, public BallPath {
public:
    float roundEnterElapsedTime = 0;
    float releaseTime = -1;
    float throwTime = -1;
    float velocityX = 0;
    float veloctyZ = 0;
    float acceleration = 0;
    XVector2 stickRatio;
    std::array<PinMovement, kPinCount> pinMovementData;
    float enterGutterTime = -1;
    std::vector<TimeStampParam<float>> ballAdjustData;
    std::vector<TimeStampParam<ChooseBowlingParam>> ballChangeData;
    std::vector<AdjustData> adjustDataList;
    float ballRadius = 0;
    float finishTime = -1;
    std::optional<EquipItem> ball, pin;
    std::vector<int> chooseBallIndexList;
    std::vector<ChooseData> chooseDataList;
    int chooseIndex = 0;
    float chooseTime = 0;
    XVector3 ballThrowPos;

    // The ball's place across the lane; nothing without samples.
    static std::optional<float> SampleBallHorizonPos(const std::vector<TimeStampParam<float>>& samples,
                                                     float t);
};
std::string ToString(const ThrowData& data);
// From the throw on; what was done before it is only in one of them.
ThrowData ToThrowData(const PlaybackData& playback);
PlaybackData ToPlayback(const ThrowData& data);

// The opponent's round. Throws count from 1 to 3.
class RoundThrowData {
public:
    struct Throw {
        std::optional<ThrowData> data;
        int pinStatus = 0;
        bool received = false;
        bool timeout = false;
        float finishTime = -1;
    };

    void Clear() { throws = {}; }
    Throw& At(int throwIndex) { return throws.at(throwIndex - 1); }
    // A throw that can't exist has no pins.
    void SetThrowPinStatus(int throwIndex, int mask);
    int GetThrowPinStatus(int throwIndex) const;
    bool IsPinHit(int throwIndex, int pin) const;
    int GetThrowScore(int throwIndex) const;

private:
    std::array<Throw, 3> throws;
};

}
