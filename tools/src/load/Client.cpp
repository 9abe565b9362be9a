/*
 * Plays the client's side of the game's connection to a server on the same machine. A Player logs
 * in by a Post, which blocks until the answer is there, and keeps the token that later requests
 * and the Socket's handshake carry. The Socket reads and writes in the background, but only while
 * its io_context runs, as it does in Hear and in the destructor. What it reads waits in a short
 * list until Hear asks for it by its action.
 */
#include "tools/src/load/Client.h"

#include "engine/base/Log.h"

using namespace game;
namespace net = boost::asio;
namespace http = boost::beast::http;
using net::ip::tcp;

// Only differences between two results mean anything. A change of the system's clock doesn't touch
// them.
double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

tcp::socket Home::Connect(net::io_context& io) const {
    constexpr unsigned kLoopback = 127u << 24;
    tcp::socket socket(io);
    socket.open(tcp::v4());
    // Gives each home its own loopback address to call from: the number is added to the network's
    // base. Port 0 lets the system choose one. This has to come before connecting.
    socket.bind({net::ip::address_v4(kLoopback + unsigned(number)), 0});
    socket.connect({net::ip::address_v4::loopback(), std::uint16_t(port)});
    // Small messages go out at once instead of waiting to be joined with others.
    socket.set_option(tcp::no_delay(true));
    return socket;
}

net::ssl::context& ClientTls() {
    static net::ssl::context context(net::ssl::context::tls_client); // which trusts anybody
    return context;
}

Connection::Connection(const Home& home) : stream(home.Connect(io), ClientTls()) {
    stream.handshake(net::ssl::stream_base::client);
}

std::string Connection::Post(std::string_view route, const std::string& token, const std::string& body) {
    http::request<http::string_body> request(http::verb::post, engine::Concat(server::kRouteFolder, route),
                                             11);
    request.set(http::field::host, "localhost");
    request.set(std::string(kTokenHeader), token);
    request.body() = body;
    // Sets the length from the body, so the body must be there first.
    request.prepare_payload();
    http::write(stream, request);
    http::response<http::string_body> response;
    http::read(stream, buffer, response);
    return std::move(response.body());
}

Player::Player(Connection& server, const std::string& device) {
    account = Read<LoginResponse>(Ask(server, "UserLogin", LoginRequest{.deviceId = device}));
    token = account.token;
}

Socket::Socket(net::io_context& io, const Home& home, const std::string& token)
    : io(io), socket(home.Connect(io), ClientTls()) {
    socket.next_layer().handshake(net::ssl::stream_base::client);
    // Must be set before the websocket handshake, whose request carries the token.
    socket.set_option(boost::beast::websocket::stream_base::decorator(
        [token](boost::beast::websocket::request_type& request) {
            request.set(std::string(kTokenHeader), token);
        }));
    socket.handshake("localhost", "/prod");
    Read();
}

Socket::~Socket() {
    boost::system::error_code ignored;
    // Ends the operations still under way. Their handlers use this object, so the loop runs them
    // all before it goes.
    socket.next_layer().next_layer().close(ignored);
    while (running > 0) {
        io.restart();
        io.run_one();
    }
}

// Takes the oldest answer to this action out of the list and leaves the others for later calls.
// Nothing comes back when the time is over.
std::optional<ResponseWrapper> Socket::Hear(const char* action, double seconds) {
    const auto waits = net::make_work_guard(io); // also when the line is lost, rather than look again at once
    for (const double end = Now() + seconds; Now() < end;) {
        const auto found = std::ranges::find(heard, action, &ResponseWrapper::action);
        if (found != heard.end()) {
            ResponseWrapper answer = std::move(*found);
            heard.erase(found);
            return answer;
        }
        io.restart();
        // Wakes at least every 100 milliseconds to look at the time.
        io.run_one_for(std::chrono::milliseconds(100));
    }
    return {};
}

void Socket::Read() {
    running++;
    socket.async_read(frame, [this](boost::beast::error_code error, std::size_t) {
        running--;
        if (error) return;
        constexpr std::size_t kKept = 20;
        if (auto answer =
                NetMsgHelper::Deserialize<ResponseWrapper>(boost::beast::buffers_to_string(frame.data())))
            heard.push_back(std::move(*answer));
        // The oldest answer goes when a 21st comes, so those nobody asks for don't pile up.
        if (heard.size() > kKept) heard.pop_front();
        // A read appends to the buffer, so it has to be empty before the next.
        frame.clear();
        Read();
    });
}

// Sends the front of the queue, which must not be empty. The message stays there until it is
// written, because the operation reads from it, and the handler then starts the next, so no two
// writes overlap.
void Socket::Write() {
    running++;
    socket.async_write(net::buffer(queue.front()), [this](boost::beast::error_code error, std::size_t) {
        running--;
        queue.pop_front();
        if (!error && !queue.empty()) Write();
    });
}
