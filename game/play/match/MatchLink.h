// Holds a match together while connections come and go: asks the player, connects anew, and sends again
// whatever still waits for an answer.
#pragma once
#include "engine/base/Event.h"
#include "game/api/BattleRequests.h"

namespace game {

class NewMatchPlay;

class MatchLink : public engine::Entity {
public:
    explicit MatchLink(NewMatchPlay& match) : match(match) {}

    void Start(); // from now on it watches the connection
    void Stop();  // nobody is asked any more

    // Until it is answered, or for ever. Whoever holds the request decides how long it matters.
    void Send(const std::shared_ptr<IBattleRequest>& request, float interval);
    void SendUntilManualAbort(const std::shared_ptr<IBattleRequest>& request, float interval);

    void MatchPlayError(IBattleRequest* request); // timed out; null: something else never came
    void TryReconnect(bool playOnAtOnce);         // else once the server has told how the match stands

    bool paused = false; // the states of a throw wait; their clock doesn't

private:
    void Watch(const std::shared_ptr<IBattleRequest>& request);
    void ConnectionLost();
    void Ask(const std::string& text, bool playOnAtOnce);
    void OnReconnect(bool isOpen, bool playOnAtOnce);
    void SyncMatchDataRequest();

    NewMatchPlay& match;
    bool isWatching = false, showingNetError = false;
    std::vector<std::weak_ptr<IBattleRequest>> waiting;
    std::vector<std::shared_ptr<IBattleRequest>> timedOut; // nobody else may hold them
    BattleRequests::Request<SyncMatchDataResponseData> syncRequest;
    std::shared_ptr<void> reconnecting;
    engine::Connection connectionError;
};

}
