// The daily challenge: one throw at a time, each begun in its window and counted by the server.
#pragma once
#include "game/play/ActivityPlay.h"

namespace game {

class BowlingChallengePlay final : public ActivityPlay {
public:
    BowlingChallengePlay() : ActivityPlay(Preferences::isChallengeUnthrown) {}
    void BeginPlayAfterPay(); // the server has granted a try
    void Replay();            // back to the window that begins the next one
    void Leave() override { Replay(); }

    void CheckThrowResult() override;

private:
    void PrepareData() override;
    LaneSetup DescribeLane() const override;
    void OnSceneLoadedSetup() override;
    void BeginPlay() override;
    void PrepareRound() override;
    bool IsRoundFinish() const override { return true; }
    void PlayFinish() override;
    IRequest* AskForTries(NetworkManager::Callback<> callback) override;

    void UploadResult();
};

}
