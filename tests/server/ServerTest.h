// Both servers in this thread, on a clock and a disk of the test's own.
#pragma once
#include "common/records/AccountRecords.h"
#include "common/records/LoginRecords.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/base/TempFolder.h"
#include "server/sparring/SparringHall.h"

#include <gmock/gmock.h>

namespace game::server {

struct Client {
    std::string device, token;
    int lastRequest = 1000;
    std::string from = {}; // the address; empty: this machine
};

struct Frame {
    ConnectionId connection;
    ResponseWrapper content;
};

class ServerTest : public testing::Test {
protected:
    void Open(std::uint64_t seed = 1, SparringHall* hall = nullptr) {
        servers.reset();
        Wire wire{.send =
                      [this](ConnectionId to, std::string text) {
                          sent.push_back({to, NetMsgHelper::Deserialize<ResponseWrapper>(text).value()});
                      },
                  .close = [this](ConnectionId connection) { closed.push_back(connection); },
                  .silence = [this](ConnectionId) { return now - heardAt.value_or(now); }};
        servers.emplace(ServerWorld{.folder = folder.path,
                                    .package = engine::Assets::PackageFolder(),
                                    .now = [this] { return now; },
                                    .date = [this] { return now + stoodStill; },
                                    .aheadOfUtc = [this](auto) { return aheadOfUtc; },
                                    .seed = seed,
                                    .durability = durability,
                                    .seasonLength = seasonLength,
                                    .trustsOutsideIds = trustsOutsideIds,
                                    .hasStore = [this] { return trustsOutsideIds; },
                                    .hasVideos = [this] { return hasVideos; }},
                        hall ? hall->Among(std::move(wire)) : std::move(wire));
    }

    std::string Send(const Client& client, std::string_view route, int requestId,
                     const std::string& payload) {
        const std::string path = engine::Concat("/prod/Bowling/", route);
        const std::string body = engine::WriteJson(RequestParameter{.data = payload, .requestId = requestId});
        return servers->game.Answer({.path = path,
                                     .token = client.token,
                                     .body = body,
                                     .address = "http://here",
                                     .from = client.from});
    }
    template <class Reply, class Request>
    ServerMsg<Reply> Repeat(const Client& client, std::string_view route, const Request& request) {
        const std::string answer =
            Send(client, route, client.lastRequest, NetMsgHelper::SerializeAndEncrypt(request));
        return NetMsgHelper::Deserialize<ServerMsg<Reply>>(NetMsgHelper::DecodePayload(answer).value())
            .value();
    }
    template <class Reply, class Request>
    ServerMsg<Reply> Ask(Client& client, std::string_view route, const Request& request) {
        client.lastRequest++;
        return Repeat<Reply>(client, route, request);
    }
    ServerMsg<LoginResponse> SignIn(Client& client, const std::string& outsideId = "") {
        auto reply = Ask<LoginResponse>(client, "UserLogin",
                                        LoginRequest{.deviceId = client.device, .facebookId = outsideId});
        if (reply.data) client.token = reply.data->token;
        return reply;
    }
    SyncDataResponse Owned(Client& client) {
        return Ask<SyncDataResponse>(client, "UserSyncData", SyncDataRequest{}).data.value();
    }

    const engine::TempFolder folder;
    double now = 1'800'000'000, stoodStill = 0; // seconds
    std::int64_t aheadOfUtc = 0;
    bool trustsOutsideIds = false, hasVideos = true;
    Durability durability = Durability::Crash;
    std::int64_t seasonLength = ServerWorld().seasonLength;
    std::vector<Frame> sent;
    std::vector<ConnectionId> closed;
    std::optional<double> heardAt; // the last sign of life from anybody; nothing: they are well
    std::optional<Servers> servers;
};

}
