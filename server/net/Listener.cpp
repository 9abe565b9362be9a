#include "server/net/Listener.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/SinceBoot.h"
#include "engine/net/NetStream.h"
#include "server/net/Certificate.h"
#include "server/net/FairQueue.h"
#include "server/net/Guests.h"
#include "server/net/OwnAddress.h"
#include "server/net/Standstill.h"
#include "server/sparring/SparringHall.h"

#include <boost/asio/ip/v6_only.hpp>
#include <boost/asio/read.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/thread_pool.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>

// A new connection goes through these steps:
//   Door::Accept       takes it, and Greet queues it behind those who wait already
//   Door::Welcome      makes an HttpSession of it, which answers request after request
//   HttpSession        hands it to a SocketSession if the game asks for a websocket, for online matches
// Whatever a connection causes waits its turn in one queue (Door::Serve). Sessions keep themselves alive
// while the network library has something to do for them, and end with the connection.
namespace game::server {

namespace {

namespace net = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using beast::error_code;
using engine::NetStream;
using net::ip::tcp;
using GuestPointer = std::shared_ptr<Guest>;
using Request = http::request<http::string_body>;
using Body = http::span_body<const char>;
struct Response {
    http::response<Body> head;
    std::shared_ptr<const std::string> body = {}; // what `head` refers to
};

// In bytes.
constexpr std::size_t kLargestCall = 128 << 10;      // a throw has 6 to 34 KB
constexpr std::size_t kLargestOfNobody = 8 << 10;    // of somebody who isn't signed in
constexpr std::size_t kMostUnread = 16 << 10;        // of a request, before it makes sense
constexpr std::size_t kLongestHost = 255 + 6;        // a name and a port; answers repeat it for each route
constexpr std::size_t kMostBytesWaiting = 128 << 10; // that a game hasn't read; a throw takes 46 KB at most
constexpr std::size_t kMostFramesWaiting = 256;

constexpr std::chrono::seconds kFirstPatience{5}; // for the first word of somebody new
constexpr std::chrono::seconds kHttpPatience{30}, kSocketPatience{10};
constexpr std::chrono::milliseconds kStep{100}; // between two steps of the servers

std::string_view View(beast::string_view text) { return {text.data(), text.size()}; }

}

class SocketSession;

// The listener itself. All of it runs in the thread that calls Listener::Run, except for the jobs of
// `workers`.
struct Door {
    Door(ServerWorld world, const ListenerOptions& options);

    // ---- at the start
    ServerWorld WithoutStandstill(ServerWorld world) const;
    SparringHall::Work MakeWorkers();
    Wire MakeWire();
    void UseCertificate(const Certificate& certificate);
    void Open(int port);

    // ---- connections
    void Accept();
    void Greet(tcp::socket socket);
    void Welcome(const GuestPointer& guest);
    std::shared_ptr<SocketSession> Find(ConnectionId id) const; // null: it is closed

    // ---- work
    void Serve(const Guest& guest, std::function<void()> work);
    void ServeNext();
    Response Answer(const Request& request, const std::string& from);
    PlayerId PlayerOf(std::string_view token);
    void StepLater();

    const std::string greeting;
    Guests guests;
    std::optional<net::ssl::context> tls; // for other machines; nothing: only this one may connect
    std::map<ConnectionId, std::weak_ptr<SocketSession>> sockets;
    ConnectionId lastId = 0;
    SparringHall hall;
    Standstill standstill{engine::SinceBoot};
    Servers servers;
    net::io_context io{1}; // goes before all that open connections use
    tcp::acceptor acceptor{io};
    FairQueue queue{[] {
        return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
    }};
    bool isServing = false; // ServeNext is due
    bool isFull = false;    // there are as many connections as the system allows
    net::steady_timer timer{io};
    net::thread_pool workers{1}; // ends before all that it calls back
};

// ---- a websocket, on which a game plays online matches

class SocketSession final : public std::enable_shared_from_this<SocketSession> {
    using Clock = std::chrono::steady_clock;

public:
    SocketSession(Door& door, NetStream&& stream, GuestPointer guest)
        : door(door), guest(std::move(guest)), id(++door.lastId), socket(std::move(stream)) {}
    ~SocketSession() { door.sockets.erase(id); }

