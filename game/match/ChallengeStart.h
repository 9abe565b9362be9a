// Two players have agreed to play, by a challenge or for another match after one. Each game now reports to
// the match server. As soon as both have, the match starts.
#pragma once
#include "engine/scene/Task.h"
#include "game/api/BattleRequests.h"

namespace game {

// What ChallengeWait is opened with when the player has accepted a challenge.
struct AcceptedChallenge {};

// Says why there will be no match. The message takes the place of the window that has waited for it: a tap
// that was meant for that doesn't close it unread.
void TellOfChallenge(std::string text);

class ChallengeStart : public engine::Entity {
public:
    // Waits for the other player for so many seconds. `ended` is called with whether the match starts:
    // shortly before it does, or else right before the player is told why not.
    void Begin(float seconds, std::function<void(bool starts)> ended);
    bool IsRunning() const { return stage != Stage::Ended; }
    bool IsWaiting() const { return stage == Stage::Waiting; } // then it can still be stopped
    void Stop(); // tells the other player, and doesn't call `ended`

private:
    void Connect();
    void OnConnected(bool isOpen);
    void OnReady(EErrorCode code);
    void Fail(const std::string& message);
    void End(bool starts);

    engine::TaskHandle connectingAgain; // after a pause
    std::string match;
    double givesUpAt = 0; // on the game's clock
    enum class Stage { Ended, Waiting, Starting } stage{};
    std::shared_ptr<void> quiet, awaitingOpponent; // held while this runs; see KeepQuiet and AwaitOpponent
    std::function<void(bool)> ended;
    BattleRequests::Request<FriendChallengeReadyResponseData> ready;
};

}
