#include "server/net/Listener.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/SinceBoot.h"
#include "engine/net/NetStream.h"
#include "server/net/Certificate.h"
#include "server/net/FairQueue.h"
#include "server/net/Standstill.h"
#include "server/sparring/SparringHall.h"
#include "server/store/Networks.h"

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ip/udp.hpp>
#include <boost/asio/ip/v6_only.hpp>
#include <boost/asio/read.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/thread_pool.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <ifaddrs.h>
#include <linux/in6.h>
#include <net/if.h>
#include <sys/resource.h>

namespace game::server {

namespace {

namespace net = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using beast::error_code;
using engine::NetStream;
using net::ip::tcp;
using Request = http::request<http::string_body>;
using Body = http::span_body<const char>;
struct Response {
    http::response<Body> head;
    std::shared_ptr<const std::string> body = {}; // what it refers to
};

constexpr std::size_t kLargestCall = 128 << 10;      // a throw has 6 to 34 KB
constexpr std::size_t kLargestOfNobody = 8 << 10;    // who isn't signed in
constexpr std::size_t kMostUnread = 16 << 10;        // of a request, before it makes sense
constexpr std::size_t kLongestHost = 255 + 6;        // a name and a port; answers repeat it for each route
constexpr std::size_t kMostWaiting = 256;            // frames that a client hasn't read,
constexpr std::size_t kMostBytesWaiting = 128 << 10; // of which a throw takes 46 KB at most
constexpr std::chrono::seconds kFirstPatience{5};    // for the first word of somebody new
constexpr std::chrono::seconds kHttpPatience{30}, kSocketPatience{10};
constexpr rlim_t kOpenFiles = 16384; // where the system allows as many
constexpr rlim_t kShare = 4;         // nobody gets more than this part of them,
constexpr rlim_t kMostOfOne = 512;   // nor an address more than this, which is plenty for a school,
constexpr rlim_t kMostOfLine = 2048; // nor all of one line, such as those of a campus
constexpr std::chrono::milliseconds kStep{100};

std::string_view View(beast::string_view text) { return {text.data(), text.size()}; }

std::size_t MostConnectionsOfLine() {
    rlimit files{};
    if (getrlimit(RLIMIT_NOFILE, &files) != 0) return 256;
    if (files.rlim_cur < kOpenFiles) {
        files.rlim_cur = std::min(files.rlim_max, kOpenFiles);
        setrlimit(RLIMIT_NOFILE, &files);
    }
    return std::min(std::min(files.rlim_cur, kOpenFiles) / kShare, kMostOfLine);
}

class Guest;

// Connections by address, and by line. A place that has as many as it may loses another for each:
// of whoever has most there, the one that has been silent longest. So those who have signed in keep theirs,
// whatever strangers do.
class Guests {
public:
    explicit Guests(std::size_t mostOfLine) : mostOfLine(mostOfLine) {}
    void Add(Guest& guest);
    void Remove(Guest& guest);
    std::int64_t NewNumber() { return ++lastNumber; }

private:
    void AddAt(const std::string& place, std::size_t most, Guest& guest);
    void MakeRoom(const std::set<Guest*>& here);

    const std::size_t mostOfLine;
    std::int64_t lastNumber = 0;
    std::map<std::string, std::set<Guest*>> places;
};

// By which guests are told apart. A single home has endless addresses of IPv6, all of one network.
std::string AddressOf(const tcp::socket& socket) {
    error_code isGone;
    const net::ip::address address = socket.remote_endpoint(isGone).address();
    if (address.is_v4()) return address.to_string();
    const net::ip::address_v6 wide = address.to_v6();
    if (wide.is_v4_mapped()) return net::ip::make_address_v4(net::ip::v4_mapped, wide).to_string();
    net::ip::address_v6::bytes_type bytes = wide.to_bytes();
    std::fill(bytes.begin() + 8, bytes.end(), 0);
    return net::ip::address_v6(bytes).to_string();
}

// Who is at the other end of a connection, as far as it has said so.
class Guest {
public:
    Guest(Guests& all, std::string address, tcp::socket socket)
        : number(all.NewNumber()), address(std::move(address)), line(LineOf(this->address)),
          arrived(std::move(socket)), all(all) {
        all.Add(*this);
    }
    ~Guest() { all.Remove(*this); }
    Guest(const Guest&) = delete;

    void Close() {
        error_code none;
        connection ? connection->close() : void(arrived.close(none));
    }

