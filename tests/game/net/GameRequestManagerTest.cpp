#include "game/net/GameRequestManager.h"

#include "engine/base/Clock.h"
#include "engine/net/DirectTransport.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/net/Session.h"
#include "tests/game/core/ChangedValue.h"
#include "tests/game/net/NetStates.h"

#include <gmock/gmock.h>

using namespace game;
using engine::Spoil;
using testing::AllOf;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

using SearchCancel = GameRequestBase<MatchSearchCancelResponseData>;

class GameRequestManagerTest : public testing::Test {
protected:
    GameRequestManagerTest() {
        engine::Clock::SetStepped(true);
        Module<GameRequestManager>::Create();
    }
    ~GameRequestManagerTest() override {
        Module<GameRequestManager>::Destroy();
        engine::Clock::SetStepped(false);
    }

    void OnOpened(engine::SocketId socket, const engine::HttpHeaders& headers) {
        last = socket;
        opened++;
        handshake = headers;
    }
    void OnReceived(engine::SocketId from, std::string_view text) {
        frames.push_back(NetMsgHelper::Deserialize<RequestWrapper>(text).value());
        times.push_back(engine::Clock::GameTime());
        if (answers) Push(from, frames.back().action, frames.back().requestId, status);
    }
    void Push(engine::SocketId to, std::string action, int requestId, EErrorCode code = {}) {
        const auto data = NetMsgHelper::SerializeAndEncrypt(MatchSearchCancelResponseData{true});
        transport.SendTo(to, engine::WriteJson(ResponseWrapper{std::move(action), code, data, requestId}));
    }
    void Run(double seconds) {
        for (const double end = engine::Clock::RealTime() + seconds; engine::Clock::RealTime() < end;) {
            engine::Clock::Advance(0.05f);
            transport.Step();
            if (auto manager = Module<GameRequestManager>::Instance()) manager->Update();
        }
    }
    void Connect() {
        MatchConnection().EstablishConnection();
        Run(0.2);
        ASSERT_TRUE(MatchConnection().IsConnectOpen());
    }
    std::shared_ptr<SearchCancel> Request(const std::string& record = {}) {
        auto request =
            std::make_shared<SearchCancel>(EMessageType::ThrowBall, MatchSearchCancelRequestData{}, record);
        request
            ->OnResponse([this](EErrorCode code, auto& reply) {
                heard.push_back(reply && reply->cancelSuccess ? int(code) : kNoRecord);
            })
            .OnTimeout([this](IBattleRequest&) { heard.push_back(kTimedOut); });
        return request;
    }

    engine::DirectTransport transport{{.opened = [this](auto id, auto& headers) { OnOpened(id, headers); },
                                       .received = [this](auto id, auto text) { OnReceived(id, text); },
                                       .closed = [this](auto) { closed++; }}};
    // ---- the server
    bool answers = true;                // whether it does at all
    EErrorCode status{};                // of its answers
    std::vector<RequestWrapper> frames; // that it has got
    std::vector<double> times;          // of each frame, by Clock::GameTime
    engine::SocketId last = 0;          // the newest connection
    engine::HttpHeaders handshake;      // with which it was opened
    int opened = 0, closed = 0;         // connections

    // ---- whoever has sent the requests
    static constexpr int kNoRecord = -1, kTimedOut = -2;
    std::vector<int> heard; // the status of each answer, or one of these
};

TEST_F(GameRequestManagerTest, SendsAHeldThrowAgainUntilItTimesOut) {
    answers = false;
    Connect();
    auto request = Request();
    request->SendContinously(2);
    Run(40);
    EXPECT_THAT(heard, ElementsAre(kTimedOut));
    EXPECT_FALSE(request->Requesting());
    ASSERT_GE(frames.size(), 14u);
    for (std::size_t i = 1; i < frames.size(); i++) {
        EXPECT_NEAR(times[i] - times[i - 1], 2, 0.06);
        EXPECT_EQ(frames[i].requestId, frames[0].requestId);
        EXPECT_EQ(frames[i].data, frames[0].data);
        EXPECT_NE(frames[i].msgId, frames[i - 1].msgId);
    }
    EXPECT_NEAR(times.back() - times.front(), 30, 2.1);

    answers = true;
    request->ContinueRequest();
    Run(5);
    EXPECT_THAT(heard, ElementsAre(kTimedOut, 0));
    EXPECT_EQ(frames.back().requestId, frames[0].requestId);
}

