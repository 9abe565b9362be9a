// The connection to the match server, and the requests that go over it. Those that wait for an answer are
// sent again on each new connection, in their order. When it is lost in the lobby, this makes a new one by
// itself. Elsewhere, whoever needs it calls Reconnect.
#pragma once
#include "engine/base/Event.h"
#include "engine/net/Transport.h"
#include "game/core/service/Module.h"
#include "game/net/BattleRequest.h"

#include <deque>

namespace game {

class GameRequestManager : public engine::Entity {
public:
    // Makes a connection, unless there is one that works, and calls back with whether it is open. Each
    // attempt also ends with the signal OnConnectionOpen, open or not, and each loss raises ConnectionError.
    void EstablishConnection(std::function<void(bool)> callback = {});
    // A new one in any case: one that nobody has used for a while may be lost without a word.
    void Reconnect(std::function<void(bool)> callback = {});
    void Disconnect(); // requests wait for the next connection; who waits for this one isn't called back
    void InitiativeDisConnect(); // requests are aborted
    void Dispose() { Disconnect(); }

    bool connectionAlive() const { return state == State::Connecting || state == State::Open; }
    bool IsConnectOpen() const { return socket && socket->IsOpen(); }
    // Something has arrived lately, or a slow line may still be carrying a request.
    bool SeemsToWork() const;
    void SetRetryConnect(bool byCaller) { isRetriedByCaller = byCaller; } // true: never by itself

    // Each message from the server, before the request that it answers gets it.
    engine::Event<const ResponseWrapper&> onMessage;

    // For what needs no answer. It is lost if there is no connection.
    template <class Record> void SendData(EMessageType type, const Record& data) {
        SendOnce(type, MatchPayload(data));
    }
    void Update(); // each frame

private:
    friend class IBattleRequest;
    void Connect();
    void SendGameRequest(std::shared_ptr<IBattleRequest> request);
    void SendOnce(EMessageType type, const std::string& data);
    void OnOpened();
    void OnClosed(const std::string& reason);

    void UpdateRequests();
    void TellLoss();
    void RetryInLobby();
    void TellHowAttemptEnded();
    void ReadReceived();
    void Read(const std::string& text);
    void CloseIfFlooded();

    enum class State { None, Connecting, Open, Lost } state = State::None;
    // An attempt to connect ends between two frames, open or lost; the next Update tells.
    bool isEndUntold = false, isLossUntold = false;
    std::vector<std::function<void(bool)>> connected; // who waits for that
    std::unique_ptr<engine::Socket> socket;           // null before Connect and after Disconnect
    std::vector<std::shared_ptr<IBattleRequest>> requests;
    std::deque<std::string> received; // not read yet; it counts also after a Disconnect
    bool isRetriedByCaller = false;   // see SetRetryConnect
    float secondsSinceLost = 0;       // only those in the lobby count
    double heardAt = 0;               // when something arrived or an attempt began or ended, in real time
};

inline GameRequestManager& MatchConnection() { return *Module<GameRequestManager>::Instance(); }

}