    const std::int64_t number;
    const std::string address, line;
    tcp::socket arrived; // until it is welcomed
    engine::TcpStream* connection = nullptr;
    PlayerId player = 0; // 0: nobody who has signed in
    std::chrono::steady_clock::time_point heardAt = std::chrono::steady_clock::now();

private:
    Guests& all;
};
using GuestPointer = std::shared_ptr<Guest>;

void Guests::Add(Guest& guest) {
    AddAt(guest.address, std::min<std::size_t>(mostOfLine, kMostOfOne), guest);
    AddAt(guest.line, mostOfLine, guest);
}

void Guests::AddAt(const std::string& place, std::size_t most, Guest& guest) {
    if (places[place].size() >= most) MakeRoom(places[place]);
    places[place].insert(&guest);
}

void Guests::Remove(Guest& guest) {
    for (const std::string& place : {guest.address, guest.line}) {
        const auto here = places.find(place);
        if (here == places.end()) continue;
        here->second.erase(&guest);
        if (here->second.empty()) places.erase(here);
    }
}

void Guests::MakeRoom(const std::set<Guest*>& here) {
    std::map<PlayerId, int> connections;
    for (const Guest* each : here) connections[each->player]++;
    Guest* const last = *std::ranges::min_element(
        here, {}, [&](const Guest* each) { return std::pair(-connections[each->player], each->heardAt); });
    last->Close();
    Remove(*last);
}

}

class SocketSession;

struct Door {
    Door(ServerWorld world, const ListenerOptions& options);

    void Open(int port);
    void Accept();
    void Greet(tcp::socket socket);
    void Welcome(const GuestPointer& guest);
    void StepLater();
    ServerWorld WithoutStandstill(ServerWorld world) const;
    Response Answer(const Request& request, const std::string& from);
    PlayerId PlayerOf(std::string_view token);
    std::shared_ptr<SocketSession> Find(ConnectionId id) const; // null: it is closed
    void Serve(const Guest& guest, std::function<void()> work);
    void ServeNext();

    const std::string greeting;
    Guests guests{MostConnectionsOfLine()};
    std::optional<net::ssl::context> tls; // for other machines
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
    bool isServing = false;
    bool isFull = false; // there are as many connections as the system allows
    net::steady_timer timer{io};
    net::thread_pool workers{1}; // ends before all that it calls back
};

// ---- a websocket

class SocketSession final : public std::enable_shared_from_this<SocketSession> {
    using Clock = std::chrono::steady_clock;

public:
    SocketSession(Door& door, NetStream&& stream, GuestPointer guest)
        : door(door), guest(std::move(guest)), id(++door.lastId), socket(std::move(stream)) {}
    ~SocketSession() { door.sockets.erase(id); }

    void Start(Request request) {
        beast::get_lowest_layer(socket).expires_never();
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
        if (queue.size() == kMostWaiting || isTooMuch) return Drop(); // it doesn't read
        bytesWaiting += frame.size();
        queue.push_back(std::move(frame));
        if (queue.size() == 1) WriteFront();
    }
    double Silence() const {
        return heardAt ? std::chrono::duration<double>(Clock::now() - *heardAt).count() : HUGE_VAL;
    }
    void Close() {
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
            self->door.Serve(*self->guest, [self] {
                const std::string frame = beast::buffers_to_string(self->buffer.data());
                self->buffer.clear();
                self->door.servers.match.OnReceived(self->id, frame);
                self->heardAt = Clock::now(); // all that came is known by now
                self->Read();
            });
        });
    }
    void WriteFront() { // one write at a time
        socket.async_write(net::buffer(queue.front()),
                           [self = shared_from_this()](error_code error, std::size_t) {
                               if (error) return;
                               self->bytesWaiting -= self->queue.front().size();
                               self->queue.pop_front();
                               if (!self->queue.empty())
                                   self->WriteFront();
                               else if (self->isClosing)
                                   self->SayGoodbye();
                           });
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
    beast::flat_buffer buffer;
    std::deque<std::string> queue;
    std::size_t bytesWaiting = 0;
    std::optional<Clock::time_point> heardAt; // since it is open
    bool isClosing = false;
};

