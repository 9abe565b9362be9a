#include "common/records/SeasonResultRecords.h"
#include "engine/platform/Program.h"
#include "game/core/state/GameState.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/net/GameRequestManager.h"
#include "game/play/match/NewMatchPlay.h"
#include "tests/game/match/MatchServerFrames.h"
#include "tests/game/play/DamagedFiles.h"
#include "tests/game/play/PlayTest.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;

namespace game {

namespace {

void PrepareMatch(EMatchType type = EMatchType::Solo, std::int64_t bet = 0) {
    Module<MatchInfoKeeper>::Instance()->InitializeMatch(
        type, {}, bet, Module<EquipDataKeeper>::Instance()->useEquipBallList);
}

class MatchSearchTest : public GameWindowTest {
protected:
    MatchSearchTest() {
        onFrame = [this](SocketId socket, std::string_view text) { server.Receive(transport, socket, text); };
        server.Answer(EMessageType::MatchSearch, EErrorCode::MatchSearching);
        PrepareMatch();
        Open(EWindow::ChooseLevel);
        Open(EWindow::MatchSearch);
    }
    bool IsSearching() { return Shown() == EWindow::MatchSearch; }
    void AnswerCancel(bool isInTime) {
        server.Answer(EMessageType::MatchSearchCancel, EErrorCode::None,
                      MatchSearchCancelResponseData{isInTime});
    }
    void ExpectKeiko() { // who is found, within five seconds
        for (int i = 0; i < 50 && TextOf("opponent/name") != "Keiko"; i++) Run(0.1f);
        EXPECT_EQ(TextOf("opponent/name"), "Keiko");
    }
    static bool IsConnected() { return Module<GameRequestManager>::Instance()->connectionAlive(); }

