// Two games and the match server, which hears and answers them as over their connections. The games only say
// what a test lets them say.
#pragma once
#include "common/lane/ThrowUtil.h"
#include "common/rules/BallAttributes.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "server/rules/Belongings.h"
#include "server/rules/Matches.h"
#include "server/rules/Rows.h"
#include "tests/server/Guards.h"
#include "tests/server/ServerTest.h"

namespace game::server {

class MatchServerTest : public ServerTest {
protected:
    static constexpr int kAll = 0x3ff; // pins, of which each has a bit
    static constexpr engine::Vec3 kStart{0, 0.1f, -5.3f};
    static constexpr float kSpeed = 5;
    static constexpr double kFirstRound = 200; // seconds, when nobody throws
    static constexpr int kRatingBefore = 300;  // of both, after ConnectWithSavings
    static constexpr std::int64_t kCoinsBefore = 5000;

    MatchServerTest() { Open(); }

    // ---- players. `client`: 0 or 1, the place in `clients`

    void SignInBoth() {
        for (Client& client : clients) SignIn(client);
    }
    void ConnectBoth() { // over the connections 1 and 2
        for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[std::size_t(id - 1)].token);
    }
    void Arrive() {
        SignInBoth();
        ConnectBoth();
    }
    void SetPlayer(int client, int rating, std::int64_t coins) {
        Change(clients[std::size_t(client)], [&](Visit& visit) {
            visit.Mine<Profile>().eloScore = rating;
            visit.Mine<Profile>().matchCount = 10; // which open all
            visit.Mine<Wallet>().coin = coins;
        });
    }
    void SetBoth(int rating, std::int64_t coins) {
        for (int client : {0, 1}) SetPlayer(client, rating, coins);
    }
    void ConnectWithSavings() {
        SignInBoth();
        SetBoth(kRatingBefore, kCoinsBefore);
        ConnectBoth();
    }
    void ExpectNothingWonOrLost() { // since then
        for (int client : {0, 1}) {
            EXPECT_EQ(Coins(client), kCoinsBefore);
            EXPECT_EQ(Rating(client), kRatingBefore);
        }
    }
    int Rating(int client) { return Owned(clients[std::size_t(client)]).eloScore; }
    std::int64_t Coins(int client) { return Owned(clients[std::size_t(client)]).coin; }

    // ---- frames

    // The actions of the frames that a connection has got since the last time, joined. `last` keeps the
    // frames.
    std::string Heard(ConnectionId connection) {
        std::string heard;
        std::erase_if(sent, [&](const Frame& frame) {
            if (frame.connection != connection) return false;
            last[frame.content.action] = frame.content;
            heard += (heard.empty() ? "" : " ") + frame.content.action;
            return true;
        });
        return heard;
    }
    bool MayLeave() { // at no cost, as the second one has heard
        Heard(second);
        return Last<OpponentAwayResponseData>("OpponentAway").mayLeave;
    }
    void HearBoth() {
        Heard(first);
        Heard(second);
    }
    template <class Data> Data Last(const char* action) {
        return NetMsgHelper::GetResponseData<Data>(last.at(action)).value();
    }
    EErrorCode HeardOfSearch(ConnectionId connection) {
        Heard(connection);
        return last.at("MatchSearch").status;
    }

    // ---- the way to a match

