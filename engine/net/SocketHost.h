// A websocket server for other programs on this machine, on a thread of its own. Tests and tools run one.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

// Answers one connection. Called on the server's thread; what it throws is logged and ends nothing.
class SocketService {
public:
    virtual ~SocketService() = default;
    virtual void OnMessage(std::string_view data) = 0;
    virtual void OnClose(const std::string& /*reason*/) {}
};

struct SocketHostOptions {
    int port = 0; // 0: any
    std::string path = "/";
    std::size_t largestMessage = 64 << 10; // who sends more is closed
    int mostConnections = 16;              // further ones are refused
};

class SocketHost {
public:
    using SendBytes = std::function<void(std::string bytes)>; // any thread, as long as the host lives
    using MakeService = std::function<std::shared_ptr<SocketService>(SendBytes send)>; // for each connection

    SocketHost(SocketHostOptions options, MakeService service); // throws when the port is taken
    ~SocketHost();
    int Port() const;

private:
    struct State;
    std::unique_ptr<State> state;
};

}