    MatchServerFrames server;
};

TEST_F(MatchSearchTest, LastsAsLongAsTheServerAnswers) {
    Run(90);
    EXPECT_TRUE(IsSearching());
    EXPECT_GT(server.Heard(EMessageType::MatchSearch), 20);
    server.FallSilent();
    Run(35);
    EXPECT_FALSE(IsSearching());
    EXPECT_FALSE(IsConnected());
    FindText("No opponent found. Try again.");
}

TEST_F(MatchSearchTest, GoesOnWhileTheWindowIsMinimised) {
    EXPECT_TRUE(PlaysWithOthers());
    ui->CloseTop();
    EXPECT_FALSE(PlaysWithOthers());
}

TEST_F(MatchSearchTest, OutlastsAShortOutage) {
    const auto cut = [this] {
        transport.SpoilNext("MatchSearch", Spoil::Cut);
        transport.isDown = true;
    };
    cut();
    Run(25);
    FindText(LocalizeKey::Get("connection_failed"));
    TapAndWait("ok");
    EXPECT_FALSE(IsSearching());

    transport.isDown = false;
    Open(EWindow::MatchSearch);
    cut();
    Run(10);
    EXPECT_TRUE(IsSearching());
    EXPECT_EQ(ui->currentPopupWindowCount(), 0);
    transport.isDown = false;
    server.Answer(EMessageType::MatchSearch, EErrorCode::None, FoundOpponent());
    ExpectKeiko();
    ui->CloseTop();
}

TEST_F(MatchSearchTest, EndsWhenEachConnectionBreaksWithoutAnAnswer) {
    std::optional<SocketId> last;
    onFrame = [&](SocketId socket, std::string_view) { last = socket; };
    for (int second = 0; second < 30 && IsSearching(); second += 3) {
        Run(3);
        if (last) transport.Close(*last);
        last.reset();
    }
    FindText(LocalizeKey::Get("connection_failed"));
    TapAndWait("ok");
    EXPECT_FALSE(IsSearching());
}

TEST_F(MatchSearchTest, ShowsTheRatingOfASeasonThatHasBegunOverTheLastResult) {
    const auto found = FoundOpponent();
    ui->CloseTop();
    Run(1);
    Player().seasonUpdateRemain = {};
    ReplyTo("MatchGetSeasonInfo", SeasonInfoResponse{1000, 99});
    ReplyTo("SeasonResult", SeasonResultResponse{.eloSeason = 99, .belongings = {.eloScore = 1944}});
    Open(EWindow::MatchSearch);
    Run(1);
    server.Answer(EMessageType::MatchSearch, EErrorCode::None, found);
    ExpectKeiko();
    EXPECT_EQ(TextOf(NeedDeep(ui->GetTop()->Owner(), "self"), "rating"), "1944");
    ui->CloseTop();
}

TEST_F(MatchSearchTest, GoesOnWhenItIsTooLateToCancel) {
    AnswerCancel(false);
    TapAndWait("close");
    EXPECT_TRUE(IsSearching());
    server.Answer(EMessageType::MatchSearch, EErrorCode::None, FoundOpponent());
    Run(1.5); // it asks again
    Back();   // the match has begun
    EXPECT_TRUE(IsSearching());
    EXPECT_EQ(server.Heard(EMessageType::MatchSearchCancel), 1);
    Run(0.7);
    EXPECT_EQ(TextOf("opponent/name"), "Keiko");
    ui->CloseTop();
}

TEST_F(MatchSearchTest, APressThatBeganInTimeCounts) {
    AnswerCancel(true);
    const Vec2 place = Canvas::Main().ToScreen(Find("close").Position());
    Run(1);
    Input::Press(0, place);
    Run(0);
    server.Answer(EMessageType::MatchSearch, EErrorCode::None, FoundOpponent());
    Run(4);
    Input::Release(0, place);
    Run(1);
    EXPECT_FALSE(IsSearching());
    EXPECT_EQ(GameFramework::PriceOfLeaving(), "");
}

TEST_F(MatchSearchTest, OnlyTheLeaguesFeesFillAPot) {
    ui->CloseTop();
    Run(1);
    Player().tag = 1;
    int tenths = 0; // of a second, until the pot is there
    for (EMatchType type : {EMatchType::Solo, EMatchType::BigWin}) {
        server.Answer(EMessageType::MatchSearch, EErrorCode::MatchSearching);
        PrepareMatch(type, 2000);
        Open(EWindow::MatchSearch);
        MatchSearchResponseData found = FoundOpponent();
        found.betCoin = 2000;
        found.currentCoin = 700 + int(type);
        EXPECT_EQ(GameFramework::PriceOfLeaving(), "");
        server.Answer(EMessageType::MatchSearch, EErrorCode::None, found);
        if (type == EMatchType::Solo) {
            for (; tenths < 50 && !IsSeen("pot"); tenths++) Run(0.1f);
        } else {
            for (int i = 0; i < tenths; i++) Run(0.1f);
        }
        EXPECT_EQ(IsSeen("pot"), type == EMatchType::Solo);
        EXPECT_NE(GameFramework::PriceOfLeaving(), "") << "the match has begun";
        EXPECT_EQ(Player().coin, found.currentCoin);
        ui->CloseTop();
        Run(1);
    }
}

TEST_F(MatchSearchTest, CancelsWhateverTheConnectionDoes) {
    AnswerCancel(true);
    TapAndWait("close");
    EXPECT_FALSE(IsSearching());
    EXPECT_FALSE(IsConnected());

    transport.latency = 2; // it is still connecting
    Open(EWindow::MatchSearch);
    const int searches = server.Heard(EMessageType::MatchSearch);
    Back();
    EXPECT_FALSE(IsSearching());
    Run(10);
    EXPECT_FALSE(IsConnected());
    EXPECT_EQ(server.Heard(EMessageType::MatchSearch), searches);

    transport.latency = 0; // the server doesn't say that it has heard
    Open(EWindow::MatchSearch);
    server.FallSilent();
    TapAndWait("close", 16);
    EXPECT_FALSE(IsSearching());
    EXPECT_FALSE(IsConnected());
}

TEST_F(MatchSearchTest, TheTapsThatBeganItDontCancelIt) {
    AnswerCancel(true);
    const Vec2 place = Canvas::Main().ToScreen(Find("close").Position());
    const auto tap = [&] {
        Input::Press(0, place);
        Run(0.05);
        Input::Release(0, place);
        Run(0.15);
    };
    ui->CloseTop();
    Run(1);
    tap();
    ui->ShowWindow(EWindow::MatchSearch);
    for (int i = 0; i < 30; i++) tap();
    EXPECT_TRUE(IsSearching());
    EXPECT_EQ(server.Heard(EMessageType::MatchSearchCancel), 0);
    Run(1);
    tap();
    EXPECT_FALSE(IsSearching());
}

TEST_F(MatchSearchTest, TrustsNoConnectionThatWasThereBefore) {
    AnswerCancel(true);
    TapAndWait("close");
    Module<GameRequestManager>::Instance()->EstablishConnection(); // as the club's page does
    Run(1);
    SocketId lost = 0; // though nobody has been told
    onFrame = [&](SocketId socket, std::string_view text) {
        if (lost == 0) lost = socket;
        if (socket != lost) server.Receive(transport, socket, text);
    };
    Module<GameRequestManager>::Instance()->SendData(EMessageType::SendEmoji, EmojiRequestData{});
    Run(1);
    const int searches = server.Heard(EMessageType::MatchSearch);
    Open(EWindow::MatchSearch);
    Run(1);
    EXPECT_GT(server.Heard(EMessageType::MatchSearch), searches);
}

TEST_F(MatchSearchTest, TellsOnceWhatIsWrong) {
    server.Answer(EMessageType::MatchSearch, EErrorCode::ItemLocked);
    Run(12);
    TapAndWait("ok", 0.5);
    EXPECT_TRUE(IsSearching());
    EXPECT_EQ(ui->currentPopupWindowCount(), 0);
    server.Answer(EMessageType::MatchSearch, EErrorCode::ServerInnerError);
    Run(4);
    FindText(LocalizeKey::Get("server_trouble"));
    EXPECT_FALSE(IsSearching());
}

TEST_F(MatchSearchTest, OffersCoinsToWhoeverCannotPay) {
    server.Answer(EMessageType::MatchSearch, EErrorCode::CoinNotEnough);
    Run(4);
    EXPECT_FALSE(IsSearching());
    FindText("Not enough coins.");
}

// The whole game, which has signed in, and then meets a match server that answers as the test says.
class MatchStartTest : public PlayTest {
protected:
    MatchStartTest() {
        servers.reset(); // before another transport takes their place
        transport.emplace(DirectServer{
            .opened = [](auto, auto&) {},
            .received = [this](auto socket, auto text) { server.Receive(*transport, socket, text); }});
    }
    void Search() {
        server.Answer(EMessageType::MatchSearch, EErrorCode::None, FoundOpponent());
        PrepareMatch();
        UIManager::Instance().ShowWindow(EWindow::MatchSearch);
    }
    MatchServerFrames server;
    std::optional<DirectTransport> transport;
};

TEST_F(MatchStartTest, WhoClosesTheGameBeforeTheLaneIsThereTellsTheOther) {
    server.Answer(EMessageType::LeaveMatch, EErrorCode::None);
    const std::function<bool()> moments[] = {
        [] { return GameFramework::PriceOfLeaving() != ""; }, // somebody is found
        [] { return NewMatchPlay::Current() != nullptr; }};
    for (const auto& moment : moments) {
        const int left = server.Heard(EMessageType::LeaveMatch);
        Search();
        Until(moment);
        EXPECT_FALSE(GameFramework::MayQuit());
        ASSERT_TRUE(Question());
        PartOf(Question()->Owner(), "ok").Need<Button>().Click();
        Until(&IsProgramQuitting);
        EXPECT_EQ(server.Heard(EMessageType::LeaveMatch), left + 1);
        UIManager::Instance().BackToMainPage();
        Frames(150);        // as long as it would wait for an answer
        QuitProgram(false); // for the next moment
    }
}

TEST_F(MatchStartTest, TheQuestionAboutLeavingStaysUntilItIsAnswered) {
    Search();
    Until([] { return NewMatchPlay::Current() != nullptr; });
    EXPECT_FALSE(GameFramework::MayQuit());
    Until([] { return Shown() == EWindow::Battle; });
    AnswerWith("no");
    Frames(60);
    EXPECT_FALSE(Question());
}

TEST_F(MatchStartTest, ALaneThatCantBeBuiltLeadsToTheLobbyAndLetsTheOtherGo) {
    server.Answer(EMessageType::LeaveMatch, EErrorCode::None);
    Search();
    const DamagedFiles halls("Scene/Hall/");
    UntilShown(EWindow::MainPage);
    const int searches = server.Heard(EMessageType::MatchSearch);
    Frames(500);
    EXPECT_EQ(Shown(), EWindow::MainPage);
    EXPECT_EQ(server.Heard(EMessageType::MatchSearch), searches);
    EXPECT_GE(server.Heard(EMessageType::LeaveMatch), 1);

    UIManager::Instance().ShowWindow(EWindow::MatchResult); // where friends agree on another match
    GameFramework::StartChallenge();
    UntilShown(EWindow::MainPage);
    EXPECT_TRUE(IsGameState(EGameState::Running));
}

TEST_F(MatchStartTest, LeadsToTheLane) {
    Search();
    Until([] { return Module<NewMatchPlay>::Instance() && Shown() == EWindow::Battle; });
    EXPECT_EQ(Module<MatchInfoKeeper>::Instance()->matchUuid, "match");
}

}

}
