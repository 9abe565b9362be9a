// Holds an online match together while connections come and go. All requests of the match go through it.
//
// When the connection is lost, or a request isn't answered, the match is held up. This then makes a new
// connection, on which whatever still waits for an answer is sent again, and asks the server how the match
// stands. With that answer the match goes on. If it takes long, the player is told, and may sign in anew.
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
    void Stop();   // the match is over: all requests end

    // Sends it again each `interval` seconds, until it is answered.
    void Send(const std::shared_ptr<IBattleRequest>& request, float interval);
    // The same until whoever holds the request aborts it, whatever is answered.
    void SendUntilManualAbort(const std::shared_ptr<IBattleRequest>& request, float interval);

    void AskForTurn(); // holds the match up until the server has told how far it is with the turn
    void MatchPlayError(IBattleRequest* request); // it has timed out; null: something else hasn't come

    // The states of a throw don't go on, but the turn's clock does.
    bool IsPaused() const { return hold != Hold::None || isStopped; }
    void SetStopped(bool stopped) { isStopped = stopped; } // by a message: no answer lets the match go on

    bool isOpponentAway = false; // the opponent's game has lost its connection
    bool mayLeave = false;       // at no cost, since the opponent has let the player wait

private:
    void Watch(const std::shared_ptr<IBattleRequest>& request);
    void ConnectionLost();
    void HoldUp(const std::string& why);
    void Connect();
    void OnConnected(bool isOpen);
    void SyncMatchDataRequest(); // asks how the match stands
    void OnSynced(EErrorCode code, const std::optional<SyncMatchDataResponseData>& data);
    void Settle(); // the trouble is over
    void AskPlayer();
    void Retry();

    NewMatchPlay& match; // which owns this

    bool isWatching = false; // between Start and Stop
    bool isStopped = false;
    enum class Hold { // what the match waits for
        None,
        Answer, // how far the turn is. An error in place of it ends the match.
        Line    // a connection on which the server tells how the match stands
    };
    Hold hold = Hold::None;
    struct Trouble {          // from HoldUp to Settle
        std::string text;     // what the player is told of it
        double asksAt = 0;    // when the player is asked, on the real-time clock
        double triesAt = 0;   // when the next connection is tried
        bool isStuck = false; // something has timed out on two connections
    };
    std::optional<Trouble> trouble;
    bool isAsking = false; // the question to the player is open, which closes soon after the trouble
    // ---- the requests
    std::vector<std::weak_ptr<IBattleRequest>> waiting;    // all that were sent, some of them answered
    std::vector<std::shared_ptr<IBattleRequest>> timedOut; // kept, since nobody else may hold them
    BattleRequests::Request<SyncMatchDataResponseData> syncRequest;
    std::shared_ptr<void> loading; // covers the screen after the player has chosen to try again
    engine::Connection connectionError;
};

}
