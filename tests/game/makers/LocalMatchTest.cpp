#include "engine/base/Guard.h"
#include "engine/net/WebSocket.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/makers/ServerMatchControl.h"
#include "game/makers/WebsocketManagerLocal.h"
#include "tests/engine/base/WaitUntil.h"
#include "tests/game/makers/MakersTest.h"

using namespace engine;
using namespace testing;

namespace game {

namespace {

class LocalMatchTest : public MakersTest {
protected:
    LocalMatchTest() {
        SetLogSink([](LogLevel, const std::string&) {}); // the server logs on a thread of its own
        EXPECT_TRUE(host.InitializeServer(0));
    }

    // Another player, and all that the server tells it.
    struct Player {
        explicit Player(const std::string& url)
            : socket(OpenWebSocket(url, {},
                                   {.received = [this](std::string frame) { frames.push_back(frame); }})) {
            Until([&] { return socket->IsOpen(); });
        }
        void Search(const std::string& name) {
            MatchSearchRequest search;
            search.userAttr.playerInfo.userId = search.userAttr.playerInfo.name = name;
            socket->SendBytes(game::Message(RequestCommand::MatchSearch, search).ToBuffer());
        }
        WebMatchResponse Found() {
            Until([&] { return !frames.empty(); });
            const auto message = NetMsgHelper::BufferToData<WebMatchResponse>(frames.front());
            frames.erase(frames.begin());
            return message.value().body.value();
        }
        std::vector<std::string> frames;
        std::unique_ptr<Socket> socket;
    };
    static void Until(const std::function<bool()>& done) {
        if (!WaitUntil(done)) throw Fault("nothing came");
    }

    WebsocketManagerLocal host;
};

}

TEST_F(LocalMatchTest, PairsTwoWhoSearch) {
    Player ada(host.Url()), bob(host.Url()), eve(host.Url());
    for (const std::string& wrong :
         {std::string(), std::string("short"), std::string(12, '\1'), std::string(500, '\1'),
          game::Message(RequestCommand::MatchSearch, TestRequest{}).ToBuffer(),
          game::Message(RequestCommand::PrepareAdjust, PrepareAdjuestRequest{}).ToBuffer()})
        ada.socket->SendBytes(wrong);
    ada.Search("Ada");
    // She has a place once Bob hears of her; until then he may be the first.
    bob.Search("Bob");
    const WebMatchResponse forAda = ada.Found(), forBob = bob.Found();
    EXPECT_EQ(forAda.opponentInfo.name, "Bob");
    EXPECT_EQ(forBob.opponentInfo.name, "Ada");
    EXPECT_NE(forAda.isFirst, forBob.isFirst);
    EXPECT_EQ(forAda.uuid, "pvp_test");
    eve.Search("Eve");
    EXPECT_EQ(ada.Found().opponentInfo.name, "Bob") << "told again";
    EXPECT_EQ(bob.Found().opponentInfo.name, "Ada");
    EXPECT_TRUE(eve.frames.empty());
}

TEST_F(LocalMatchTest, WhoeverSearchesTwiceTakesBothPlaces) {
    int told = 0;
    ServerMatchControl control;
    const auto tell = [&](const std::string&) { told++; };
    const auto ada = std::make_shared<PVPServer>(control, tell),
               bob = std::make_shared<PVPServer>(control, tell);
    for (const auto& player : {ada, ada, bob}) control.Search(player, {});
    EXPECT_EQ(told, 0);
}

TEST_F(LocalMatchTest, TheGameLearnsItsOpponent) {
    bool isFound = false;
    const Connection found =
        SignalMgr::Subscribe<EGameEvent::WebMatchSuccess>([&](EErrorCode) { isFound = true; });
    Player bob(host.Url());
    bob.Search("Bob");
    host.EstablishConnection();
    Until([&] { return host.IsConnected(); });
    host.OnTestRequest(); // refused
    host.OnSearchMatchRequest(WebsocketManagerLocal::OwnSearch(EMatchType::Solo));
    Until([&] { return isFound; });
    EXPECT_EQ(Match().matchUuid, "pvp_test");
    EXPECT_EQ(Match().opponent.value().Info.name, "Bob");
    WebsocketManagerLocal second;
    EXPECT_FALSE(second.InitializeServer(host.Port())) << "another hosts there";
    EXPECT_EQ(second.Url(), host.Url());
}

}
