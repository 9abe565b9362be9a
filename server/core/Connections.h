// The players who are connected to the match server, each by the newest connection. What comes on an older
// one is ignored.
#pragma once
#include "common/Find.h"
#include "common/records/Envelopes.h"
#include "server/store/Lobby.h"

namespace game::server {

using ConnectionId = int; // negative for sparring partners, who play inside the server

struct Wire {
    std::function<void(ConnectionId, std::string frame)> send;
    std::function<void(ConnectionId)> close; // OnClosed isn't called for it
    // Seconds since the last sign of life on a connection. Without this function, nobody is ever silent.
    std::function<double(ConnectionId)> silence = {};
};

class Connections {
public:
    struct Line {
        ConnectionId id = 0;
        std::string token;    // of the sign-in with which it was opened
        bool isPlain = false; // frames are readable, as the last request was; games read both forms
    };

    explicit Connections(Wire wire) : wire(std::move(wire)) {}

    // `connection`: a new one. Closes the player's former connection, and returns whether there was one.
    bool Put(PlayerId player, ConnectionId connection, std::string_view token);
    void Close(ConnectionId connection) const { wire.close(connection); } // doesn't remove it

    PlayerId PlayerOn(ConnectionId connection) const; // 0: nobody, or somebody who has a newer one
    const Line* Find(PlayerId player) const { return FindIn(lines, player); } // null: not connected
    double SilenceOf(PlayerId player) const; // as Wire::silence; infinite without a connection
    void Send(PlayerId player, const ResponseWrapper& frame) const; // does nothing without a connection

    // ---- only for players who are connected

    void Remove(PlayerId player); // doesn't close the connection
    bool IsPartner(PlayerId player) const { return lines.at(player).id < 0; }
    std::optional<RequestWrapper> Read(PlayerId player, std::string_view frame); // nothing: it is no request

private:
    std::map<PlayerId, Line> lines;
    std::map<ConnectionId, PlayerId> players;
    const Wire wire;
};

}
