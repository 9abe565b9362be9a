#include "common/records/CommonRecords.h"
#include "engine/base/Clock.h"
#include "engine/net/DirectTransport.h"
#include "engine/scene/World.h"
#include "game/net/HideSecrets.h"
#include "game/net/NetAsyncOperation.h"
#include "game/net/Session.h"
#include "game/net/WebRequestManager.h"
#include "tests/game/core/ChangedValue.h"
#include "tests/game/net/NetStates.h"

#include <gmock/gmock.h>

using namespace game;
using engine::Spoil;
using testing::ElementsAre;

namespace {

class WebRequestTest : public testing::Test {
protected:
    WebRequestTest() { engine::Clock::SetStepped(true); }
    ~WebRequestTest() override { engine::Clock::SetStepped(false); }

    engine::HttpReply Answer(const engine::HttpRequest& request) {
        if (isPlain) {
            plain = request;
            return {.status = 200,
                    .body = NetMsgHelper::Serialize(ServerMsg<MaterialItem>{{}, MaterialItem{}})};
        }
        received.push_back(NetMsgHelper::Deserialize<RequestParameter>(request.body).value());
        headers = request.headers;
        times.push_back(engine::Clock::RealTime());
        ServerMsg<MaterialItem> reply{status, MaterialItem{.id = int(received.size())}};
        return {.status = 200, .body = NetMsgHelper::SerializeAndEncrypt(reply)};
    }
    void Run(double seconds) {
        for (const double end = engine::Clock::RealTime() + seconds; engine::Clock::RealTime() < end;) {
            engine::Clock::Advance(0.05f);
            transport.Step();
            manager.Update();
        }
    }
    IGameRequest& Ask(ERequestType type) {
        return manager
            .GetNewRequest<MaterialItem>(
                "http://server/Ask", MaterialItem{.id = 5},
                [this](EErrorCode code, const std::optional<MaterialItem>& reply, const std::string&) {
                    answers.emplace_back(int(code), reply ? reply->id : 0);
                })
            .RequestType(type);
    }