namespace {

// ---- a connection that asks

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
    void Read() {
        parser.emplace();
        parser->body_limit(kLargestCall);
        beast::get_lowest_layer(stream).expires_after(isKnown ? kHttpPatience : kFirstPatience);
        http::async_read_header(stream, buffer, *parser,
                                [self = shared_from_this()](error_code error, std::size_t) {
                                    if (!error) self->ReadAll();
                                });
    }
    // Its head tells who it is from. Anybody can hold the memory for a request that never ends.
    void ReadAll() {
        isKnown = true;
        const Request& head = parser->get();
        if (head[http::field::host].size() > kLongestHost) return;
        const bool isSigningIn = head.target().ends_with("/UserLogin"); // whatever token it claims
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
        const bool isFromWebPage =
            request.find(http::field::origin) != request.end(); // those reach loopback too
        if (!isFromWebPage && beast::websocket::is_upgrade(request) && request.target() == "/prod")
            return std::make_shared<SocketSession>(door, std::move(stream), guest)->Start(std::move(request));
        if (isFromWebPage)
            return Respond(request, {http::response<Body>(http::status::forbidden, request.version())});
        door.Serve(*guest, [self = shared_from_this(), request = std::move(request)] {
            self->Respond(request, self->door.Answer(request, self->guest->address));
        });
    }
    void Respond(const Request& request, Response answer) {
        response = std::move(answer);
        response.head.keep_alive(request.keep_alive());
        if (response.head.result() == http::status::forbidden) response.head.content_length(0);
        serializer.emplace(response.head);
        Write();
    }
    void Write() { // whoever has a slow connection may take long, as long as something arrives
        beast::get_lowest_layer(stream).expires_after(kHttpPatience);
        http::async_write_some(stream, *serializer,
                               [self = shared_from_this()](error_code error, std::size_t) {
                                   if (error) return;
                                   if (!self->serializer->is_done()) return self->Write();
                                   const bool goesOn = self->response.head.keep_alive();
                                   self->serializer.reset();
                                   self->response = {};
                                   if (goesOn) self->Read();
                               });
    }

    Door& door;
    const GuestPointer guest;
    bool isKnown = false; // has asked something
    NetStream stream;
    beast::flat_buffer buffer{kMostUnread};
    std::optional<http::request_parser<http::string_body>> parser;
    Response response;
    std::optional<http::response_serializer<Body>> serializer;
};

}

Door::Door(ServerWorld world, const ListenerOptions& options)
    : greeting(options.greeting),
      hall(world.package,
           [this](auto job, auto done) {
               net::post(workers, [this, job = std::move(job), done = std::move(done)]() mutable {
                   engine::RunGuarded("sparring throw", job);
                   net::post(io, std::move(done));
               });
           }),
      servers(WithoutStandstill(std::move(world)),
              hall.Among({.send =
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
                              }})) {
    if (!options.certificateFolder.empty()) {
        const Certificate certificate = CertificateIn(options.certificateFolder, servers.store);
        tls.emplace(net::ssl::context::tls_server);
        SSL_CTX_set_mode(tls->native_handle(), SSL_MODE_RELEASE_BUFFERS); // of those who are silent
        tls->use_certificate_chain_file(certificate.file.string());
        tls->use_private_key_file(certificate.keyFile.string(), net::ssl::context::pem);
        servers.store.keyPin = certificate.keyPin;
    }
    Open(options.port);
    Accept();
    StepLater();
}

ServerWorld Door::WithoutStandstill(ServerWorld world) const {
    world.date = [now = world.now] { return DateOf(now(), double(engine::Clock::WallSeconds())); };
    world.now = [this, now = world.now] { return now() - standstill.Seconds(); };
    return world;
}

void Door::Open(int port) {
    tcp::endpoint wanted(net::ip::address_v4::loopback(), std::uint16_t(port));
    if (tls) {
        wanted = {tcp::v6(), wanted.port()};
        error_code isMissing;
        acceptor.open(wanted.protocol(), isMissing);
        if (isMissing)
            wanted = {tcp::v4(), wanted.port()};
        else
            acceptor.set_option(net::ip::v6_only(false));
    }
    if (!acceptor.is_open()) acceptor.open(wanted.protocol());
    acceptor.set_option(
        net::socket_base::reuse_address(true)); // after a crash the last port is still remembered
    error_code isTaken;
    acceptor.bind(wanted, isTaken);
    if (isTaken) {
        acceptor.bind({wanted.address(), 0});
        if (tls) engine::LogWarning("Another port takes the place of ", port, ": ", isTaken.message());
    }
    acceptor.listen();
    acceptor.non_blocking(true);
}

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
    const std::string address = AddressOf(socket);
    const auto guest = std::make_shared<Guest>(guests, address, std::move(socket));
    Serve(*guest, [this, guest] {
        if (guest->arrived.is_open()) Welcome(guest); // others may have come since
    });
}

void Door::Welcome(const GuestPointer& guest) {
    error_code none;
    guest->arrived.set_option(tcp::no_delay(true), none);
    engine::TcpStream plain(std::move(guest->arrived));
    NetStream stream = tls ? NetStream(std::move(plain), *tls) : NetStream(std::move(plain));
    engine::TcpStream& connection = stream.next_layer();
    guest->connection = &connection;
    connection.turn = [this, &guest = *guest](std::function<void()> work) {
        guest.heardAt = std::chrono::steady_clock::now();
        Serve(guest, std::move(work));
    };
    std::make_shared<HttpSession>(*this, std::move(stream), guest)->Start();
}

