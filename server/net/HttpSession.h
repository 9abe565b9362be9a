// A connection that asks over HTTP, one request after the other. A function that just returns closes it.
// Games know the names of routes, so that none changes. See Door.h.
#pragma once
#include "server/net/Door.h"

namespace game::server {

class HttpSession : public std::enable_shared_from_this<HttpSession> {
public:
    HttpSession(Door& door, engine::NetStream&& stream, GuestPointer guest);

    void Start();

private:
    auto Then(void (HttpSession::*next)());
    void Read();
    void ReadRest();
    void OnRequest();
    void Respond(const RawRequest& request, RawResponse answer);
    void Write();
    void OnWritten();

    Door& door;
    const GuestPointer guest;
    bool hasAsked = false; // at least once
    engine::NetStream stream;
    boost::beast::flat_buffer buffer; // what has arrived, but isn't understood yet
    std::optional<boost::beast::http::request_parser<boost::beast::http::string_body>> parser;
    RawResponse response;
    std::optional<boost::beast::http::response_serializer<RawBody>> serializer; // refers to `response`
};

}
