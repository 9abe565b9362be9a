#include "engine/net/DirectTransport.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/scene/World.h"

namespace engine {

namespace {

HttpReply Broken(std::string error) { return {.isNetworkError = true, .error = std::move(error)}; }

std::string Garbled(std::string text) {
    for (std::size_t i = 5; i < text.size(); i += 7) text[i] = text[i] == 'x' ? 'y' : 'x';
    return text;
}

}

// The game's end of a websocket.
class DirectTransport::Connection final : public Socket {
public:
    Connection(DirectTransport& transport, SocketEvents events)
        : transport(&transport), id(++transport.lastSocket), events(std::move(events)) {
        transport.connections[id] = this;
    }
    ~Connection() override {
        if (!transport) return;
        transport->connections.erase(id);
        if (isOpen)
            transport->Later(0, [transport = transport, id = id] {
                if (transport->server.closed) transport->server.closed(id);
            });
    }
    bool IsOpen() const override { return isOpen; }
    void Send(std::string text) override {
        if (!isOpen) return;
        transport->Later(0, [transport = transport, id = id, text = std::move(text)] {
            if (transport->server.received) transport->server.received(id, text);
        });
    }
    void End(const std::string& reason) {
        isOpen = false;
        const auto closed = std::exchange(events.closed, {});
        if (closed) closed(reason); // may destroy this
    }

    DirectTransport* transport; // null once that has gone; it isn't open then
    const SocketId id;
    SocketEvents events;
    bool isOpen = false;
    double lastArrival = 0; // when the last frame on its way is due
};

void DirectTransport::StepInEachFrame() {
    static std::once_flag once;
    std::call_once(once, [] {
        World::AddStep(Phase::Events, "direct transport", [] {
            if (InUse()) InUse()->Step();
        });
    });
}

DirectTransport::DirectTransport(DirectServer server) : server(std::move(server)) {
    StepInEachFrame();
    if (InUse()) throw Fault("there is a DirectTransport already");
    replacement = this;
    lastTrouble = kNever;
}

DirectTransport::~DirectTransport() {
    for (auto& [id, connection] : connections) {
        connection->isOpen = false;
        connection->transport = nullptr;
    }
    replacement = nullptr;
}

void DirectTransport::Later(double seconds, std::function<void()> event) {
    events.emplace(Clock::RealTime() + seconds, std::move(event));
}

void DirectTransport::Step() {
    if (server.step) RunGuarded("direct transport", server.step);
    // The server or an event may destroy this.
    while (InUse() == this && !events.empty() && events.begin()->first <= Clock::RealTime()) {
        auto event = events.extract(events.begin());
        RunGuarded("direct transport", event.mapped());
    }
}

bool DirectTransport::IsAnswering() { return InUse() && InUse()->awaitedReplies > 0; }

void DirectTransport::SpoilNext(std::string route, Spoil how, double seconds) {
    spoils.emplace(std::move(route), Trouble{how, seconds});
}

template <class F> std::optional<DirectTransport::Trouble> DirectTransport::TakeTrouble(F&& concerns) {
    const auto found = std::ranges::find_if(spoils, [&](auto& entry) { return concerns(entry.first); });
    if (found == spoils.end()) return std::nullopt;
    const Trouble trouble = spoils.extract(found).mapped();
    if (trouble.how != Spoil::Double) lastTrouble = Clock::RealTime() + trouble.seconds;
    return trouble;
}

// ---- requests

std::shared_ptr<HttpTransfer> DirectTransport::Send(HttpRequest request, HttpDone done) {
    awaitedReplies++;
    const auto arrive = [this, done = std::move(done)](const HttpReply& reply) {
        awaitedReplies--;
        if (done) done(reply);
    };
    Later(0, [this, request = std::move(request), arrive] { Answer(request, arrive); });
    return nullptr;
}

void DirectTransport::Answer(const HttpRequest& request, const HttpDone& done) {
    if (isDown || !server.answer) {
        lastTrouble = Clock::RealTime();
        done(Broken("no connection"));
        return;
    }
    HttpReply reply = server.answer(request);
    double delay = latency;
    const auto trouble = TakeTrouble([&](auto& route) { return request.url.ends_with("/" + route); });
    if (trouble) SpoilReply(*trouble, request, reply, delay);
    if (delay <= 0)
        done(reply);
    else
        Later(delay, [reply = std::move(reply), done] { done(reply); });
}

void DirectTransport::SpoilReply(const Trouble& trouble, const HttpRequest& request, HttpReply& reply,
                                 double& delay) {
    if (trouble.how == Spoil::Double) reply = server.answer(request);
    if (trouble.how == Spoil::Garble) reply.body = Garbled(std::move(reply.body));
    if (trouble.how == Spoil::Cut) reply = Broken("the connection broke");
    if (trouble.how == Spoil::Delay) delay += trouble.seconds;
    const double patience = request.timeout > 0 ? request.timeout : 60;
    if (trouble.how == Spoil::Lose || delay > patience) {
        reply = Broken("timed out");
        delay = patience;
    }
}

// ---- sockets

std::unique_ptr<Socket> DirectTransport::Open(std::string, HttpHeaders headers, SocketEvents socketEvents) {
    auto socket = std::make_unique<Connection>(*this, std::move(socketEvents));
    Later(latency, [this, id = socket->id, headers = std::move(headers)] {
        const auto found = connections.find(id);
        if (found == connections.end()) return;
        if (isDown || !server.opened) {
            lastTrouble = Clock::RealTime();
            found->second->End("no connection");
            return;
        }
        found->second->isOpen = true;
        server.opened(id, headers); // may close it
        const auto still = connections.find(id);
        if (still == connections.end() || !still->second->isOpen) return;
        if (auto opened = still->second->events.opened) opened();
    });
    return socket;
}

void DirectTransport::SendTo(SocketId socket, std::string text) {
    const auto trouble = TakeTrouble([&](auto& word) { return text.find('"' + word + '"') != text.npos; });
    const auto happens = [&trouble](Spoil how) { return trouble && trouble->how == how; };
    if (happens(Spoil::Lose)) return;
    if (happens(Spoil::Cut)) {
        if (server.closed) Later(0, [this, socket] { server.closed(socket); });
        return Close(socket, "the connection broke");
    }
    if (happens(Spoil::Garble)) text = Garbled(std::move(text));
    const double delay = happens(Spoil::Delay) ? latency + trouble->seconds : latency;
    const int times = happens(Spoil::Double) ? 2 : 1;
    const auto connection = connections.find(socket);
    if (connection == connections.end()) return;
    double& due = connection->second->lastArrival; // a late frame holds up those behind it
    due = std::max(due, Clock::RealTime() + delay);
    for (int i = 0; i < times; i++)
        events.emplace(due, [this, socket, text] {
            const auto found = connections.find(socket);
            if (found == connections.end() || !found->second->isOpen) return;
            if (auto received = found->second->events.received) received(text); // may destroy the socket
        });
}

void DirectTransport::Close(SocketId socket, std::string reason) {
    Later(latency, [this, socket, reason = std::move(reason)] {
        const auto found = connections.find(socket);
        if (found != connections.end()) found->second->End(reason);
    });
}

}
