// The inside of a Listener: a port, and all connections that come in there. It brings the network library's
// headers along, so only .cpp files of this folder include it.
//
// A new connection goes through these steps:
//   Door::Accept       takes it, and Greet queues it behind those who wait already
//   Door::Welcome      makes an HttpSession of it, which answers request after request
//   HttpSession        hands it to a SocketSession if the game asks for a websocket, for online matches
// Whatever a connection causes waits its turn in one queue (Door::Serve). Sessions keep themselves alive
// while the network library has something to do for them, and end with the connection, or with `io`.
#pragma once
#include "engine/base/SinceBoot.h"
#include "engine/net/NetStream.h"
#include "server/net/FairQueue.h"
#include "server/net/Guests.h"
#include "server/net/Listener.h"
#include "server/net/Standstill.h"
#include "server/sparring/SparringHall.h"

#include <boost/asio/steady_timer.hpp>
#include <boost/asio/thread_pool.hpp>
#include <boost/beast/http.hpp>

namespace game::server {

struct Certificate;
class SocketSession;
using GuestPointer = std::shared_ptr<Guest>;

// HTTP as the network library has it.
using RawRequest = boost::beast::http::request<boost::beast::http::string_body>;
using RawBody = boost::beast::http::span_body<const char>;
struct RawResponse {
    boost::beast::http::response<RawBody> head;
    std::shared_ptr<const std::string> body = {}; // what `head` refers to
};
inline std::string_view View(boost::beast::string_view text) { return {text.data(), text.size()}; }

constexpr std::size_t kLargestCall = 128 << 10; // bytes; a throw has 6 to 34 KB

// All of it runs in the thread that calls Listener::Run, except for the jobs of `workers`.
class Door {
public:
    Door(ServerWorld world, const ListenerOptions& options);

    // ---- for sessions
    void Serve(const Guest& guest, std::function<void()> work);
    RawResponse Answer(const RawRequest& request, const std::string& from);
    PlayerId PlayerOf(std::string_view token); // as Store has it

private:
    // ---- at the start
    ServerWorld WithoutStandstill(ServerWorld world) const;
    SparringHall::Work MakeWorkers();
    Wire MakeWire();
    void UseCertificate(const Certificate& certificate);
    void Open(int port);

    // ---- connections
    void Accept();
    void Greet(boost::asio::ip::tcp::socket socket);
    void Welcome(const GuestPointer& guest);
    std::shared_ptr<SocketSession> Find(ConnectionId id) const; // null: it is closed

    // ---- work
    void ServeNext();
    void StepLater();

    // Members end from the last to the first. So all that open connections use stands before `io`, which has
    // them, and all that jobs call back before `workers`.
    const std::string greeting;
    Guests guests;
    SparringHall hall;
    Standstill standstill{engine::SinceBoot};

public:
    // ---- for the Listener, too
    std::optional<boost::asio::ssl::context> tls; // for other machines; nothing: only this one may connect
    std::map<ConnectionId, std::weak_ptr<SocketSession>> sockets;
    ConnectionId lastId = 0;
    Servers servers;
    boost::asio::io_context io{1};
    boost::asio::ip::tcp::acceptor acceptor{io};

private:
    FairQueue queue{[] {
        return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
    }};
    bool isServing = false;       // ServeNext is due
    bool mustAcceptAgain = false; // an error has ended Accept, such as too many connections
    boost::asio::steady_timer timer{io};
    boost::asio::thread_pool workers{1};
};

}
