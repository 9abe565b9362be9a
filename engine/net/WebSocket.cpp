#include "engine/net/WebSocket.h"

#include "engine/base/Digest.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/net/NetStream.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <regex>
#include <thread>

namespace engine {

namespace {

namespace beast = boost::beast;
namespace net = boost::asio;
namespace ssl = boost::asio::ssl;
using beast::websocket::stream_base;

constexpr std::chrono::milliseconds kMostConnecting{20000};
constexpr std::size_t kLargestFrame = 4 << 20;                       // the record of a throw has up to 1.4 MB
constexpr std::size_t kMostUnread = 4 << 20, kMostUnsent = 16 << 20; // bytes of frames that wait
constexpr std::size_t kFrameCost = 1 << 10; // bytes that each counts for besides its own

struct Address {
    bool isSecure = false;
    std::string host, port, path;
    std::string key; // of the server; empty: authorities vouch for it
};

Address ReadAddress(const std::string& whole) {
    const auto [url, key] = PinnedUrl(whole);
    static const std::regex form(R"((wss?)://(?:\[([0-9a-fA-F:]+)\]|([^:/\s\[\]]+))(?::(\d+))?(/\S*)?)");
    std::smatch parts;
    if (!std::regex_match(url, parts, form)) throw std::runtime_error("not a websocket address: " + url);
    Address address{.key = key};
    address.isSecure = parts[1] == "wss";
    address.host = parts[2].matched ? parts[2] : parts[3];
    const char* usualPort = address.isSecure ? "443" : "80";
    address.port = parts[4].matched ? parts[4].str() : usualPort;
    address.path = parts[5].matched ? parts[5].str() : "/";
    return address;
}

// What the main thread keeps of a socket. Whatever comes after it has gone reaches nobody.
struct Listener {
    SocketEvents events;
    bool isOpen = false;
};

// From any thread: `what` is called on the main thread.
void Tell(std::weak_ptr<Listener> listener, std::function<void(Listener&)> what) {
    MainThread::Post([listener = std::move(listener), what = std::move(what)] {
        if (auto alive = listener.lock()) what(*alive);
    });
}

void TellEnd(std::weak_ptr<Listener> listener, std::string reason) {
    Tell(std::move(listener), [reason = std::move(reason)](Listener& l) {
        l.isOpen = false;
        const auto closed = std::exchange(l.events.closed, {});
        if (closed) closed(reason);
    });
}

// The digest of the server's public key, as in PinnedUrl.
std::string KeyOf(SSL* connection) {
    X509* const certificate = SSL_get0_peer_certificate(connection);
    unsigned char* bytes = nullptr;
    const int size = certificate ? i2d_X509_PUBKEY(X509_get_X509_PUBKEY(certificate), &bytes) : 0;
    const std::string key(reinterpret_cast<char*>(bytes), std::size_t(std::max(size, 0)));
    OPENSSL_free(bytes);
    return "sha256//" + ToBase64(Digest(DigestKind::Sha256, key));
}

ssl::context MakeTlsContext() {
    ssl::context context(ssl::context::tls_client); // the highest version that both know
    SSL_CTX_set_min_proto_version(context.native_handle(), TLS1_2_VERSION);
    context.set_default_verify_paths();
    context.set_verify_mode(ssl::verify_peer);
    return context;
}

// The thread of all sockets.
class Client {
public:
    static Client& Get() {
        static Client client;
        return client;
    }
    ~Client() {
        io.stop();
        thread.join();
    }
    net::io_context io{1};
    ssl::context tls = MakeTlsContext();

private:
    net::executor_work_guard<net::io_context::executor_type> work{io.get_executor()}; // waits for more
    std::thread thread{[this] {
        while (!io.stopped()) RunGuarded("websocket", [this] { io.run(); });
    }};
};

// One connection. Lives on the client's thread, until its last operation has ended.
class Session final : public std::enable_shared_from_this<Session> {
public:
    Session(std::weak_ptr<Listener> listener, bool isSecure, std::chrono::milliseconds patience)
        : listener(std::move(listener)), patience(patience), socket(MakeStream(isSecure)) {}

