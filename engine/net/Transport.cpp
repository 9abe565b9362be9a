#include "engine/net/Transport.h"

#include "engine/net/WebSocket.h"

namespace engine {

namespace {
class Network final : public Transport {
    std::shared_ptr<HttpTransfer> Send(HttpRequest request, HttpDone done) override {
        return SendHttp(std::move(request), std::move(done));
    }
    std::unique_ptr<Socket> Open(std::string url, HttpHeaders headers, SocketEvents events) override {
        constexpr std::chrono::seconds kPatience{15}; // on a slow line, an answer waits behind what is sent
        return OpenWebSocket(std::move(url), std::move(headers), std::move(events), kPatience);
    }
};
}

Transport& Transport::Current() {
    static Network network;
    return replacement ? *replacement : network;
}

}