TEST_F(GameRequestManagerTest, DoesNotSendAgainWhatASlowLineStillCarries) {
    constexpr double kCarried = 10; // seconds
    answers = false;
    Connect();
    auto request = Request(std::string(std::size_t(kCarried * kSlowLine), 'A'));
    request->SendContinously(3);
    Run(kCarried - 1);
    EXPECT_THAT(frames, SizeIs(1));
    MatchConnection().Reconnect();
    Run(1);
    EXPECT_THAT(frames, SizeIs(2)) << "it was lost with the line";
}

TEST_F(GameRequestManagerTest, LeavesAServerThatSaysMoreThanCanBeRead) {
    Connect();
    engine::Clock::SetStepped(false); // time passes while it reads
    const std::string megabyte = "{\"action\":\"Nothing\",\"data\":\"" + std::string(1 << 20, 'x') + "\"}";
    for (int i = 0; i < 10; i++) transport.SendTo(last, megabyte);
    transport.Step();
    for (int i = 0; i < 10; i++) MatchConnection().Update();
    EXPECT_TRUE(MatchConnection().IsConnectOpen());
    for (int i = 0; i < 100; i++) transport.SendTo(last, megabyte);
    transport.Step();
    MatchConnection().Update();
    EXPECT_FALSE(MatchConnection().IsConnectOpen());
}

TEST_F(GameRequestManagerTest, SomeDontMindHowLongTheAnswerTakes) {
    answers = false;
    Connect();
    auto request = Request();
    request->SendIgnoreResponse();
    Run(100);
    EXPECT_THAT(frames, SizeIs(1));
    EXPECT_THAT(heard, IsEmpty());
    Push(last, frames[0].action, frames[0].requestId);
    Run(1);
    EXPECT_THAT(heard, ElementsAre(0));
}

TEST_F(GameRequestManagerTest, AnswersByModeAndStatus) {
    Connect();
    struct {
        EErrorCode status;
        void (*send)(IBattleRequest&);
        std::size_t frames; // within five seconds
        std::vector<int> heard;
        bool isOpen;
    } const cases[] = {
        {EErrorCode::None, [](auto& r) { r.Send(); }, 1, {0}, false},
        {EErrorCode::MatchOver, [](auto& r) { r.SendContinously(1); }, 1, {211}, false},
        {EErrorCode::MatchResultNotFinish, [](auto& r) { r.SendContinously(2); }, 3, {}, true},
        {EErrorCode::MatchSearching, [](auto& r) { r.SendUntilManualAbort(2); }, 3, {101, 101, 101}, true},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(int(test.status));
        status = test.status;
        frames.clear();
        heard.clear();
        auto request = Request();
        test.send(*request);
        Run(5);
        EXPECT_THAT(frames, SizeIs(test.frames));
        EXPECT_EQ(heard, test.heard);
        EXPECT_EQ(request->Requesting(), test.isOpen);
        request->Abort();
        Run(3);
        EXPECT_THAT(frames, SizeIs(test.frames));
    }
}

TEST_F(GameRequestManagerTest, PairsFramesWithRequests) {
    answers = false;
    Connect();
    std::vector<std::string> messages;
    auto listening = MatchConnection().onMessage.Add(
        [&](const ResponseWrapper& frame) { messages.push_back(frame.action); });
    auto first = Request(), second = Request();
    first->Send();
    second->Send();
    Run(0.1);
    Push(last, "ThrowBall", frames[1].requestId + 99);
    Push(last, "RoundEnter", -1);
    transport.SendTo(last, "{\"action\":");
    Run(0.1);
    EXPECT_THAT(heard, IsEmpty());
    transport.SpoilNext("ThrowBall", Spoil::Double);
    Push(last, "ThrowBall", frames[1].requestId);
    Run(0.1);
    EXPECT_THAT(heard, ElementsAre(0));
    EXPECT_TRUE(first->Requesting());
    EXPECT_FALSE(second->Requesting());
    second->ContinueRequest();
    transport.SendTo(last, R"({"action":"ThrowBall","status":500,"requestId":-1})");
    Run(0.1);
    EXPECT_THAT(heard, ElementsAre(0, kNoRecord, kNoRecord));
    EXPECT_THAT(messages, SizeIs(5));
}

