// The daily challenge: one throw at a time, each begun in its window and counted by the server.
#pragma once
#include "game/play/SinglePlay.h"

namespace game {

class ActivityBattle;

class BowlingChallengePlay : public SinglePlay {
public:
    void Update();
    void BeginPlayAfterPay(); // the server has granted a try
    void Replay();            // back to the window that begins the next one

    void CheckThrowResult() override;
    void ShowVelocity(float kmh, float ratio) override;

protected:
    void PrepareData() override;
    LaneSetup DescribeLane() const override;
    void OnSceneLoadedSetup() override;
    void BeginPlay() override;
    void NewRound() override;
    void EndThrowLogic() override;
    void PlayFinish() override;

private:
    void UploadResult();

    engine::Handle<ActivityBattle> activityBattleUI;
    float untilStart = 0; // seconds; 0: no start is due
};

}
