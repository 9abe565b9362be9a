// The game server without its network: it answers calls over HTTP, one after the other. What players may do
// stands in server/rules, a file for each feature. This finds the rule for a call, and saves its changes.
#pragma once
#include "server/store/Store.h"

namespace game::server {

struct Route;

struct Call {
    std::string_view path;      // "/prod/Bowling/ShopInfo"
    std::string_view token;     // of the sign-in; empty before it
    std::string_view body;      // a RequestParameter
    std::string_view address;   // what the caller calls this server: "http://127.0.0.1:7421"
    std::string_view from = {}; // the caller's own address; empty: this machine
};

struct HttpAnswer {
    int status = 200;
    std::shared_ptr<const std::string> body = std::make_shared<std::string>(); // never null
};

class GameServer {
public:
    explicit GameServer(Store& store);

    std::string Answer(const Call& call); // returns a ServerMsg as a payload, whatever the call is
    // The same for POST; GET and HEAD are for the files that games download. Whoever sends the answer to HEAD
    // leaves out its body.
    HttpAnswer AnswerHttp(std::string_view method, const Call& call);
    const OfferedFile* FindFile(std::string_view path) const; // null: there is no such file to download
    void Step();                                              // call it several times a second

private:
    std::string AnswerRoute(const Route& route, const Call& call);

    Store& store;
    double countedAt = 0; // when CountUsableTime was called last
};

}
