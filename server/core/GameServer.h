// The game server without its network: answers one call after another. Its rules are in server/rules.
#pragma once
#include "server/store/Store.h"

namespace game::server {

struct Call {
    std::string_view path;      // "/prod/Bowling/ShopInfo"
    std::string_view token;     // session token; empty before sign-in
    std::string_view body;      // a RequestParameter
    std::string_view address;   // what the caller calls this server: "http://127.0.0.1:7421"
    std::string_view from = {}; // the caller's own address; empty: this machine
};

struct HttpAnswer {
    int status = 200;
    std::shared_ptr<const std::string> body = std::make_shared<std::string>(); // shared between downloads
};

class GameServer {
public:
    explicit GameServer(Store& store);

    std::string Answer(const Call& call); // an encoded ServerMsg, whatever the call
    HttpAnswer AnswerHttp(std::string_view method, const Call& call); // routes and downloads
    const OfferedFile* FindFile(std::string_view path) const;         // for downloads; null: there is none
    void Step();                                                      // periodic work

private:
    std::string AnswerRoute(const struct Route& route, const Call& call);

    Store& store;
    double countedAt = 0; // the time that players could use
};

}