TEST_F(GameRequestManagerTest, SignsInWithTheHandshake) {
    const ChangedValue token(Session::token, "secret");
    Connect();
    EXPECT_THAT(handshake, ElementsAre(std::pair(std::string(kTokenHeader), std::string("secret"))));
}

TEST_F(GameRequestManagerTest, ReconnectsByItselfInTheLobbyOnly) {
    GameFramework framework;
    StateManager& states = *GameFramework::gameStateManager();
    states.statesRoot = "Net";
    std::vector<std::string> signals;
    auto errors = SignalMgr::Subscribe<EGameEvent::ConnectionError>([&] { signals.push_back("error"); });
    auto opens = SignalMgr::Subscribe<EGameEvent::OnConnectionOpen>([&] { signals.push_back("open"); });
    Connect();
    EXPECT_THAT(std::exchange(signals, {}), ElementsAre("open"));

    states.PushState("MatchPlayState");
    transport.Close(last);
    Run(20);
    EXPECT_FALSE(MatchConnection().IsConnectOpen());
    EXPECT_FALSE(MatchConnection().connectionAlive());
    EXPECT_THAT(std::exchange(signals, {}), ElementsAre("error"));
    std::vector<bool> results;
    transport.isDown = true;
    MatchConnection().Reconnect([&](bool isOpen) { results.push_back(isOpen); });
    Run(1);
    EXPECT_THAT(results, ElementsAre(false));
    EXPECT_THAT(std::exchange(signals, {}), ElementsAre("error", "open"));

    states.ChangeState("GameRunningState");
    ASSERT_EQ(states.CurrentStateName(), "GameRunningState");
    Run(1);
    transport.isDown = false;
    Run(5);
    EXPECT_TRUE(MatchConnection().IsConnectOpen());
    Run(10);
    EXPECT_EQ(opened, 2);
}

TEST_F(GameRequestManagerTest, TellsEverybodyWhetherThereIsAConnection) {
    std::vector<bool> results;
    const auto ask = [&] {
        MatchConnection().EstablishConnection([&](bool isOpen) { results.push_back(isOpen); });
    };
    transport.latency = 1;
    ask();
    Run(0.5);
    ask();
    EXPECT_THAT(results, IsEmpty()) << "nobody knows yet";
    Run(1);
    ask();
    EXPECT_THAT(std::exchange(results, {}), ElementsAre(true, true, true));
    EXPECT_EQ(opened, 1);

    transport.Close(last);
    Run(2);
    ask();
    Run(2);
    EXPECT_THAT(std::exchange(results, {}), ElementsAre(true));
    EXPECT_EQ(opened, 2) << "the lost one is none";
    EXPECT_TRUE(MatchConnection().IsConnectOpen());

    transport.isDown = true;
    transport.Close(last);
    Run(2);
    ask();
    ask();
    Run(2);
    EXPECT_THAT(results, ElementsAre(false, false));
}

TEST_F(GameRequestManagerTest, WhatWaitsGoesOutInOrderWithTheNextConnection) {
    answers = false;
    Connect();
    auto heardOf = Request(), unheard = Request(), answered = Request();
    answered->Send();
    Run(0.1);
    Push(last, "ThrowBall", frames[0].requestId);
    heardOf->Send();
    Run(0.1);
    transport.Close(last);
    Run(1);
    unheard->SendIgnoreResponse();
    Run(50);
    EXPECT_THAT(heard, ElementsAre(0, kTimedOut)) << "nobody waits for ever, unless they want to";
    heard.clear();
    heardOf->ContinueRequest();
    frames.clear();
    answers = true;
    MatchConnection().Reconnect();
    Run(1);
    EXPECT_THAT(frames, SizeIs(2));
    EXPECT_THAT(heard, ElementsAre(0, 0));
}

TEST_F(GameRequestManagerTest, MayEndFromWithinAReply) {
    Connect();
    auto first = Request(), second = Request();
    first->OnResponse([&](auto, auto&) {
        heard.push_back(1);
        Module<GameRequestManager>::Destroy();
    });
    first->Send();
    second->Send();
    Run(1);
    EXPECT_THAT(heard, ElementsAre(1));
    EXPECT_EQ(closed, 1);
}

}
