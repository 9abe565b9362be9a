// The test play: makers throw here without an end, by numbers instead of a gesture, to tune throws and
// layouts of pins. Its window has the numbers, and EquipDataKeeper::testModel has ball and pins.
//
// Pins stand by a built-in layout, which the numbers choose, or by one that makers have made (PinPos of
// testModel), which goes first.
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
    static constexpr int kMostPins = 100;
    // Balls and pins weigh what the numbers say, not their equipment. Set by the window, until the play ends.
    static inline bool isFree = false;
    static inline std::optional<BowlingPlayDataConfiguration> numbers; // of the last test play, for the next

    // Where a pin of the chosen layout stands; nothing when it has no such pin.
    std::optional<engine::Vec3> ParsePinPos(int index) const;
    engine::Task OnChangePinPos(); // puts as many pins on the lane as the makers' layout has
    // The aim line of the throw as it will be, with what the pointer adds, beside the one that players see.
    void PreviewRealBallArc();
    void HideRealBallArc();

    void CheckThrowResult() override {} // nothing counts
    void DisplayThrowResult() override {}
    // Saves a throw that has hit a pin as "StrikeData.txt" in the player's folder, as the tutorial has them.
    void KeepRecord(const TutorialStrikeData& seen) override;
    void Dispose() override;

    bool isSignedIn = true; // otherwise the way out of the test play leads to the sign-in window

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

    std::vector<engine::Vec3> PinsPosition;    // the spots of a grid, which the built-in layouts refer to
    std::optional<PinSolution> CurPinSolution; // the built-in layout
    std::optional<BowlingPlayDataConfiguration> usual; // the numbers of all other plays, until this one ends
    engine::Handle<engine::LineRenderer> realArc;
};

}
