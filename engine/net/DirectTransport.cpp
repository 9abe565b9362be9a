#include "engine/net/DirectTransport.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/scene/World.h"

namespace engine {

namespace {

DirectTransport* inUse = nullptr;

HttpReply Broken(std::string error) { return {.isNetworkError = true, .error = std::move(error)}; }

std::string Garbled(std::string text) {
    for (std::size_t i = 5; i < text.size(); i += 7) text[i] = text[i] == 'x' ? 'y' : 'x';
    return text;
}

}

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
        if (auto closed = std::exchange(events.closed, {})) closed(reason); // may destroy this
    }

    DirectTransport* transport; // null once that has gone
    const SocketId id;
    SocketEvents events;
    bool isOpen = false;
    double lastArrival = 0;
};

DirectTransport::DirectTransport(DirectServer server) : server(std::move(server)) {
    static const bool stepping = [] {
        World::AddStep(Phase::Events, "direct transport", [] {
            if (inUse) inUse->Step();
        });
        return true;
    }();
    (void)stepping;
    if (inUse) throw Fault("there is a DirectTransport already");
    replacement = inUse = this;
    lastTrouble = kNever;
}

DirectTransport::~DirectTransport() {
    for (auto& [id, connection] : connections) {
        connection->isOpen = false;
        connection->transport = nullptr;
    }
    replacement = inUse = nullptr;
}

void DirectTransport::Later(double seconds, std::function<void()> event) {
    events.emplace(Clock::RealTime() + seconds, std::move(event));
}

void DirectTransport::Step() {
    if (server.step) RunGuarded("direct transport", server.step);
    while (!events.empty() && events.begin()->first <= Clock::RealTime()) {
        auto event = events.extract(events.begin());
        RunGuarded("direct transport", event.mapped());
        if (inUse != this) return;
    }
}

bool DirectTransport::IsAnswering() { return inUse && inUse->awaited > 0; }

void DirectTransport::SpoilNext(std::string route, Spoil how, double seconds) {
    spoils.emplace(std::move(route), Spoiled{how, seconds});
}

template <class F> std::optional<DirectTransport::Spoiled> DirectTransport::TakeSpoil(F&& concerns) {
    auto found = std::ranges::find_if(spoils, [&](auto& entry) { return concerns(entry.first); });
    if (found == spoils.end()) return {};
    const Spoiled spoil = spoils.extract(found).mapped();
    if (spoil.how != Spoil::Double) lastTrouble = Clock::RealTime() + spoil.seconds;
    return spoil;
}

std::shared_ptr<HttpTransfer> DirectTransport::Send(HttpRequest request,
                                                    std::function<void(const HttpReply&)> done) {
    awaited++;
    done = [this, done = std::move(done)](const HttpReply& reply) {
        awaited--;
        done(reply);
    };
    Later(0, [this, request = std::move(request), done = std::move(done)] {
        if (isDown || !server.answer) {
            lastTrouble = Clock::RealTime();
            return done(Broken("no connection"));
        }
        HttpReply reply = server.answer(request);
        double delay = latency;
        const auto spoil = TakeSpoil([&](auto& route) { return request.url.ends_with("/" + route); });
        if (spoil) {
            const double patience = request.timeout > 0 ? request.timeout : 60;
            if (spoil->how == Spoil::Double) reply = server.answer(request);
            if (spoil->how == Spoil::Garble) reply.body = Garbled(std::move(reply.body));
            if (spoil->how == Spoil::Cut) reply = Broken("the connection broke");
            if (spoil->how == Spoil::Delay) delay += spoil->seconds;
            if (spoil->how == Spoil::Lose || delay > patience) {
                reply = Broken("timed out");
                delay = patience;
            }
        }
        if (delay <= 0) return done(reply);
        Later(delay, [reply = std::move(reply), done] { done(reply); });
    });
    return nullptr;
}

std::unique_ptr<Socket> DirectTransport::Open(std::string, HttpHeaders headers, SocketEvents socketEvents) {
    auto socket = std::make_unique<Connection>(*this, std::move(socketEvents));
    Later(latency, [this, id = socket->id, headers = std::move(headers)] {
        auto found = connections.find(id);
        if (found == connections.end()) return;
        if (isDown || !server.opened) {
            lastTrouble = Clock::RealTime();
            return found->second->End("no connection");
        }
        found->second->isOpen = true;
        server.opened(id, headers);
        if (auto still = connections.find(id); still != connections.end() && still->second->isOpen)
            if (auto opened = still->second->events.opened) opened();
    });
    return socket;
}

void DirectTransport::SendTo(SocketId socket, std::string text) {
    double delay = latency;
    int times = 1;
    if (auto spoil = TakeSpoil([&](auto& word) { return text.find('"' + word + '"') != text.npos; })) {
        if (spoil->how == Spoil::Lose) return;
        if (spoil->how == Spoil::Cut) {
            if (server.closed) Later(0, [this, socket] { server.closed(socket); });
            return Close(socket, "the connection broke");
        }
        if (spoil->how == Spoil::Delay) delay += spoil->seconds;
        if (spoil->how == Spoil::Double) times = 2;
        if (spoil->how == Spoil::Garble) text = Garbled(std::move(text));
    }
    auto connection = connections.find(socket);
    if (connection == connections.end()) return;
    double& due = connection->second->lastArrival; // a late frame holds up those behind it
    due = std::max(due, Clock::RealTime() + delay);
    for (; times > 0; times--)
        events.emplace(due, [this, socket, text] {
            auto found = connections.find(socket);
            if (found == connections.end() || !found->second->isOpen) return;
            if (auto received = found->second->events.received) received(text);
        });
}

void DirectTransport::Close(SocketId socket, std::string reason) {
    Later(latency, [this, socket, reason = std::move(reason)] {
        if (auto found = connections.find(socket); found != connections.end()) found->second->End(reason);
    });
}

}
