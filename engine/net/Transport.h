// Carries the game's requests and websockets: over the network or, while there is one, through a
// DirectTransport. Everything is called, and calls back, on the main thread between the steps of a frame.
#pragma once
#include "engine/net/Http.h"

namespace engine {

struct SocketEvents {
    std::function<void()> opened = {};
    std::function<void(std::string text)> received = {};
    std::function<void(const std::string& reason)> closed = {}; // once, also when it never opened
};

// The game's end of a websocket. It closes when it is destroyed, which takes no time and calls nothing back.
class Socket {
public:
    virtual ~Socket() = default;
    virtual bool IsOpen() const = 0;
    virtual void Send(std::string text) = 0;                              // dropped while it isn't open
    virtual void SendBytes(std::string bytes) { Send(std::move(bytes)); } // as a binary frame
};

class Transport {
public:
    virtual ~Transport() = default;
    // Gives the transfer, for its progress, or null where nothing tells of that.
    virtual std::shared_ptr<HttpTransfer> Send(HttpRequest request, HttpDone done) = 0;
    // `url` begins with "ws:" or "wss:"; certificates are verified.
    virtual std::unique_ptr<Socket> Open(std::string url, HttpHeaders headers, SocketEvents events) = 0;

    static Transport& Current();

protected:
    static inline Transport* replacement = nullptr; // of the network, while it exists
};

}