    void Start(Request request) {
        beast::get_lowest_layer(socket).expires_never(); // the socket has a patience of its own:
        auto patience = beast::websocket::stream_base::timeout::suggested(beast::role_type::server);
        patience.idle_timeout = kSocketPatience;
        socket.set_option(patience);
        socket.read_message_max(kLargestCall);
        socket.control_callback([this](auto&&...) { heardAt = Clock::now(); });
        token = View(request[kTokenHeader]);
        auto shared = std::make_shared<Request>(std::move(request)); // must outlive the handshake
        socket.async_accept(*shared, [self = shared_from_this(), shared](error_code error) {
            if (!error) self->OnAccepted();
        });
    }
    void Send(std::string frame) {
        const bool isTooMuch = !queue.empty() && bytesWaiting + frame.size() > kMostBytesWaiting;
        if (isTooMuch || queue.size() == kMostFramesWaiting) return Drop(); // the game doesn't read
        bytesWaiting += frame.size();
        queue.push_back(std::move(frame));
        if (queue.size() == 1) WriteFront();
    }
    double Silence() const { // seconds
        return heardAt ? std::chrono::duration<double>(Clock::now() - *heardAt).count() : HUGE_VAL;
    }
    void Close() { // once all is sent
        isClosing = true;
        if (queue.empty()) SayGoodbye();
    }

private:
    void OnAccepted() {
        door.sockets[id] = weak_from_this();
        door.servers.match.OnOpened(id, token, door.tls ? guest->address : "");
        Read();
    }
    void Read() {
        socket.async_read(buffer, [self = shared_from_this()](error_code error, std::size_t) {
            if (error) return self->door.servers.match.OnClosed(self->id);
            self->door.Serve(*self->guest, [self] { self->OnFrame(); });
        });
    }
    void OnFrame() {
        const std::string frame = beast::buffers_to_string(buffer.data());
        buffer.clear();
        door.servers.match.OnReceived(id, frame);
        heardAt = Clock::now(); // only now is all known that came before
        Read();
    }
    void WriteFront() { // one write at a time
        const auto onWritten = [self = shared_from_this()](error_code error, std::size_t) {
            if (!error) self->OnWritten();
        };
        socket.async_write(net::buffer(queue.front()), onWritten);
    }
    void OnWritten() {
        bytesWaiting -= queue.front().size();
        queue.pop_front();
        if (!queue.empty())
            WriteFront();
        else if (isClosing)
            SayGoodbye();
    }
    void SayGoodbye() {
        socket.async_close(beast::websocket::close_code::normal, [self = shared_from_this()](error_code) {});
    }
    void Drop() { beast::get_lowest_layer(socket).close(); }

    Door& door;
    const GuestPointer guest;
    const ConnectionId id;
    std::string token;
    beast::websocket::stream<NetStream, false> socket;
    beast::flat_buffer buffer;                // what is being read
    std::deque<std::string> queue;            // to be written; the first one is on its way
    std::size_t bytesWaiting = 0;             // of all in `queue`
    std::optional<Clock::time_point> heardAt; // since it is open
    bool isClosing = false;
};

namespace {

// ---- a connection that asks over HTTP

class HttpSession : public std::enable_shared_from_this<HttpSession> {
public:
    HttpSession(Door& door, NetStream&& stream, GuestPointer guest)
        : door(door), guest(std::move(guest)), stream(std::move(stream)) {}

