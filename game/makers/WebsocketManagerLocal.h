// Tries the search for a match without the match server: one game hosts a small one for all on this machine.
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

    // Hosts the server in this game. False, and logged, when another game hosts one already.
    bool InitializeServer(int port = kPort);
    std::string Url() const; // of the server, in whichever game it is
    int Port() const { return port; }
    void EstablishConnection(); // to the server; a second call does nothing while there is one
    bool IsConnected() const { return _connect && _connect->IsOpen(); }

    // These three send something to the server. Without a connection nothing is sent.
    void OnSearchMatchRequest(const MatchSearchRequest& request);
    void OnPrepareAdjustRequest(const PrepareAdjuestRequest& request);
    void OnTestRequest(); // a wrong record, which the server must refuse

    // A search by the player of this game, with the ball and pins in use.
    static MatchSearchRequest OwnSearch(EMatchType type);

private:
    template <class T> void Send(RequestCommand command, const T& body);
    static void Receive(const std::string& frame);

    int port = kPort;
    std::unique_ptr<ServerMatchControl> control; // outlives the server
    std::unique_ptr<engine::SocketHost> _wsserver;
    std::unique_ptr<engine::Socket> _connect;
};

}
