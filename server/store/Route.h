// The routes of the game server: a row for each request that games can send, with the rule that answers it.
// Each file of server/rules has a list of its routes, such as:
//
//     {"SpinReceive", Kind::Changes, Follow<Spin>},
#pragma once
#include "common/records/Envelopes.h"
#include "common/wire/NetMsgHelper.h"
#include "server/store/Visit.h"

#include <span>

namespace game::server {

// What a rule has answered.
struct Outcome {
    EErrorCode status{};
    std::optional<std::string> record = {}; // JSON
};

// Calls a rule, `ServerMsg<Reply> Rule(Visit&, const Request&)`, with a request in JSON. If its status isn't
// None, nothing is saved that it has changed (see Visit::keepsAnyway).
template <class Reply, class Request>
Outcome FollowRule(ServerMsg<Reply> (*rule)(Visit&, const Request&), Visit& visit, std::string_view request) {
    const auto record = NetMsgHelper::ReadRequest<Request>(request);
    if (!record) return {EErrorCode::DeserializeFailed};
    const ServerMsg<Reply> reply = rule(visit, *record);
    if (!reply.data) return {reply.status};
    return {reply.status, engine::WriteJson(*reply.data)};
}

// What a route knows of its rule, whatever types that has.
struct Rule {
    Outcome (*answer)(Visit& visit, std::string_view request);
    // For tests and tools: a request in JSON, whose fields `fill` has set.
    std::string (*sample)(engine::FieldVisitor& fill);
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
    Open, // for everybody, signed in or not
    Asks, // answered anew each time. What it notes on the way, such as a new day, it notes only once
    // Done once for each request id, however often that arrives. Games with other tables than the server's
    // are refused, since they show other prices.
    Changes,
    // As Changes, but also with other tables: it ends what was begun, won or paid before.
    Finishes
};
constexpr bool IsDoneOnce(Kind kind) { return kind == Kind::Changes || kind == Kind::Finishes; }

struct Route {
    const char* key; // the last part of its path
    Kind kind;
    Rule rule;
};
constexpr std::string_view kRouteFolder = "/prod/Bowling/"; // how the paths of routes begin
constexpr std::string_view kFileFolder = "/files/";         // and those of files to download
// This route tells games all others.
constexpr const char* kConfigRoute = "config/getServerConfigInfo";

using Routes = std::span<const Route>;

}
