// Two friends have agreed to play: this one reports to the match server, and the match starts once both have.
#pragma once
#include "game/api/BattleRequests.h"

namespace game {

// What ChallengeWait is opened with when the player has accepted a challenge.
struct AcceptedChallenge {};

// Why nothing comes of a challenge, in place of the window that has waited for it: a tap on what was there
// doesn't close the message unread.
void TellOfChallenge(std::string text);

class ChallengeStart : public engine::Entity {
public:
    // `ended` hears whether the match starts, shortly before it does. If not, the other one doesn't wait any
    // more, and the player is told why right after that.
    void Begin(float patience, std::function<void(bool starts)> ended);
    bool IsRunning() const { return ended != nullptr; }
    bool IsWaiting() const { return IsRunning() && !isMet; } // for the other one: it can still be stopped
    void Stop();

private:
    void Connect();
    void OnConnected(bool isOpen);
    void OnReady(EErrorCode code);
    void Fail(const std::string& message);
    void End(bool starts);

    std::string match;
    double until = 0;                    // it waits for the line and the other one
    bool isMet = false;                  // both are there
    std::shared_ptr<void> quiet, awaits; // meanwhile
    std::function<void(bool)> ended;
    BattleRequests::Request<FriendChallengeReadyResponseData> ready;
};

}
