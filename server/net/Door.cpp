#include "server/net/Door.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/net/Certificate.h"
#include "server/net/HttpSession.h"
#include "server/net/SocketSession.h"

#include <boost/asio/ip/v6_only.hpp>

namespace game::server {

namespace {

namespace net = boost::asio;
namespace http = boost::beast::http;
using boost::beast::error_code;
using engine::NetStream;
using net::ip::tcp;

constexpr std::chrono::milliseconds kStep{100}; // between two steps of the servers

}

// ---- at the start

// What is given away here uses members that come later, but is only called once Listener::Run has begun. The
// clock of the world is called before, and just needs `standstill`.
Door::Door(ServerWorld world, const ListenerOptions& options)
    : greeting(options.greeting), hall(MakeWorkers()),
      servers(WithoutStandstill(std::move(world)), hall.Among(MakeWire())) {
    if (!options.certificateFolder.empty())
        UseCertificate(CertificateIn(options.certificateFolder, servers.store));
    Open(options.port);
    Accept();
    StepLater();
}

// Nobody can play while the server stands still, so that its clock does, too. Days go by as everywhere.
ServerWorld Door::WithoutStandstill(ServerWorld world) const {
    world.date = [now = world.now] { return DateOf(now(), double(engine::Clock::WallSeconds())); };
    world.now = [this, now = world.now] { return now() - standstill.Seconds(); };
    return world;
}

SparringHall::Work Door::MakeWorkers() {
    return [this](auto job, auto done) {
        net::post(workers, [this, job = std::move(job), done = std::move(done)]() mutable {
            engine::RunGuarded("sparring throw", job);
            net::post(io, std::move(done));
        });
    };
}

Wire Door::MakeWire() {
    Wire wire;
    wire.send = [this](ConnectionId id, std::string frame) {
        if (auto socket = Find(id)) socket->Send(std::move(frame));
    };
    wire.close = [this](ConnectionId id) {
        if (auto socket = Find(id)) socket->Close();
    };
    wire.silence = [this](ConnectionId id) {
        const auto socket = Find(id);
        return socket ? socket->Silence() : HUGE_VAL;
    };
    return wire;
}

void Door::UseCertificate(const Certificate& certificate) {
    tls.emplace(net::ssl::context::tls_server);
    SSL_CTX_set_mode(tls->native_handle(), SSL_MODE_RELEASE_BUFFERS); // of silent connections
    tls->use_certificate_chain_file(certificate.file.string());
    tls->use_private_key_file(certificate.keyFile.string(), net::ssl::context::pem);
    servers.store.keyPin = certificate.keyPin;
}

void Door::Open(int port) {
    tcp::endpoint wanted(net::ip::address_v4::loopback(), std::uint16_t(port));
    if (tls) { // IPv6 and IPv4, or IPv4 alone on machines without the other
        wanted = {tcp::v6(), wanted.port()};
        error_code isMissing;
        acceptor.open(wanted.protocol(), isMissing);
        if (isMissing)
            wanted = {tcp::v4(), wanted.port()};
        else
            acceptor.set_option(net::ip::v6_only(false));
    }
    if (!acceptor.is_open()) acceptor.open(wanted.protocol());
    // After a crash, the system keeps the last port for a while: this takes it again at once.
    acceptor.set_option(net::socket_base::reuse_address(true));
    error_code isTaken;
    acceptor.bind(wanted, isTaken);
    if (isTaken) {
        acceptor.bind({wanted.address(), 0});
        if (tls) engine::LogWarning("Another port takes the place of ", port, ": ", isTaken.message());
    }
    acceptor.listen();
    acceptor.non_blocking(true);
}

// ---- connections

void Door::Accept() {
    acceptor.async_accept([this](error_code error, tcp::socket socket) {
        if (error) {
            engine::LogWarning("No more connections: ", error.message());
            mustAcceptAgain = true; // in the next step: trying at once would never rest
            return;
        }
        constexpr int kAtOnce = 50; // or else who comes behind many waits for the work that each brings
        for (int i = 1; !error; i++) {
            Greet(std::move(socket));
            if (i == kAtOnce) break;
            socket = acceptor.accept(error);
        }
        Accept();
    });
}

void Door::Greet(tcp::socket socket) {
    const auto guest = std::make_shared<Guest>(guests, std::move(socket));
    Serve(*guest, [this, guest] {
        const bool isHere = guest->arrived.is_open(); // others may have taken its place since
        if (isHere) Welcome(guest);
    });
}

void Door::Welcome(const GuestPointer& guest) {
    error_code none;
    guest->arrived.set_option(tcp::no_delay(true), none);
    engine::TcpStream plain(std::move(guest->arrived));
    NetStream stream = tls ? NetStream(std::move(plain), *tls) : NetStream(std::move(plain));
    // This stays in its place when the stream is moved. Each session has both the guest and the stream, so
    // that they end together.
    engine::TcpStream& connection = stream.next_layer();
    guest->close = [&connection] { connection.close(); };
    connection.turn = [this, &guest = *guest](std::function<void()> work) {
        guest.heardAt = std::chrono::steady_clock::now();
        Serve(guest, std::move(work));
    };
    std::make_shared<HttpSession>(*this, std::move(stream), guest)->Start();
}

std::shared_ptr<SocketSession> Door::Find(ConnectionId id) const {
    const auto known = sockets.find(id);
    return known == sockets.end() ? nullptr : known->second.lock();
}

// ---- work

// All that connections cause comes by here, whether it is a whole request or not, and counts for whoever has
// sent it. One thing is done at a time, and in between whatever else is due.
void Door::Serve(const Guest& guest, std::function<void()> work) {
    queue.Add({.player = guest.player, .address = guest.line, .connection = guest.number}, std::move(work));
    if (isServing) return;
    isServing = true;
    net::post(io, [this] { ServeNext(); });
}

void Door::ServeNext() {
    isServing = queue.DoNext();
    if (isServing) net::post(io, [this] { ServeNext(); });
}

RawResponse Door::Answer(const RawRequest& request, const std::string& from) {
    HttpAnswer answer;
    if (request.target() == "/greeting") {
        answer.body = std::make_shared<std::string>(greeting);
    } else {
        const char* scheme = tls ? "https://" : "http://";
        const std::string address = engine::Concat(scheme, View(request[http::field::host]));
        answer = servers.game.AnswerHttp(View(request.method_string()), {.path = View(request.target()),
                                                                         .token = View(request[kTokenHeader]),
                                                                         .body = request.body(),
                                                                         .address = address,
                                                                         .from = tls ? from : ""});
    }
    http::response<RawBody> head(http::int_to_status(unsigned(answer.status)), request.version());
    head.content_length(answer.body->size());
    if (request.method() != http::verb::head) head.body() = {answer.body->data(), answer.body->size()};
    return {std::move(head), std::move(answer.body)};
}

PlayerId Door::PlayerOf(std::string_view token) {
    PlayerId player = 0;
    engine::RunGuarded("who asks", [&] { player = servers.store.PlayerOf(token); });
    return player;
}

void Door::StepLater() {
    timer.expires_after(kStep);
    timer.async_wait([this](error_code error) {
        if (error) return;
        if (mustAcceptAgain) {
            mustAcceptAgain = false;
            Accept();
        }
        standstill.Step();
        queue.Tidy();
        engine::RunGuarded("servers", [this] {
            servers.game.Step();
            servers.match.Step();
            hall.Step(servers);
        });
        StepLater();
    });
}

}