    void Start(Address address, HttpHeaders headers) {
        net::co_spawn(Client::Get().io, Run(shared_from_this(), std::move(address), std::move(headers)),
                      net::detached);
    }

    void Send(std::string data, bool isText) {
        unsent += data.size() + kFrameCost;
        if (unsent > kMostUnsent) return beast::get_lowest_layer(socket).close(); // it doesn't read
        queue.push_back({std::move(data), isText});
        if (queue.size() == 1) WriteFront();
    }

    // Ends whatever Run waits for. Only a search for addresses goes on, and then sees `isOver`.
    void Close() {
        isOver = true;
        room.cancel();
        if (!socket.is_open()) return beast::get_lowest_layer(socket).cancel();
        auto self = shared_from_this();
        socket.async_close(beast::websocket::close_code::normal, [self](beast::error_code) {});
    }

private:
    static NetStream MakeStream(bool isSecure) {
        TcpStream tcp(Client::Get().io);
        return isSecure ? NetStream(std::move(tcp), Client::Get().tls) : NetStream(std::move(tcp));
    }

    net::awaitable<void> Run(std::shared_ptr<Session> /*keeps this*/, Address address, HttpHeaders headers) {
        std::string reason;
        try {
            co_await Connect(address, headers);
            if (listener.expired()) co_return; // it was closed meanwhile
            Tell(listener, [](Listener& l) {
                l.isOpen = true;
                if (auto opened = l.events.opened) opened();
            });
            beast::flat_buffer buffer;
            while (true) {
                co_await socket.async_read(buffer, net::use_awaitable);
                std::string text = beast::buffers_to_string(buffer.data());
                buffer.clear();
                co_await Deliver(std::move(text));
            }
        } catch (const std::exception& error) { // how each connection ends
            reason = error.what();
        }
        if (socket.reason().code)
            reason = Concat(int(socket.reason().code), " ", socket.reason().reason.c_str());
        TellEnd(listener, reason);
    }

    // Passes the text on. While the game has much to read, no more is read: the server has to wait.
    net::awaitable<void> Deliver(std::string text) {
        const std::size_t cost = text.size() + kFrameCost;
        unread += cost;
        Tell(listener, [weak = weak_from_this(), cost, text = std::move(text)](Listener& l) {
            net::post(Client::Get().io, [weak, cost] {
                const auto self = weak.lock();
                if (!self) return;
                self->unread -= cost;
                self->room.cancel();
            });
            if (auto received = l.events.received) received(text);
        });
        while (unread > kMostUnread && !isOver) {
            beast::error_code woken;
            room.expires_at(net::steady_timer::time_point::max());
            co_await room.async_wait(net::redirect_error(net::use_awaitable, woken));
        }
    }

    net::awaitable<void> Connect(const Address& address, const HttpHeaders& headers) {
        co_await Reach(address);
        TcpStream& tcp = beast::get_lowest_layer(socket);
        tcp.expires_after(kMostConnecting);
        tcp.socket().set_option(net::ip::tcp::no_delay(true));
        if (socket.next_layer().IsSecure()) co_await Secure(address);
        tcp.expires_never(); // the websocket has limits of its own
        SetOptions(headers);
        const bool isIpv6 = address.host.find(':') != address.host.npos;
        const std::string host = isIpv6 ? "[" + address.host + "]" : address.host;
        co_await socket.async_handshake(host + ":" + address.port, address.path, net::use_awaitable);
    }

