// The connections of a listener. An address may only have so many, and so may a line (see Networks.h): then a
// new one takes the place of another there. So nobody keeps others out by opening connections without end.
#pragma once
#include "server/store/Lobby.h"

#include <boost/asio/ip/tcp.hpp>
#include <chrono>

namespace game::server {

class Guests;

// Who is at the other end of a connection, as far as it has said so.
class Guest {
public:
    Guest(Guests& all, boost::asio::ip::tcp::socket socket);
    ~Guest();
    Guest(const Guest&) = delete;

    const std::int64_t number;       // another one for each connection
    const std::string address, line; // by which guests are told apart
    PlayerId player = 0;             // 0: nobody who has signed in
    std::chrono::steady_clock::time_point heardAt = std::chrono::steady_clock::now();
    boost::asio::ip::tcp::socket arrived; // the connection, until Door::Welcome takes it over
    std::function<void()> close;          // closes it, wherever it is

private:
    Guests& all;
};

class Guests {
public:
    Guests();
    void Add(Guest& guest);
    void Remove(Guest& guest);
    std::int64_t NewNumber() { return ++lastNumber; }

private:
    void AddAt(const std::string& place, std::size_t most, Guest& guest);

    const std::size_t mostOfLine;
    std::int64_t lastNumber = 0;
    std::map<std::string, std::set<Guest*>> places; // addresses and lines
};

}
