// A websocket, on which a game plays online matches. In one thread with its Door: see there.
#pragma once
#include "server/net/Door.h"

#include <boost/beast/websocket.hpp>
#include <deque>

namespace game::server {

class SocketSession final : public std::enable_shared_from_this<SocketSession> {
public:
    SocketSession(Door& door, engine::NetStream&& stream, GuestPointer guest);
    ~SocketSession();

    void Start(RawRequest request); // the one with which the game asks for the websocket
    void Send(std::string frame);
    double Silence() const; // seconds since the last sign of life; or endless
    void Close();           // once all is sent; nobody calls this or Send again

private:
    using Clock = std::chrono::steady_clock;

    void OnAccepted();
    void Read();
    void OnFrame();
    void WriteFront();
    void OnWritten();
    void SayGoodbye();

    Door& door; // outlives its sessions
    const GuestPointer guest;
    const ConnectionId id;
    std::string token; // of the player's sign-in
    boost::beast::websocket::stream<engine::NetStream, false> socket;
    boost::beast::flat_buffer buffer;         // what is being read
    std::deque<std::string> queue;            // to be written; the first one is on its way
    std::size_t bytesWaiting = 0;             // of all in `queue`
    bool isClosing = false;                   // it ends once `queue` is empty
    std::optional<Clock::time_point> heardAt; // none yet: the match waits on, as a throw may be coming
};

}
