// Connects the game to servers in the same process, without a network and on the game's clock, for tests and
// tools. It replaces the network as long as it exists, and can spoil replies.
#pragma once
#include "engine/net/Transport.h"

#include <map>

namespace engine {

using SocketId = int;

// The entry points of a server; those that aren't set refuse. `answer` and `opened` must keep the transport.
struct DirectServer {
    std::function<HttpReply(const HttpRequest&)> answer = {};
    std::function<void(SocketId, const HttpHeaders&)> opened = {};
    std::function<void(SocketId, std::string_view text)> received = {};
    std::function<void(SocketId)> closed = {}; // by the client
    std::function<void()> step = {};           // each frame
};

// What happens to a reply. The server has done its work by then.
enum class Spoil {
    Lose,   // it never arrives
    Delay,  // by some seconds
    Double, // the request reaches the server twice, a frame the client
    Garble, // some of its characters have changed
    Cut,    // the connection breaks instead
};

class DirectTransport final : public Transport {
public:
    explicit DirectTransport(DirectServer server);
    ~DirectTransport() override;

    // ---- for the server
    void SendTo(SocketId socket, std::string text);
    void Close(SocketId socket, std::string reason = "closed by the server");

    // ---- for the test
    // The next reply of a route: the last part of its path. On sockets: with this word in quotes.
    void SpoilNext(std::string route, Spoil how, double seconds = 10);
    void SpoilNoMore() { spoils.clear(); }
    bool isDown = false;       // new connections and requests fail; open connections stay
    double latency = 0;        // seconds, of each reply and frame
    static bool IsAnswering(); // whether the game still waits for a reply
    void Step();               // delivers what is due; World::RunFrame does it too
    static constexpr double kNever = -1e9;
    // Until when the last reply that was lost, late or changed may be missed, by Clock::RealTime.
    static inline double lastTrouble = kNever;

    // ---- for the game
    std::shared_ptr<HttpTransfer> Send(HttpRequest request, HttpDone done) override; // gives null
    std::unique_ptr<Socket> Open(std::string url, HttpHeaders headers, SocketEvents events) override;

private:
    class Connection;
    static DirectTransport* InUse() { return static_cast<DirectTransport*>(replacement); } // or null
    static void StepInEachFrame();
    struct Trouble {
        Spoil how;
        double seconds;
    };
    void Answer(const HttpRequest& request, const HttpDone& done);
    void SpoilReply(const Trouble& trouble, const HttpRequest& request, HttpReply& reply, double& delay);
    template <class F> std::optional<Trouble> TakeTrouble(F&& concerns);
    void Later(double seconds, std::function<void()> event);

    DirectServer server;
    std::multimap<double, std::function<void()>> events; // by Clock::RealTime; dropped with this object
    std::multimap<std::string, Trouble> spoils;          // by route
    std::map<SocketId, Connection*> connections;         // each leaves when the game destroys it
    SocketId lastSocket = 0;
    int awaitedReplies = 0;
};

}
