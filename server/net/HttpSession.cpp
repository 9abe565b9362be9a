#include "server/net/HttpSession.h"

#include "server/net/SocketSession.h"

namespace game::server {

namespace {

namespace beast = boost::beast;
namespace http = beast::http;
using beast::error_code;

// In bytes.
constexpr std::size_t kLargestOfNobody = 8 << 10; // a request of somebody who isn't signed in
constexpr std::size_t kMostUnread = 16 << 10;     // read ahead of what is understood, such as a head
constexpr std::size_t kLongestHost = 255 + 6;     // a name and a port; answers repeat it for each route

constexpr std::chrono::seconds kFirstPatience{5}; // for the first word of somebody new
constexpr std::chrono::seconds kHttpPatience{30};

}

HttpSession::HttpSession(Door& door, engine::NetStream&& stream, GuestPointer guest)
    : door(door), guest(std::move(guest)), stream(std::move(stream)), buffer(kMostUnread) {}

// For the network library: `next` follows a step, unless the connection has failed.
auto HttpSession::Then(void (HttpSession::*next)()) {
    return [self = shared_from_this(), next](error_code error, auto&&...) {
        if (!error) (*self.*next)();
    };
}

void HttpSession::Start() {
    if (!stream.IsSecure()) return Read();
    beast::get_lowest_layer(stream).expires_after(kFirstPatience);
    stream.async_handshake(boost::asio::ssl::stream_base::server, Then(&HttpSession::Read));
}

// The head of a request tells who asks, and so how much may follow: anybody could hold the memory for a
// request that never ends.
void HttpSession::Read() {
    parser.emplace();
    parser->body_limit(kLargestCall);
    beast::get_lowest_layer(stream).expires_after(hasAsked ? kHttpPatience : kFirstPatience);
    http::async_read_header(stream, buffer, *parser, Then(&HttpSession::ReadRest));
}

void HttpSession::ReadRest() {
    hasAsked = true;
    const RawRequest& head = parser->get();
    if (head[http::field::host].size() > kLongestHost) return;
    const bool isSigningIn = head.target().ends_with("/UserLogin"); // whatever token it claims to have
    guest->player = isSigningIn ? 0 : door.PlayerOf(View(head[kTokenHeader]));
    if (!guest->player) {
        if (parser->content_length().value_or(0) > kLargestOfNobody) return;
        parser->body_limit(kLargestOfNobody);
    }
    beast::get_lowest_layer(stream).expires_after(kHttpPatience);
    http::async_read(stream, buffer, *parser, Then(&HttpSession::OnRequest));
}

void HttpSession::OnRequest() {
    RawRequest request = parser->release();
    // Pages in a browser reach this machine's own server, too, and have no business here.
    const bool isOfWebPage = request.find(http::field::origin) != request.end();
    if (isOfWebPage) {
        http::response<RawBody> refusal(http::status::forbidden, request.version());
        refusal.content_length(0);
        return Respond(request, {std::move(refusal)});
    }
    if (beast::websocket::is_upgrade(request) && request.target() == "/prod")
        return std::make_shared<SocketSession>(door, std::move(stream), guest)->Start(std::move(request));
    door.Serve(*guest, [self = shared_from_this(), request = std::move(request)] {
        self->Respond(request, self->door.Answer(request, self->guest->address));
    });
}

void HttpSession::Respond(const RawRequest& request, RawResponse answer) {
    response = std::move(answer);
    response.head.keep_alive(request.keep_alive());
    serializer.emplace(response.head);
    Write();
}

// Sends as much as the connection takes at once. A slow one may take long, as long as something arrives.
void HttpSession::Write() {
    beast::get_lowest_layer(stream).expires_after(kHttpPatience);
    http::async_write_some(stream, *serializer, Then(&HttpSession::OnWritten));
}

void HttpSession::OnWritten() {
    if (!serializer->is_done()) return Write();
    const bool goesOn = response.head.keep_alive();
    serializer.reset();
    response = {};
    if (goesOn) Read();
}

}
