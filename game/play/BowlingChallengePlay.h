// The daily challenge: one throw at pins that stand otherwise each day. Each try is begun in the window
// BowlingChallenge over the lane, and its result is counted by the server.
#pragma once
#include "game/play/ActivityPlay.h"

namespace game {

class BowlingChallengePlay final : public ActivityPlay {
public:
    BowlingChallengePlay() : ActivityPlay(Preferences::isChallengeUnthrown) {}
    void BeginPlayAfterPay();           // the server has granted a try
    void Replay();                      // ends the try, and shows the window that begins the next one
    void Leave() override { Replay(); } // leaving the try, not the challenge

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

    void UploadResult(int score);
};

}