    void Search(ConnectionId connection, int requestId = 0, int hall = 0) {
        Send(connection, "MatchSearch", MatchSearchRequestData{.sceneId = hall}, requestId);
    }
    // Those of connections 1 and 2 find each other on the ladder. Only the first game hears of it.
    void Meet() {
        Search(1);
        Search(2);
        Heard(1);
        match = Last<MatchSearchResponseData>("MatchSearch").uuid;
    }
    // From the sign-in to a match. Afterwards, clients[0] throws first.
    void Begin() {
        first = 1;
        second = 2;
        Arrive();
        Meet();
        if (!Last<MatchSearchResponseData>("MatchSearch").firstThrow) {
            std::swap(clients[0], clients[1]);
            first = 3;
            second = 4;
            servers->match.OnOpened(first, clients[0].token);
            servers->match.OnOpened(second, clients[1].token);
        }
        sent.clear();
    }
    void ComeBoth() { // to the lane: both games know of the match
        for (ConnectionId each : {first, second}) Send(each, "SyncMatchData", SyncMatchDataRequestData{});
        HearBoth();
    }
    // The server begins anew, and both come back.
    void Restart(std::uint64_t seed = 2) {
        Open(seed);
        ConnectBoth();
        first = 1;
        second = 2;
        sent.clear();
    }

    // ---- a turn of the first one

    void Enter(int round = 1, int throwIndex = 1) {
        Send(second, "RemoteRoundEnter",
             RemoteRoundRequestData{.roundIndex = round, .throwIndex = throwIndex});
        Send(first, "RoundEnter", RoundEnterRequestData{.roundIndex = round, .throwIndex = throwIndex});
        Wait(4); // no turn is shorter
    }
    void Throw(int throwIndex = 1, int round = 1) { // straight along the middle
        Send(first, "ThrowBall",
             ThrowBallRequestData{.roundIndex = round,
                                  .throwIndex = throwIndex,
                                  .releaseTime = released,
                                  .throwPos = kStart,
                                  .throwParam = {.velocityZ = kSpeed}});
    }
    void LetPass(int throwIndex, int round = 1) { // says that its time is over
        Send(first, "ThrowBall",
             ThrowBallRequestData{.roundIndex = round, .throwIndex = throwIndex, .isTimeout = true});
    }
    // Tells which pins have fallen. `seconds`: from the release until they lie.
    void Upload(int pins, int score, int throwIndex = 1, float seconds = 6, int round = 1) {
        const float finishTime = released + seconds;
        Send(first, "UploadThrowData",
             UploadThrowDataRequestData{.roundIndex = round,
                                        .throwIndex = throwIndex,
                                        .pinStatus = pins,
                                        .score = score,
                                        .finishTime = finishTime},
             0, Record(pins, finishTime));
    }
    // Of a throw as above, by which any pins may have fallen.
    std::string Record(int pins, float finishTime) {
        const ServerTables& tables = servers->store.tables;
        const auto& row = RowOf<EquipmentData>(tables, tables.Global().initBallId.at(0));
        const auto ball = ComputeAttributes(row, row.baseLevel, 0, AttributeScales::Of(tables.Global()));
        const engine::Vec3 place{0, 0, kRackCentre.z - 0.4f};
        PlaybackData record;
        record.releaseTime = released;
        record.throwTime = released + 1;
        record.finishTime = finishTime;
        record.veloctyZ = kSpeed;
        record.ballThrowPos = kStart;
        record.ballRadius = kBallRadius * GameUtil::GetBallSize(ball.RealSize());
        record.pinStatus = pins;
        const float hit = record.throwTime + (place.z - kStart.z) / kSpeed;
        record.ballMoveData = {{place, hit}};
        for (int i = 0; i < kPinCount; i++) {
            if (!GameUtil::IsBitMasked(pins, i)) continue;
            SimulatePinMovementData& pin = record.pinMovementData[std::size_t(i)].emplace(i);
            pin.RecordPositionData(GameUtil::GetPinPosition(kRackCentre, {}, i, kPinGap), hit);
            pin.RecordRotationData(engine::Quat::Euler({90, 0, 0}), hit);
        }
        return engine::ToBase64(GameUtil::PackThrowData(record));
    }

    std::array<Client, 2> clients{Client{"one"}, Client{"other"}};
    ConnectionId first = 1, second = 2;          // of clients[0] and clients[1]
    float released = 0;                          // when the ball is released, in seconds of the turn
    std::map<std::string, ResponseWrapper> last; // what a test has heard last, by action
};

}
