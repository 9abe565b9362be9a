// The game server's routes: one row for each request, with the rule that answers it.
#pragma once
#include "common/records/Envelopes.h"
#include "common/wire/DecodeRequest.h"
#include "server/store/Visit.h"

#include <span>

namespace game::server {

struct Outcome {
    EErrorCode status{};
    std::optional<std::string> record = {}; // JSON
};

// A rule is a function `ServerMsg<Reply> Rule(Visit&, const Request&)`. Its changes are only saved if its
// status is 0.
template <class Reply, class Request>
Outcome FollowRule(ServerMsg<Reply> (*rule)(Visit&, const Request&), Visit& visit, std::string_view request) {
    const auto record = NetMsgHelper::ReadRequest<Request>(request);
    if (!record) return {EErrorCode::DeserializeFailed};
    const ServerMsg<Reply> reply = rule(visit, *record);
    if (!reply.data) return {reply.status};
    return {reply.status, engine::WriteJson(*reply.data)};
}

struct Rule {
    Outcome (*answer)(Visit& visit, std::string_view request);
    std::string (*sample)(engine::FieldVisitor& fill); // a request as `fill` writes its fields
};
template <class Reply, class Request>
std::string SampleOf(ServerMsg<Reply> (*)(Visit&, const Request&), engine::FieldVisitor& fill) {
    Request request;
    request.VisitFields(fill);
    return engine::WriteJson(request);
}
template <auto rule> constexpr Rule Follow{
    [](Visit& visit, std::string_view request) { return FollowRule(rule, visit, request); },
    [](engine::FieldVisitor& fill) { return SampleOf(rule, fill); },
};

enum class Kind {
    Open,    // for everybody, signed in or not
    Asks,    // answered anew each time; what it notes on the way, such as a new day, it notes only once
    Changes, // done once for each request id, however often that arrives; refused to games with other tables
    Finishes // the same for what was begun, won or paid before: with any tables
};
constexpr bool IsDoneOnce(Kind kind) { return kind == Kind::Changes || kind == Kind::Finishes; }

struct Route {
    const char* key; // the last part of its path
    Kind kind;
    Rule rule;
};
constexpr std::string_view kRouteFolder = "/prod/Bowling/", kFileFolder = "/files/"; // how paths begin
// It tells clients all other routes, and isn't listed among them.
constexpr const char* kConfigRoute = "config/getServerConfigInfo";

using Routes = std::span<const Route>;

}
