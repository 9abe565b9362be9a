// What the fun modes (domino, drunk bowling, strike master) have in common: how many rounds there are depends
// on the player's league, the server gives the reward, and a window shows it.
#pragma once
#include "game/play/ActivityPlay.h"

namespace game {

class FunPlay : public ActivityPlay {
public:
    void Leave() override; // without a result

protected:
    explicit FunPlay(FunPlayType mode) : ActivityPlay(Preferences::isFunUnthrown), mode(mode) {}
    void PrepareData() override;
    void BeginPlay() override;
    void PlayFinish() override;
    virtual int Score() const { return scores.totalScore(); } // what the server hears
    void OnLaneFailed() override;
    IRequest* AskForTries(NetworkManager::Callback<> callback) override;

private:
    FunPlayType mode;
};

}
