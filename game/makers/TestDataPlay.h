// Makers throw here without an end, by numbers instead of a gesture: to tune throws and layouts of pins.
#pragma once
#include "common/lane/PinSpots.h"
#include "common/lane/ThrowTuning.h"
#include "game/play/SoloPlay.h"

namespace engine {
class LineRenderer;
}

namespace game {

class TestDataPlay final : public SoloPlay {
public:
    static constexpr engine::Vec3 kLayoutOrigin{0, 0, 10.9f}; // what the layouts' realPos count from
    static constexpr int kMostPins = 100;

    std::optional<engine::Vec3> ParsePinPos(int index) const;
    engine::Task OnChangePinPos();      // as many pins as the chosen layout has, standing there
    void CheckThrowResult() override {} // nothing counts
    void DisplayThrowResult() override {}
    // As "StrikeData.txt" in the player's folder, in the form of the tutorial's strikes.
    void KeepRecord(const TutorialStrikeData& seen) override;
    void PreviewRealBallArc(); // with what the pointer adds to the throw
    void HideRealBallArc();
    void Dispose() override;

    bool isSignedIn = true; // else the way out leads to signing in

private:
    void PrepareData() override;
    LaneSetup DescribeLane() const override;
    void OnSceneLoadedSetup() override;
    void BeginPlay() override;
    void NewRound() override;
    void NewThrow() override;
    bool IsRoundFinish() const override { return currentThrow >= 2; }
    bool IsLastRound() const override { return false; }
    void PlayFinish() override {}
    void ResetTestPins();

    std::vector<engine::Vec3> PinsPosition; // of the grid that the built-in layouts refer to
    std::optional<PinSolution> CurPinSolution;
    std::optional<BowlingPlayDataConfiguration> usual; // the numbers of all other plays
    engine::Handle<engine::LineRenderer> realArc;
};

}
