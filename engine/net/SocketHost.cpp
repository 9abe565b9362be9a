#include "engine/net/SocketHost.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <thread>

namespace engine {

namespace {

namespace net = boost::asio;
namespace beast = boost::beast;
using beast::websocket::stream_base;
using net::ip::tcp;

constexpr std::size_t kMostWaiting = 64;            // messages that a client hasn't read
constexpr std::chrono::seconds kPatience{5};        // for its first request
constexpr std::chrono::seconds kPauseAfterFault{1}; // when no more connections can be opened

// One connection. Lives on the server's thread.
class Visitor : public std::enable_shared_from_this<Visitor> {
public:
    explicit Visitor(tcp::socket peer) : socket(std::move(peer)) {}

    net::awaitable<void> Serve(const SocketHostOptions& options, const SocketHost::MakeService& make) {
        const bool isAccepted = co_await Accept(options);
        if (!isAccepted) co_return;
        const auto service = make([io = socket.get_executor(), self = weak_from_this()](std::string bytes) {
            net::post(io, [self, bytes = std::move(bytes)]() mutable {
                if (auto connection = self.lock()) connection->Send(std::move(bytes));
            });
        });
        std::string reason;
        try {
            while (true) {
                beast::flat_buffer buffer;
                co_await socket.async_read(buffer, net::use_awaitable);
                const std::string data = beast::buffers_to_string(buffer.data());
                RunGuarded("socket service", [&] { service->OnMessage(data); });
            }
        } catch (const std::exception& error) { // how each connection ends
            reason = error.what();
        }
        if (socket.reason().code)
            reason = Concat(int(socket.reason().code), " ", socket.reason().reason.c_str());
        RunGuarded("socket service", [&] { service->OnClose(reason); });
    }

private:
    // False: it isn't meant for this server.
    net::awaitable<bool> Accept(const SocketHostOptions& options) {
        beast::flat_buffer buffer;
        beast::http::request<beast::http::empty_body> request;
        beast::get_lowest_layer(socket).expires_after(kPatience);
        co_await beast::http::async_read(socket.next_layer(), buffer, request, net::use_awaitable);
        // Web pages reach this machine too.
        const bool isFromWebPage = request.find(beast::http::field::origin) != request.end();
        if (isFromWebPage || request.target() != options.path) co_return false;
        beast::get_lowest_layer(socket).expires_never(); // the websocket has limits of its own
        socket.set_option(stream_base::timeout::suggested(beast::role_type::server));
        socket.read_message_max(options.largestMessage);
        socket.binary(true);
        co_await socket.async_accept(request, net::use_awaitable);
        co_return true;
    }

    void Send(std::string bytes) {
        if (queue.size() == kMostWaiting) return beast::get_lowest_layer(socket).close(); // it doesn't read
        queue.push_back(std::move(bytes));
        if (queue.size() == 1) WriteFront();
    }
    void WriteFront() {
        auto self = shared_from_this();
        socket.async_write(net::buffer(queue.front()), [self](beast::error_code error, std::size_t) {
            if (error) return; // the reader sees it too
            self->queue.pop_front();
            if (!self->queue.empty()) self->WriteFront();
        });
    }

    beast::websocket::stream<beast::tcp_stream> socket;
    std::deque<std::string> queue; // the first one is being written
};

}

struct SocketHost::State {
    State(SocketHostOptions options, MakeService make)
        : options(std::move(options)), make(std::move(make)),
          acceptor(io, {net::ip::address_v4::loopback(), std::uint16_t(this->options.port)}) {
        net::co_spawn(io, Accept(), net::detached);
        thread = std::thread([this] {
            while (!io.stopped()) RunGuarded("socket host", [this] { io.run(); });
        });
    }
    ~State() {
        io.stop();
        thread.join();
    }

    net::awaitable<void> Accept() {
        while (true) {
            beast::error_code error;
            tcp::socket peer = co_await acceptor.async_accept(net::redirect_error(net::use_awaitable, error));
            if (error) { // trying again at once would never rest
                net::steady_timer pause(io, kPauseAfterFault);
                co_await pause.async_wait(net::use_awaitable);
                continue;
            }
            if (connections == options.mostConnections) continue;
            net::co_spawn(io, Serve(std::make_shared<Visitor>(std::move(peer))), net::detached);
        }
    }
    net::awaitable<void> Serve(std::shared_ptr<Visitor> connection) {
        connections++;
        try {
            co_await connection->Serve(options, make);
        } catch (const std::exception& error) {
            LogInfo("A connection didn't open: ", error.what());
        }
        connections--;
    }

    const SocketHostOptions options;
    const MakeService make;
    int connections = 0;   // how many are open; only for the thread
    net::io_context io{1}; // after what its coroutines use: they go with it
    tcp::acceptor acceptor;
    std::thread thread;
};

SocketHost::SocketHost(SocketHostOptions options, MakeService service)
    : state(std::make_unique<State>(std::move(options), std::move(service))) {}
SocketHost::~SocketHost() = default;

int SocketHost::Port() const { return state->acceptor.local_endpoint().port(); }

}