    // Opens a connection to the first of the host's addresses that answers.
    net::awaitable<void> Reach(const Address& address) {
        TcpStream& tcp = beast::get_lowest_layer(socket);
        net::ip::tcp::resolver resolver(Client::Get().io);
        const auto found = co_await resolver.async_resolve(address.host, address.port, net::use_awaitable);
        // Where a router drops IPv6, nothing answers, and after 2 seconds players are told of a lost line.
        constexpr std::chrono::milliseconds kMostForIpv6{1500};
        beast::error_code fault = net::error::operation_aborted;
        for (auto each = found.begin(); each != found.end() && !isOver; ++each) {
            const bool mayVanish = each->endpoint().address().is_v6() && std::next(each) != found.end();
            tcp.expires_after(mayVanish ? kMostForIpv6 : kMostConnecting);
            co_await tcp.async_connect(each->endpoint(), net::redirect_error(net::use_awaitable, fault));
            if (!fault) break;
            tcp.close();
        }
        if (fault) throw beast::system_error(fault);
    }

    // Begins TLS. The server proves who it is by the key that the address names, or else by its certificate.
    net::awaitable<void> Secure(const Address& address) {
        NetStream& tls = socket.next_layer();
        SSL_set_tlsext_host_name(tls.Connection(), address.host.c_str());
        if (address.key.empty())
            tls.VerifyWith(ssl::host_name_verification(address.host));
        else
            tls.VerifyNothing();
        co_await tls.async_handshake(ssl::stream_base::client, net::use_awaitable);
        if (!address.key.empty() && address.key != KeyOf(tls.Connection()))
            throw std::runtime_error("the server has another key");
    }

    void SetOptions(const HttpHeaders& headers) {
        auto limits = stream_base::timeout::suggested(beast::role_type::client);
        limits.idle_timeout = patience;
        limits.keep_alive_pings = true;
        socket.set_option(limits);
        socket.set_option(stream_base::decorator([headers](beast::websocket::request_type& request) {
            for (auto& [name, value] : headers) request.set(name, value);
        }));
        socket.read_message_max(kLargestFrame);
    }

    void WriteFront() {
        auto self = shared_from_this();
        socket.text(queue.front().isText);
        socket.async_write(net::buffer(queue.front().data), [self](beast::error_code error, std::size_t) {
            if (error) return; // the reader sees it too
            self->unsent -= self->queue.front().data.size() + kFrameCost;
            self->queue.pop_front();
            if (!self->queue.empty()) self->WriteFront();
        });
    }

    std::weak_ptr<Listener> listener;
    const std::chrono::milliseconds patience;
    beast::websocket::stream<NetStream, false> socket;
    struct Frame {
        std::string data;
        bool isText;
    };
    std::deque<Frame> queue; // the first one is being written
    std::size_t unsent = 0, unread = 0;
    net::steady_timer room{Client::Get().io}; // never ends by itself: cancelled when the game has read
    bool isOver = false;                      // the game has closed it
};

// The main thread's end of it.
class WebSocket final : public Socket {
public:
    WebSocket(const std::string& url, HttpHeaders headers, SocketEvents events,
              std::chrono::milliseconds patience) {
        listener->events = std::move(events);
        try {
            const Address address = ReadAddress(url);
            session = std::make_shared<Session>(listener, address.isSecure, patience);
            net::post(Client::Get().io, [session = session, address, headers = std::move(headers)] {
                session->Start(address, headers);
            });
        } catch (const std::exception& error) { // it is no address
            TellEnd(listener, error.what());
        }
    }
    ~WebSocket() override {
        if (session) net::post(Client::Get().io, [session = std::move(session)] { session->Close(); });
    }
    bool IsOpen() const override { return listener->isOpen; }
    void Send(std::string text) override { Send(std::move(text), true); }
    void SendBytes(std::string bytes) override { Send(std::move(bytes), false); }

private:
    void Send(std::string data, bool isText) {
        if (!IsOpen()) return;
        net::post(Client::Get().io, [session = session, data = std::move(data), isText]() mutable {
            session->Send(std::move(data), isText);
        });
    }

    std::shared_ptr<Listener> listener = std::make_shared<Listener>();
    std::shared_ptr<Session> session; // null when there is no such address; it never opens then
};

}

std::unique_ptr<Socket> OpenWebSocket(std::string url, HttpHeaders headers, SocketEvents events,
                                      std::chrono::milliseconds patience) {
    return std::make_unique<WebSocket>(url, std::move(headers), std::move(events), patience);
}

}
