// Both servers in this thread, on a clock and a disk of the test's own. Tests ask them what games ask.
#pragma once
#include "common/Find.h"
#include "common/records/AccountRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/MailRecords.h"
#include "common/records/MatchFrames.h"
#include "engine/assets/Assets.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/TempFolder.h"
#include "server/rules/Times.h"
#include "server/sparring/SparringHall.h"
#include "tests/server/Answered.h"

#include <gmock/gmock.h>

namespace game::server {

// A game on some device. It has a token once it has signed in.
struct Client {
    std::string device, token;
    int lastRequest = 1000;
    std::string from = {}; // the address; empty: this machine
};

// What the match server has sent.
struct Frame {
    ConnectionId connection;
    ResponseWrapper content;
};

// As FindBy, but what isn't there ends the test by an exception.
template <class Items, class Value, class Field> auto& NeedBy(Items& items, const Value& value, Field field) {
    auto* found = FindBy(items, value, field);
    if (!found) throw engine::Fault("a test needs something that isn't in a list");
    return *found;
}

// Lets sparring partners think in this thread, and at once.
inline void WorkAtOnce(const std::function<void()>& job, const std::function<void()>& done) {
    job();
    done();
}

class ServerTest : public testing::Test {
protected:
    // Starts the servers, or starts them anew: then players still have what the disk has.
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

    void OpenWithStore() { // which vouches for receipts and for ids of other services
        trustsOutsideIds = true;
        Open();
    }
    void LoseDisk() { // and end the servers
        servers.reset();
        for (const auto& file : std::filesystem::directory_iterator(folder.path))
            std::filesystem::remove_all(file);
    }

    void LetOthersIn() { servers->store.keyPin = "key"; } // else it is a player's own server
    void Wait(double seconds) {
        for (; seconds > 0; seconds--) {
            now++;
            servers->match.Step();
        }
    }

    // ---- requests to the game server. `route`: the last part of its path

    // The answer, as it is sent.
    std::string AnswerTo(const Client& client, std::string_view route, int requestId,
                         const std::string& payload) {
        const std::string path = engine::Concat("/prod/Bowling/", route);
        const std::string body = engine::WriteJson(RequestParameter{.data = payload, .requestId = requestId});
        return servers->game.Answer({.path = path,
                                     .token = client.token,
                                     .body = body,
                                     .address = "http://here",
                                     .from = client.from});
    }
    // Under the number of the client's last request, as games do whose answer was lost.
    template <class Reply, class Request>
    Answered<Reply> Repeat(const Client& client, std::string_view route, const Request& request) {
        return Answered<Reply>(
            AnswerTo(client, route, client.lastRequest, NetMsgHelper::SerializeAndEncrypt(request)));
    }
    template <class Reply, class Request>
    Answered<Reply> Ask(Client& client, std::string_view route, const Request& request) {
        client.lastRequest++;
        return Repeat<Reply>(client, route, request);
    }
    template <class Reply, class Request>
    EErrorCode StatusOf(Client& client, std::string_view route, const Request& request) {
        return Ask<Reply>(client, route, request).status;
    }
    Answered<LoginResponse> SignIn(Client& client, const std::string& outsideId = "") {
        auto reply = Ask<LoginResponse>(client, "UserLogin",
                                        LoginRequest{.deviceId = client.device, .facebookId = outsideId});
        if (reply.data) client.token = reply.data->token;
        return reply;
    }
    Client SignedIn(const std::string& device, const std::string& from = {}) {
        Client client{.device = device, .from = from};
        SignIn(client);
        return client;
    }
    SyncDataResponse Owned(Client& client) {
        return Ask<SyncDataResponse>(client, "UserSyncData", SyncDataRequest{}).data.value();
    }
    std::vector<Mail> MailsOf(Client& client) { // the latest last
        return Ask<std::vector<Mail>>(client, "InboxList", RequestPlayer{}).data.value();
    }
    std::vector<std::string> TitlesOfMails(Client& client) {
        std::vector<std::string> titles;
        for (const Mail& mail : MailsOf(client)) titles.push_back(mail.title);
        return titles;
    }

    // ---- frames to the match server, over a connection that it was told of by OnOpened

    // Data about a match gets the id of `match`. Without data, that is all.
    template <class Data = MatchUuidRequestData> void Send(ConnectionId from, std::string_view action,
                                                           Data data = {}, int requestId = 0,
                                                           std::optional<std::string> record = {}) {
        if constexpr (requires { data.matchUuid; }) data.matchUuid = match;
        servers->match.OnReceived(
            from, engine::WriteJson(RequestWrapper{.action = std::string(action),
                                                   .requestId = requestId,
                                                   .data = NetMsgHelper::SerializeAndEncrypt(data),
                                                   .extraData = std::move(record)}));
    }

    // ---- what no game could do

    PlayerId IdOf(const Client& client) { return servers->store.PlayerOf(client.token); }
    std::string UserIdOf(const Client& client) { return std::to_string(IdOf(client)); } // as games know it
    // Changes what the client's player has: `change` gets a Visit.
    template <class F> void Change(const Client& client, F&& change) {
        Visit visit(servers->store, {IdOf(client), client.token});
        change(visit);
        visit.Save();
    }
    // Such as Set(ann, &Wallet::coin, 500).
    template <class Record, class Value>
    void Set(const Client& client, Value Record::* field, std::type_identity_t<Value> value) {
        Change(client, [&](Visit& visit) { visit.Mine<Record>().*field = std::move(value); });
    }

    const engine::TempFolder folder;
    double now = 1'800'000'000; // seconds since 1970
    double stoodStill = 0;      // seconds by which the date is ahead of `now`
    std::int64_t aheadOfUtc = 0;
    bool trustsOutsideIds = false, hasVideos = true;
    Durability durability = Durability::Crash;
    std::int64_t seasonLength = ServerWorld().seasonLength;
    std::vector<Frame> sent;
    std::vector<ConnectionId> closed;
    std::optional<double> heardAt; // the last sign of life from anybody; nothing: they are well
    std::optional<Servers> servers;
    std::string match;
};

// One player who has just begun.
class NewPlayerTest : public ServerTest {
protected:
    NewPlayerTest() {
        Open();
        me = SignIn(client).data.value();
    }

    Client client{"device"};
    LoginResponse me; // as they began
};

}
