#include "server/net/SocketSession.h"

namespace game::server {

namespace {

namespace beast = boost::beast;
using beast::error_code;

constexpr std::size_t kMostBytesWaiting = 128 << 10; // that a game hasn't read; a throw takes 46 KB at most
constexpr std::size_t kMostFramesWaiting = 256;
constexpr std::chrono::seconds kSocketPatience{10};

}

SocketSession::SocketSession(Door& door, engine::NetStream&& stream, GuestPointer guest)
    : door(door), guest(std::move(guest)), id(++door.lastId), socket(std::move(stream)) {}

SocketSession::~SocketSession() { door.sockets.erase(id); }

void SocketSession::Start(RawRequest request) {
    beast::get_lowest_layer(socket).expires_never(); // the socket has a patience of its own:
    auto patience = beast::websocket::stream_base::timeout::suggested(beast::role_type::server);
    patience.idle_timeout = kSocketPatience;
    socket.set_option(patience);
    socket.read_message_max(kLargestCall);
    socket.control_callback([this](auto&&...) { heardAt = Clock::now(); }); // `socket` ends with this
    token = View(request[kTokenHeader]);
    auto shared = std::make_shared<RawRequest>(std::move(request)); // must outlive the handshake
    socket.async_accept(*shared, [self = shared_from_this(), shared](error_code error) {
        if (!error) self->OnAccepted();
    });
}

void SocketSession::Send(std::string frame) {
    const bool isTooMuch = !queue.empty() && bytesWaiting + frame.size() > kMostBytesWaiting;
    if (isTooMuch || queue.size() == kMostFramesWaiting) // the game doesn't read
        return beast::get_lowest_layer(socket).close();  // then Read fails, and ends the session
    bytesWaiting += frame.size();
    queue.push_back(std::move(frame));
    if (queue.size() == 1) WriteFront();
}

double SocketSession::Silence() const {
    return heardAt ? std::chrono::duration<double>(Clock::now() - *heardAt).count() : HUGE_VAL;
}

void SocketSession::Close() {
    isClosing = true;
    if (queue.empty()) SayGoodbye();
}

void SocketSession::OnAccepted() {
    door.sockets[id] = weak_from_this();
    door.servers.match.OnOpened(id, token, door.tls ? guest->address : ""); // no TLS: this machine
    Read();
}

void SocketSession::Read() {
    socket.async_read(buffer, [self = shared_from_this()](error_code error, std::size_t) {
        if (error) return self->door.servers.match.OnClosed(self->id);
        self->door.Serve(*self->guest, [self] { self->OnFrame(); });
    });
}

void SocketSession::OnFrame() {
    const std::string frame = beast::buffers_to_string(buffer.data());
    buffer.clear();
    door.servers.match.OnReceived(id, frame);
    heardAt = Clock::now(); // only now: it may be the throw that is awaited
    Read();
}

void SocketSession::WriteFront() { // one write at a time
    const auto onWritten = [self = shared_from_this()](error_code error, std::size_t) {
        if (!error) self->OnWritten();
    };
    socket.async_write(boost::asio::buffer(queue.front()), onWritten);
}

void SocketSession::OnWritten() {
    bytesWaiting -= queue.front().size();
    queue.pop_front();
    if (!queue.empty())
        WriteFront();
    else if (isClosing)
        SayGoodbye();
}

void SocketSession::SayGoodbye() {
    socket.async_close(beast::websocket::close_code::normal, [self = shared_from_this()](error_code) {});
}

}
