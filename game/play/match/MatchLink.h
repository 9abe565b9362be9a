// Holds a match together while connections come and go: connects anew, sends again whatever still waits for
// an answer, and tells the player when that takes long.
#pragma once
#include "engine/base/Event.h"
#include "game/api/BattleRequests.h"

namespace game {

class NewMatchPlay;

class MatchLink : public engine::Entity {
public:
    explicit MatchLink(NewMatchPlay& match) : match(match) {}

    void Start();  // from now on it watches the connection
    void Update(); // each frame
    void Stop();   // nobody is asked any more

    // Until it is answered, or for ever. Whoever holds the request decides how long it matters.
    void Send(const std::shared_ptr<IBattleRequest>& request, float interval);
    void SendUntilManualAbort(const std::shared_ptr<IBattleRequest>& request, float interval);

    void AskForTurn(); // how far the server is with it; until it has told, the match is paused
    void MatchPlayError(IBattleRequest* request); // timed out; null: something else never came

    bool paused = false; // the states of a throw wait; their clock doesn't
    bool isOpponentAway = false;
    bool mayLeave = false; // at no cost, since the opponent lets the player wait

private:
    void Watch(const std::shared_ptr<IBattleRequest>& request);
    void ConnectionLost();
    void HoldUp(const std::string& why);
    void Connect();
    void OnConnected(bool isOpen);
    void SyncMatchDataRequest();
    void Settle();
    void Ask();

    NewMatchPlay& match;
    bool isWatching = false, isAsking = false;
    bool isSynced = true;           // the server has told how the match stands
    bool isStuck = false;           // something has timed out on two connections
    std::string trouble;            // what the player is told of it; empty while all is well
    double asksAt = 0, triesAt = 0; // on the real-time clock
    std::vector<std::weak_ptr<IBattleRequest>> waiting;
    std::vector<std::shared_ptr<IBattleRequest>> timedOut; // nobody else may hold them
    BattleRequests::Request<SyncMatchDataResponseData> syncRequest;
    std::shared_ptr<void> loading;
    engine::Connection connectionError;
};

}
