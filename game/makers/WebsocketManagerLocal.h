// Tries the search for a match without the real match server: one game hosts a small one on this machine, and
// every game here can search there.
#pragma once
#include "common/wire/MatchTestFrames.h"
#include "engine/net/SocketHost.h"
#include "engine/net/Transport.h"

namespace game {

class ServerMatchControl;

class WebsocketManagerLocal {
public:
    static constexpr int kPort = 4649;
    static constexpr const char* SERVICE_PATH = "/PVP";

    WebsocketManagerLocal();
    ~WebsocketManagerLocal();

    bool InitializeServer(int port = kPort); // false, and logged, when another game hosts already
    std::string Url() const;
    int Port() const { return port; }
    void EstablishConnection();
    bool IsConnected() const { return _connect && _connect->IsOpen(); }

    // Dropped without a connection.
    void OnSearchMatchRequest(const MatchSearchRequest& request);
    void OnPrepareAdjustRequest(const PrepareAdjuestRequest& request);
    void OnTestRequest(); // one that the server must refuse

    static MatchSearchRequest OwnSearch(EMatchType type); // of the player with the ball and pins in use

private:
    template <class T> void Send(RequestCommand command, const T& body);
    static void Receive(const std::string& frame);

    int port = kPort;
    std::unique_ptr<ServerMatchControl> control; // outlives the server
    std::unique_ptr<engine::SocketHost> _wsserver;
    std::unique_ptr<engine::Socket> _connect;
};

}
