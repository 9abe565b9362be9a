// A fun mode: its rounds and its result are those of the player's league, and it leads back to its windows.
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
    virtual int Score() const { return scores.totalScore(); }
    void OnLaneFailed() override;
    IRequest* AskForTries(NetworkManager::Callback<> callback) override;

private:
    FunPlayType mode;
};

}
