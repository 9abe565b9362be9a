// Two friends have agreed to play: this one reports to the match server, and the match starts once both have.
#pragma once
#include "game/api/BattleRequests.h"

namespace game {

class ChallengeStart : public engine::Entity {
public:
    // `ended` hears whether the match starts, shortly before it does; the player knows by then why not.
    void Begin(float patience, std::function<void(bool starts)> ended);
    bool IsRunning() const { return ended != nullptr; }
    void Stop();

private:
    void OnConnected(bool isOpen);
    void OnReady(EErrorCode code);
    void Fail(const std::string& message);
    void End(bool starts);

    float patience = 0; // seconds
    std::function<void(bool)> ended;
    BattleRequests::Request<FriendChallengeReadyResponseData> ready;
};

}
