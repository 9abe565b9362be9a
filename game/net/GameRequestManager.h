// The connection to the match server, with the requests that wait on it: those without an answer go out, in
// their order, as soon as there is a new one. In the lobby a lost one is made again by itself; elsewhere
// whoever needs it does so.
#pragma once
#include "engine/base/Event.h"
#include "engine/net/Transport.h"
#include "game/core/service/Module.h"
#include "game/net/BattleRequest.h"

#include <deque>

namespace game {

class GameRequestManager : public engine::Entity {
public:
    // Calls back with whether it is open, once that is known. One that is lost is made anew. ConnectionError
    // and OnConnectionOpen tell everybody.
    void EstablishConnection(std::function<void(bool)> callback = {});
    // A new one in any case: one that nobody has used for a while may be lost without a word.
    void Reconnect(std::function<void(bool)> callback = {});
    void Disconnect();           // requests wait for the next connection
    void InitiativeDisConnect(); // and are aborted
    void Dispose() { Disconnect(); }

    bool connectionAlive() const { return socket && !isLost; } // open, or soon
    bool IsConnectOpen() const { return socket && socket->IsOpen(); }
    bool IsMoving() const; // opens or carries something, however slowly; else it may be lost
    void SetRetryConnect(bool byCaller) { retriesCaller = byCaller; } // true: not by itself

    // Every frame, before the request that it answers hears of it.
    engine::Event<const ResponseWrapper&> onMessage;

    template <class Record> void SendData(EMessageType type, const Record& data) { // without an answer
        SendOnce(type, MatchPayload(data));
    }
    void Update();

private:
    friend class IBattleRequest;
    void Connect();
    void SendGameRequest(std::shared_ptr<IBattleRequest> request);
    void SendOnce(EMessageType type, const std::string& data);
    void OnClosed(const std::string& reason);
    void UpdateRequests();
    void TellErrors();
    void RetryInLobby();
    void EndAttempt();
    void SendWaiting();
    void Receive(const std::string& text);

    std::unique_ptr<engine::Socket> socket;
    std::vector<std::shared_ptr<IBattleRequest>> requests;
    std::deque<std::string> received;
    std::vector<std::function<void(bool)>> connected; // who waits for it
    bool isConnecting = false;                        // nobody has been told yet how the attempt ended
    bool hasEnded = false;                            // the attempt, well or not
    bool isLost = false, retriesCaller = false;
    int errors = 0;
    float lostTime = 0; // spent in the lobby since
    double heardAt = 0; // in real time; also when it was begun
};

inline GameRequestManager& MatchConnection() { return *Module<GameRequestManager>::Instance(); }

}