void Door::StepLater() {
    timer.expires_after(kStep);
    timer.async_wait([this](error_code error) {
        if (error) return;
        if (std::exchange(isFull, false)) Accept();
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

PlayerId Door::PlayerOf(std::string_view token) {
    PlayerId player = 0;
    engine::RunGuarded("who asks", [&] { player = servers.store.PlayerOf(token); });
    return player;
}

std::shared_ptr<SocketSession> Door::Find(ConnectionId id) const {
    const auto known = sockets.find(id);
    return known == sockets.end() ? nullptr : known->second.lock();
}

// One at a time, with all that is due in between. All that clients cause comes by here, whether it is a whole
// request or not, so that it counts for whoever has sent it.
void Door::Serve(const Guest& guest, std::function<void()> work) {
    queue.Add({guest.player, guest.line, guest.number}, std::move(work));
    if (!std::exchange(isServing, true)) net::post(io, [this] { ServeNext(); });
}

void Door::ServeNext() {
    isServing = queue.DoNext();
    if (isServing) net::post(io, [this] { ServeNext(); });
}

Response Door::Answer(const Request& request, const std::string& from) {
    const std::string address =
        engine::Concat(tls ? "https://" : "http://", View(request[http::field::host]));
    HttpAnswer answer =
        request.target() == "/greeting"
            ? HttpAnswer{.body = std::make_shared<std::string>(greeting)}
            : servers.game.AnswerHttp(View(request.method_string()), {.path = View(request.target()),
                                                                      .token = View(request[kTokenHeader]),
                                                                      .body = request.body(),
                                                                      .address = address,
                                                                      .from = tls ? from : ""});
    http::response<Body> head(http::int_to_status(unsigned(answer.status)), request.version());
    head.content_length(answer.body->size());
    if (request.method() != http::verb::head) head.body() = {answer.body->data(), answer.body->size()};
    return {std::move(head), std::move(answer.body)};
}

Listener::Listener(ServerWorld world, const ListenerOptions& options)
    : door(std::make_unique<Door>(std::move(world), options)) {}

Listener::~Listener() = default;

int Listener::Port() const { return door->acceptor.local_endpoint().port(); }

// Others change each day.
static void PreferLastingAddress(net::ip::udp::socket& way) {
    const int isLasting = IPV6_PREFER_SRC_PUBLIC;
    setsockopt(way.native_handle(), IPPROTO_IPV6, IPV6_ADDR_PREFERENCES, &isLasting, sizeof isLasting);
}

static std::string AddressForOthers() {
    // The way out tells which of this machine's addresses others see. Nothing is sent.
    net::io_context io;
    for (const char* outside : {"192.0.2.1", "2001:db8::1"}) {
        const net::ip::udp::endpoint there(net::ip::make_address(outside), 9);
        net::ip::udp::socket way(io);
        error_code isClosed;
        way.open(there.protocol(), isClosed);
        if (!isClosed && there.address().is_v6()) PreferLastingAddress(way);
        if (!isClosed) way.connect(there, isClosed);
        if (isClosed) continue;
        const std::string address = way.local_endpoint().address().to_string();
        return there.address().is_v6() ? engine::Concat('[', address, ']') : address;
    }
    // A network without a way out, such as two machines and a cable
    std::string found;
    ifaddrs* all = nullptr;
    getifaddrs(&all);
    for (const ifaddrs* each = all; each && found.empty(); each = each->ifa_next) {
        if (!each->ifa_addr || each->ifa_addr->sa_family != AF_INET || each->ifa_flags & IFF_LOOPBACK)
            continue;
        const auto* place = reinterpret_cast<const sockaddr_in*>(each->ifa_addr);
        found = net::ip::address_v4(ntohl(place->sin_addr.s_addr)).to_string();
    }
    freeifaddrs(all);
    if (!found.empty()) return found;
    engine::LogWarning(
        "This machine is in no network yet. Once it is, others need its address there in place of"
        " 127.0.0.1");
    return "127.0.0.1";
}

std::string Listener::Address() const {
    if (!door->tls) return engine::Concat("http://127.0.0.1:", Port());
    const std::string host = AddressForOthers();
    return engine::Concat("https://", host, ':', Port(), '#', door->servers.store.keyPin);
}

void Listener::Run() {
    while (!door->io.stopped()) engine::RunGuarded("listener", [this] { door->io.run(); });
}
void Listener::Stop() { door->io.stop(); }

}