    void Start() {
        if (!stream.IsSecure()) return Read();
        beast::get_lowest_layer(stream).expires_after(kFirstPatience);
        stream.async_handshake(net::ssl::stream_base::server, [self = shared_from_this()](error_code error) {
            if (!error) self->Read();
        });
    }

private:
    // Reads the head of a request first. It tells who asks, and so how much may follow: anybody could hold
    // the memory for a request that never ends.
    void Read() {
        parser.emplace();
        parser->body_limit(kLargestCall);
        beast::get_lowest_layer(stream).expires_after(hasAsked ? kHttpPatience : kFirstPatience);
        http::async_read_header(stream, buffer, *parser,
                                [self = shared_from_this()](error_code error, std::size_t) {
                                    if (!error) self->ReadRest();
                                });
    }
    void ReadRest() {
        hasAsked = true;
        const Request& head = parser->get();
        if (head[http::field::host].size() > kLongestHost) return;
        const bool isSigningIn = head.target().ends_with("/UserLogin"); // whatever token it claims to have
        guest->player = isSigningIn ? 0 : door.PlayerOf(View(head[kTokenHeader]));
        if (!guest->player) {
            if (parser->content_length().value_or(0) > kLargestOfNobody) return;
            parser->body_limit(kLargestOfNobody);
        }
        beast::get_lowest_layer(stream).expires_after(kHttpPatience);
        http::async_read(stream, buffer, *parser, [self = shared_from_this()](error_code error, std::size_t) {
            if (!error) self->OnRequest();
        });
    }
    void OnRequest() {
        Request request = parser->release();
        // Pages in a browser reach this machine's own server, too, and have no business here.
        const bool isOfWebPage = request.find(http::field::origin) != request.end();
        if (isOfWebPage) {
            http::response<Body> refusal(http::status::forbidden, request.version());
            refusal.content_length(0);
            return Respond(request, {std::move(refusal)});
        }
        if (beast::websocket::is_upgrade(request) && request.target() == "/prod")
            return std::make_shared<SocketSession>(door, std::move(stream), guest)->Start(std::move(request));
        door.Serve(*guest, [self = shared_from_this(), request = std::move(request)] {
            self->Respond(request, self->door.Answer(request, self->guest->address));
        });
    }
    void Respond(const Request& request, Response answer) {
        response = std::move(answer);
        response.head.keep_alive(request.keep_alive());
        serializer.emplace(response.head);
        Write();
    }
    // Sends as much as the connection takes at once. A slow one may take long, as long as something arrives.
    void Write() {
        beast::get_lowest_layer(stream).expires_after(kHttpPatience);
        http::async_write_some(stream, *serializer,
                               [self = shared_from_this()](error_code error, std::size_t) {
                                   if (!error) self->OnWritten();
                               });
    }
    void OnWritten() {
        if (!serializer->is_done()) return Write();
        const bool goesOn = response.head.keep_alive();
        serializer.reset();
        response = {};
        if (goesOn) Read();
    }

    Door& door;
    const GuestPointer guest;
    bool hasAsked = false;
    NetStream stream;
    beast::flat_buffer buffer{kMostUnread};
    std::optional<http::request_parser<http::string_body>> parser;
    Response response;
    std::optional<http::response_serializer<Body>> serializer; // refers to `response`
};

}

// ---- at the start

// The sparring partners and the servers call these functions only later, once all members are there.
Door::Door(ServerWorld world, const ListenerOptions& options)
    : greeting(options.greeting), hall(world.package, MakeWorkers()),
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
    return {.send =
                [this](ConnectionId id, std::string frame) {
                    if (auto socket = Find(id)) socket->Send(std::move(frame));
                },
            .close =
                [this](ConnectionId id) {
                    if (auto socket = Find(id)) socket->Close();
                },
            .silence =
                [this](ConnectionId id) {
                    const auto socket = Find(id);
                    return socket ? socket->Silence() : HUGE_VAL;
                }};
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
            isFull = true; // until the next step: trying at once would never rest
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
    // This stays in its place when the stream is moved. Sessions keep the guest as long as the stream.
    engine::TcpStream& connection = stream.next_layer();
    guest->closeTakenOver = [&connection] { connection.close(); };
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

// Does one thing at a time, and in between whatever else is due. All that connections cause comes by here,
// whether it is a whole request or not, so that it counts for whoever has sent it.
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

Response Door::Answer(const Request& request, const std::string& from) {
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
    http::response<Body> head(http::int_to_status(unsigned(answer.status)), request.version());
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
        if (isFull) {
            isFull = false;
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

// ---- the listener as others see it

Listener::Listener(ServerWorld world, const ListenerOptions& options)
    : door(std::make_unique<Door>(std::move(world), options)) {}

Listener::~Listener() = default;

int Listener::Port() const { return door->acceptor.local_endpoint().port(); }

std::string Listener::Address() const {
    if (!door->tls) return engine::Concat("http://127.0.0.1:", Port());
    return engine::Concat("https://", AddressForOthers(), ':', Port(), '#', door->servers.store.keyPin);
}

void Listener::Run() {
    while (!door->io.stopped()) engine::RunGuarded("listener", [this] { door->io.run(); });
}
void Listener::Stop() { door->io.stop(); }

}