    engine::DirectTransport transport{{.answer = [this](auto& request) { return Answer(request); }}};
    WebRequestManager manager;
    EErrorCode status{};
    std::vector<RequestParameter> received;
    std::vector<double> times;
    engine::HttpHeaders headers;
    std::vector<std::pair<int, int>> answers; // code and id
    bool isPlain = false;                     // the server that is asked
    engine::HttpRequest plain;
};

TEST_F(WebRequestTest, WaitsForItsRelease) {
    IGameRequest& request = Ask(ERequestType::Once);
    Run(1);
    EXPECT_TRUE(received.empty());
    const ChangedValue token(Session::token, "secret");
    request.AppendThrowData("dGhyb3c=").SendRequest();
    EXPECT_TRUE(request.Requesting());
    Run(3);
    ASSERT_EQ(received.size(), 1u);
    EXPECT_EQ(NetMsgHelper::GetDecryptedData(received[0].data), R"({"id":5,"num":0})");
    EXPECT_EQ(received[0].extraData, "dGhyb3c=");
    EXPECT_THAT(headers, testing::Contains(std::pair(std::string(kTokenHeader), std::string("secret"))));
    EXPECT_THAT(answers, ElementsAre(std::pair(0, 1)));
}

TEST_F(WebRequestTest, SpeaksPlainlyWithOtherServers) {
    isPlain = true;
    Ask(ERequestType::Once)
        .Encrypt(false)
        .RequestMethod(ERequestMethod::GET)
        .SetRequestHeader("language", "en")
        .SetRequestHeader("language", "fi")
        .SendRequest();
    Run(1);
    EXPECT_EQ(plain.method, "GET");
    EXPECT_THAT(plain.body, testing::StartsWith(R"({"data":{"id":5,"num":0},)"));
    EXPECT_THAT(plain.headers, testing::Contains(std::pair(std::string("language"), std::string("fi"))));
    EXPECT_EQ(std::ranges::count(plain.headers, "language", &std::pair<std::string, std::string>::first), 1);
    EXPECT_THAT(answers, ElementsAre(std::pair(0, 0)));
}

TEST_F(WebRequestTest, EndsByItsKind) {
    struct {
        ERequestType type;
        EErrorCode status;
        std::optional<Spoil> spoil;
        std::vector<int> codes;
        bool isOpen;
    } const cases[] = {
        {ERequestType::Once, EErrorCode::WaitingResult, {}, {2}, false},
        {ERequestType::Once, EErrorCode::None, Spoil::Cut, {0}, false},
        {ERequestType::Once, EErrorCode::None, Spoil::Garble, {401}, false},
        {ERequestType::HaltOnceReceived, EErrorCode::WaitingResult, {}, {}, true},
        {ERequestType::HaltOnceReceived, EErrorCode::CoinNotEnough, Spoil::Cut, {701}, false},
        {ERequestType::HaltByUser, EErrorCode::WaitingResult, {}, {}, true},
        {ERequestType::HaltByUser, EErrorCode::None, Spoil::Cut, {0, 0}, true},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        answers.clear();
        status = test.status;
        if (test.spoil) transport.SpoilNext("Ask", *test.spoil);
        engine::Handle<IGameRequest> request = Ask(test.type).SendRequest();
        Run(3.5);
        std::vector<int> codes;
        for (auto& [code, id] : answers) codes.push_back(code);
        codes.resize(std::min(codes.size(), test.codes.size()));
        EXPECT_EQ(codes, test.codes);
        EXPECT_EQ(request && request->Requesting(), test.isOpen);
        EXPECT_EQ(received.size() == 1, test.type == ERequestType::Once && test.spoil != Spoil::Cut);
        if (request) request->Abort();
        Run(1);
        received.clear();
    }
}

TEST_F(WebRequestTest, WaitsForTheLine) {
    for (const ERequestType type : {ERequestType::Once, ERequestType::HaltOnceReceived}) {
        SCOPED_TRACE(int(type));
        transport.isDown = true;
        Ask(type).SendRequest();
        Run(8);
        EXPECT_THAT(answers, testing::IsEmpty());
        transport.isDown = false;
        Run(5);
        EXPECT_EQ(received.size(), 1u);
        EXPECT_THAT(answers, ElementsAre(std::pair(0, 1)));

        transport.isDown = true;
        Ask(type).SendRequest();
        Run(20);
        transport.isDown = false;
        Run(5);
        EXPECT_EQ(received.size(), 1u) << "the player was told that it wasn't done";
        EXPECT_EQ(answers.back().first, 400);
        answers.clear();
        received.clear();
    }
}

TEST_F(WebRequestTest, PollsOnTimeWithTheSameRequest) {
    transport.latency = 10;
    Ask(ERequestType::HaltByUser).RequestInterval(2).SendRequest();
    Run(21);
    ASSERT_GE(received.size(), 10u);
    for (std::size_t i = 1; i < received.size(); i++) {
        EXPECT_NEAR(times[i] - times[i - 1], 2, 0.11);
        EXPECT_EQ(received[i].requestId, received[0].requestId);
        EXPECT_EQ(received[i].data, received[0].data);
        EXPECT_NE(received[i].msgId, received[i - 1].msgId);
    }
    EXPECT_GE(answers.size(), 4u);
    EXPECT_EQ(answers.front(), std::pair(0, 1));
}

TEST_F(WebRequestTest, GivesUpAPollThatIsNeverAnswered) {
    transport.isDown = true;
    Ask(ERequestType::HaltByUser).ErrorRetryCount(3).SendRequest();
    Ask(ERequestType::HaltByUser).ErrorRetryCount(100).RequestTimeout(5).SendRequest();
    Run(12);
    EXPECT_THAT(answers, ElementsAre(std::pair(400, 0), std::pair(403, 0)));

    answers.clear();
    Ask(ERequestType::HaltByUser).ErrorRetryCount(3).Untiring().SendRequest();
    Run(4);
    transport.isDown = false;
    Run(2);
    ASSERT_FALSE(answers.empty());
    EXPECT_EQ(answers.front(), std::pair(400, 0));
    EXPECT_EQ(answers.back().first, 0);
}

TEST_F(WebRequestTest, LeavesTheTimeOfAMatchOut) {
    GameFramework framework;
    StateManager& states = *GameFramework::gameStateManager();
    states.statesRoot = "Net";
    Ask(ERequestType::HaltByUser).RequestTimeout(5).SendRequest();
    Run(2);
    states.PushState("MatchPlayState");
    ASSERT_EQ(states.CurrentStateName(), "MatchPlayState");
    Run(1);
    const std::size_t before = received.size();
    Run(60);
    EXPECT_EQ(received.size(), before);
    states.PopState();
    answers.clear();
    transport.SpoilNext("Ask", Spoil::Cut);
    Run(3);
    ASSERT_FALSE(answers.empty());
    EXPECT_EQ(answers.front().first, 0);
}

TEST_F(WebRequestTest, MayEndEverythingFromWithinAReply) {
    auto end = [&](EErrorCode, const std::optional<MaterialItem>& reply, const std::string& info) {
        manager.Dispose();
        EXPECT_EQ(reply->id, 1);
        EXPECT_FALSE(info.empty());
        answers.emplace_back(1, 1);
    };
    manager.GetNewRequest<MaterialItem>("http://server/End", MaterialItem{}, end).SendRequest();
    Ask(ERequestType::Once).SendRequest();
    Run(3);
    EXPECT_THAT(answers, ElementsAre(std::pair(1, 1)));
}

// An older server lacks its route, which is told at once.
TEST_F(WebRequestTest, MayStartOthersOrEndAllWithoutARoute) {
    const auto askInVain = [this](std::function<void()> then) {
        const auto hear = [then](EErrorCode, const std::optional<MaterialItem>&, const std::string&) {
            then();
        };
        manager.GetNewRequest<MaterialItem>("", MaterialItem{}, hear).SendRequest();
    };
    askInVain([this] {
        for (int i = 0; i < 20; i++) Ask(ERequestType::Once).SendRequest();
    });
    Ask(ERequestType::Once).SendRequest();
    Run(1);
    EXPECT_EQ(answers.size(), 21u);
    askInVain([this] { manager.Dispose(); });
    Ask(ERequestType::Once).SendRequest();
    Run(1);
    EXPECT_EQ(received.size(), 21u);
}

engine::Task Await(NetAsyncOperation<MaterialItem> operation, std::vector<int>& results) {
    try {
        const MaterialItem reply = co_await operation;
        results.push_back(reply.id);
    } catch (const LogicException& failure) {
        results.push_back(-int(failure.Code));
    }
}

TEST_F(WebRequestTest, CompletesEveryAwaiter) {
    std::vector<int> results;
    engine::Entity owner;
    auto start = [&](std::string url) -> IGameRequest& {
        NetAsyncOperation<MaterialItem> operation;
        IGameRequest& request =
            manager.GetNewRequest<MaterialItem>(std::move(url), MaterialItem{}, operation.Report());
        StartTask(owner, Await(operation, results));
        request.SendRequest();
        return request;
    };
    auto run = [&] {
        Run(0.2);
        engine::World::RunFrame(0.01f, false);
        return std::exchange(results, {});
    };
    start("http://server/Ask");
    EXPECT_THAT(run(), ElementsAre(1));
    status = EErrorCode::ClubMemberFull;
    start("http://server/Ask");
    EXPECT_THAT(run(), ElementsAre(-int(EErrorCode::ClubMemberFull)));
    start(""); // an older server doesn't have it
    EXPECT_THAT(run(), ElementsAre(-int(EErrorCode::Unknow)));
    start("http://server/Ask").Abort();
    EXPECT_THAT(run(), ElementsAre(-400));
    start("http://server/Ask");
    manager.Dispose();
    EXPECT_THAT(run(), ElementsAre(-400));
    engine::World::Quit();
}

TEST(HideSecrets, LeavesNothingToSignInOrPayWith) {
    EXPECT_EQ(
        HideSecrets(R"({"name":"Ada","token":"t0","receipt":"{\"orderId\":\"1\"}","type":1,"deviceId":"d"})"),
        R"({"name":"Ada","token":"...","receipt":"...","type":1,"deviceId":"..."})");
    EXPECT_EQ(HideSecrets(R"({"token":"cut)"), R"({"token":"...)");
}

}
