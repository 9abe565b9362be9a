#include "common/records/ChallengeRecords.h"
#include "common/records/MatchFrames.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/base/Text.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/TouchTarget.h"
#include "game/core/audio/Heard.h"
#include "game/core/state/GameState.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/ui/actions/FriendActions.h"
#include "server/core/Ask.h"
#include "server/rules/Belongings.h"
#include "server/rules/Friends.h"
#include "tests/game/play/PlayTest.h"
#include "tests/game/ui/framework/GameWindowTest.h"
#include "tests/server/HttpPlayer.h"

using namespace engine;

namespace game {

namespace {

// The window in which the player waits for a friend who was challenged.
class ChallengeWaitTest : public GameWindowTest {
protected:
    void ChallengeAndHear(EErrorCode answer) {
        ReplyTo("Challenge", ChallengeResponse{}, answer);
        Open(EWindow::ChallengeWait);
        Run(1);
    }
};

TEST_F(ChallengeWaitTest, GivesUpAfterHalfAMinute) {
    ChallengeAndHear(EErrorCode::WaitChallengeResponse);
    EXPECT_TRUE(TextOf("status").ends_with(" left")) << TextOf("status");
    Run(27);
    EXPECT_TRUE(IsOpen(EWindow::ChallengeWait));
    const Vec2 cancel = Canvas::Main().ToScreen(Find("cancel").Position()) + Vec2{0, 60}; // its upper edge
    for (int i = 0; i < 80 && !IsOpen(EWindow::CommonPopup); i++) Run(0.05);
    EXPECT_FALSE(IsOpen(EWindow::ChallengeWait));
    Run(0.4);
    Input::Press(0, cancel);
    Run(0.05);
    Input::Release(0, cancel);
    Run(1);
    ASSERT_TRUE(IsOpen(EWindow::CommonPopup)) << "the tap was meant for the button that was there";
    EXPECT_EQ(TextOf("content"), "This challenge has expired.");
    TapAndWait("ok");
    EXPECT_FALSE(ui->Front());
    const std::string last = received.back().json;
    Run(10);
    EXPECT_EQ(received.back().json, last) << "it asks no more";
}

TEST_F(ChallengeWaitTest, SaysWhyNothingComesOfIt) {
    for (auto [code, text] : {std::pair{EErrorCode::FriendRefuseChallenge, "Sorry, I can't play now."},
                              {EErrorCode::ChallengeBusy, "This player is playing right now."},
                              {EErrorCode::ChallengeCancel, "The challenge was withdrawn."}}) {
        ChallengeAndHear(code);
        EXPECT_EQ(TextOf("status"), text);
        const std::size_t asked = received.size();
        TapAndWait("cancel");
        EXPECT_FALSE(IsOpen(EWindow::ChallengeWait));
        EXPECT_EQ(received.size(), asked);
    }
}

// A friend challenges the player, or the player a friend, in the whole game. The banner with a challenge
// hangs at the screen's upper edge.
class ChallengeBannerTest : public PlayTest {
protected:
    struct Friend {
        server::PlayerId id;
        std::string name, token;
    };

    static void Seconds(int seconds) { Frames(seconds * 50); }
    // As long as this holds, or until a challenge that has just come would be over.
    static void WaitWhile(const std::function<bool()>& holds) {
        for (int frames = 35 * 50; frames > 0 && holds(); frames--) Frames(1);
    }

    // ---- the banner
    static Object& Banner(const char* part) {
        return NeedDeep(NeedChild(UIManager::Instance().Owner(), "challenge"), part);
    }
    static bool IsSeen() { return Banner("panel").IsActive(); }
    static bool Shows(const Friend& challenger) {
        return IsSeen() &&
               Banner("challenger").Need<engine::Text>().Shown() == challenger.name + " challenges you!";
    }
    static void UntilSeen(const Friend& challenger) {
        Until([&] { return Shows(challenger); });
    }

    // ---- friends. Each has a device of their own.
    Friend MeetFriend(const std::string& device) {
        server::HttpPlayer account{[this]() -> server::GameServer& { return servers->Now().game; },
                                   servers->Now().store.tables, device, 0, 1};
        server::Store& store = servers->Now().store;
        const server::PlayerId id = store.PlayerOf(account.token);
        server::Visit visit(store, {Me()});
        visit.Mine<server::FriendCircle>().friends.push_back(id);
        visit.Of<server::FriendCircle>(id).friends.push_back(Me());
        visit.Save();
        store.lobby.lastSeen[id] = store.world.now();
        return {id, server::InfoOf(visit, id).GetDisplayName(), account.token};
    }
    // A friend who asks the player to play, and waits so many seconds longer than the usual half a minute.
    Friend MeetChallenger(const std::string& device, double longer = 0) {
        const Friend met = MeetFriend(device);
        server::Lobby& lobby = servers->Now().store.lobby;
        const double now = servers->Now().store.world.now();
        lobby.challenges[met.id] = {met.id, Me(), ChallengeType::Friend, now + longer};
        return met;
    }
    Friend SeeChallenger(const std::string& device, double longer = 0) {
        const Friend met = MeetChallenger(device, longer);
        UntilSeen(met);
        return met;
    }
    server::ChallengeState& StateOf(const Friend& challenger) {
        return servers->Now().store.lobby.challenges.at(challenger.id).state;
    }
    // Friends who haven't been seen for a while can't be met.
    void NoteAsSeen(const Friend& other) {
        servers->Now().store.lobby.lastSeen[other.id] = servers->Now().store.world.now();
    }

    // ---- the player challenges a friend, and waits
    static void Challenge(const Friend& other) {
        ChallengeFriend(PlayerInfo{.name = other.name, .userId = std::to_string(other.id)});
    }
    ChallengeResponse Accept(const Friend& other) { // as the friend does it
        const ChallengeRequest accepts{.operation = ChallengeOperation::ChallengeAccept,
                                       .opponentId = std::to_string(Me())};
        return server::Ask<ChallengeResponse>(servers->Now().game, "Challenge", other.token, 1, accepts)
            .data.value();
    }
    static WindowBase* WaitWindow() { return UIManager::Instance().GetPopupWindow(EWindow::ChallengeWait); }
    static Object& InWaitWindow(const char* part) {
        if (!WaitWindow()) throw Fault("nobody is waited for");
        return PartOf(WaitWindow()->Owner(), part);
    }
};

TEST_F(ChallengeBannerTest, ShowsOneAfterAnotherWhileThePlayerIsFree) {
    int calls = 0;
    const Connection ear = heard.Add([&](AudioEnum sound) { calls += sound == AudioEnum::yourTurn; });
    const Friend first = SeeChallenger("first");
    EXPECT_EQ(calls, 1) << "half a minute is over soon";
    Seconds(20);
    const Friend second = MeetChallenger("second");
    UntilSeen(second); // the other one got no answer

    auto quiet = UIManager::Instance().KeepQuiet(); // as during a search or a play
    Frames(50);
    EXPECT_FALSE(IsSeen());
    EXPECT_EQ(StateOf(second), server::ChallengeState::Busy);
    const Friend third = MeetChallenger("third");
    Seconds(20);
    EXPECT_FALSE(IsSeen()) << "it waits";
    quiet.reset();
    Frames(10);
    EXPECT_TRUE(Shows(third));
}

TEST_F(ChallengeBannerTest, CanBeAnsweredWhateverIsOpen) {
    UIManager::Instance().ShowPopupWindow(EWindow::Setting);
    const Friend challenger = SeeChallenger("first");
    Frames(100);
    Press(Banner("refuse"));
    Frames(10);
    EXPECT_EQ(StateOf(challenger), server::ChallengeState::Refused);
}

TEST_F(ChallengeBannerTest, StaysWholeUntilATouchElsewhereFoldsItUp) {
    CloseWhatCovers();
    const Friend challenger = SeeChallenger("first", 20);
    EXPECT_EQ(Banner("rank").Need<engine::Text>().Shown(), Concat("ID: ", challenger.id));
    Seconds(15);
    EXPECT_TRUE(Shows(challenger));
    ASSERT_TRUE(WhereReached(Banner("accept").Need<TouchTarget>()));
    const Vec2 name = Canvas::Main().ToScreen(Banner("challenger").Position());
    Tap(name);
    EXPECT_TRUE(Banner("accept").IsActive());
    Tap({name.x, kHeight / 2.f});
    EXPECT_FALSE(Banner("accept").IsActive());
    Press(Banner("folded"));
    EXPECT_TRUE(Banner("accept").IsActive());
    Frames(20); // a quick hand
    Tap(WhereReached(Banner("refuse").Need<TouchTarget>()).value());
    Frames(10);
    EXPECT_EQ(StateOf(challenger), server::ChallengeState::Refused);
}

TEST_F(ChallengeBannerTest, ComesBackWhenThePlayerChallengesTheChallenger) {
    CloseWhatCovers();
    const Friend challenger = SeeChallenger("first", 20);
    Tap(Vec2{kWidth, kHeight} / 2.f);
    ASSERT_FALSE(Banner("accept").IsActive());
    const auto isTold = [&] { return Tip() == challenger.name + " challenges you!"; };
    Challenge(challenger);
    Until([] { return Banner("accept").IsActive(); });
    Until(isTold);
    Until([] { return Tip().empty(); });
    WaitWhile(&IsSeen);
    ASSERT_FALSE(IsSeen());
    Challenge(challenger);
    Until(isTold); // who has challenged still waits for an answer in the last moment
}

TEST_F(ChallengeBannerTest, LeavesNothingUnderTheFingerThatComesTooLate) {
    CloseWhatCovers();
    const Friend challenger = SeeChallenger("first");
    Frames(50);
    const Vec2 accept = WhereReached(Banner("accept").Need<TouchTarget>()).value();
    WaitWhile([] { return Banner("accept").Need<Button>().IsInteractable(); });
    Tap(accept);
    Frames(40);
    EXPECT_FALSE(IsSeen());
    EXPECT_EQ(UIManager::Instance().InFront(), EFront::Page) << "nothing below has felt it";
}

TEST_F(ChallengeBannerTest, WhoIsWaitedForInVainCanBeLeft) {
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"back", [] { CanvasInput::backPressed.Raise(); }},
        {"another window", [] { UIManager::Instance().BackToMainPage(); }}};
    for (const auto& [way, leave] : ways) {
        SCOPED_TRACE(way);
        const Friend challenger = SeeChallenger(way);
        NoteAsSeen(challenger);
        Frames(30); // to read it
        Press(Banner("accept"));
        Until([] { return WaitWindow() && WaitWindow()->IsInteractable(); });
        Seconds(3);
        EXPECT_TRUE(InWaitWindow("cancel").Need<Button>().IsInteractable());
        leave();
        Until([] { return !WaitWindow(); });
        Seconds(20);
        EXPECT_FALSE(Question()) << "nothing is left to say";
        EXPECT_TRUE(IsGameState(EGameState::Running));
        EXPECT_TRUE(servers->Now().store.lobby.arranged.empty());
    }
}

TEST_F(ChallengeBannerTest, TheResultBelowGoesOnWhenNobodyComes) {
    CloseWhatCovers();
    MatchInfoKeeper& match = *Module<MatchInfoKeeper>::Instance();
    Windows::FillSample(EWindow::MatchResult);
    match.matchUuid = "last";
    Player().tag = 1; // coins fly first
    const Friend challenger = SeeChallenger("first");
    UIManager::Instance().ShowWindow(EWindow::MatchResult, {Windows::KindOf(EWindow::MatchResult).sample()});
    Frames(25); // a page that opens covers the banner, which then counts as new
    NoteAsSeen(challenger);
    Press(Banner("accept"));
    EXPECT_FALSE(Find("cards").IsActive());
    Until(&Question);
    EXPECT_EQ(Asked(), "No answer came in time. Please try again.");
    EXPECT_TRUE(Find("cards").IsActive());
    EXPECT_EQ(match.matchUuid, "last");
    EXPECT_EQ(match.matchType, EMatchType::Solo);
    Frames(10);
    EXPECT_TRUE(servers->Now().store.lobby.arranged.empty()) << "the other one isn't left waiting";
}

TEST_F(ChallengeBannerTest, ARestartForgetsAnAnswerThatWasAwaited) {
    SeeChallenger("first");
    servers->transport.SpoilNext("Challenge", Spoil::Delay);
    Press(Banner("accept"));
    SignInAnew();
    SeeChallenger("second");
}

TEST_F(ChallengeBannerTest, ShowsTheTimeThatIsLeft) {
    const Friend challenger = MeetChallenger("first");
    servers->Now().store.lobby.challenges.at(challenger.id).runsFrom -= 5;
    UntilSeen(challenger);
    const auto& challenge = servers->Now().store.lobby.challenges.at(challenger.id);
    const double left = challenge.runsFrom + 30 - servers->Now().store.world.now();
    Frames(1);
    const int shown = std::atoi(Banner("countdown").Need<engine::Text>().Shown().c_str());
    EXPECT_LT(shown, left) << "an answer takes a moment";
    EXPECT_GT(shown, left - 5);
}

TEST_F(ChallengeBannerTest, AFriendWhoAcceptsInTheLastMomentIsMet) {
    const Friend other = MeetFriend("first");
    Challenge(other);
    Until(&WaitWindow);
    while (Friends().answerLeft.Left() > 0.05) Frames(1);
    Accept(other);
    Seconds(1);
    EXPECT_EQ(InWaitWindow("status").Need<engine::Text>().Shown(), "Get ready!");
    Seconds(25);
    EXPECT_TRUE(WaitWindow()) << "who has accepted may be slow to come";
    Until([] { return !WaitWindow(); });
    Until(&Question);
    EXPECT_EQ(Asked(), "No answer came in time. Please try again.");
}

TEST_F(ChallengeBannerTest, WhoCancelsAsTheFriendAcceptsPlaysUnlessItIsCancelledAgain) {
    constexpr int kSocketOfFriend = 99;
    const Friend other = MeetFriend("first");
    server::MatchServer& matches = servers->Now().match;
    matches.OnOpened(kSocketOfFriend, other.token);
    for (const bool isAgain : {true, false}) {
        SCOPED_TRACE(isAgain);
        CloseWhatCovers();
        NoteAsSeen(other);
        Challenge(other);
        Until([] { return WaitWindow() && WaitWindow()->IsInteractable(); });
        Frames(60);
        const Vec2 cancel = WhereReached(InWaitWindow("cancel").Need<TouchTarget>()).value();
        FriendChallengeReadyRequestData ready;
        ready.matchUuid = Accept(other).matchUuid;
        Tap(cancel);
        Frames(60);
        EXPECT_EQ(InWaitWindow("status").Need<engine::Text>().Shown(), "Get ready!");
        if (isAgain) Tap(cancel);
        matches.OnReceived(kSocketOfFriend,
                           WriteJson(RequestWrapper{.action = "FriendChallengeReady",
                                                    .data = NetMsgHelper::SerializeAndEncrypt(ready)}));
        Until([] { return !WaitWindow(); });
        Seconds(5);
        EXPECT_FALSE(Question());
        EXPECT_EQ(IsGameState(EGameState::Running), isAgain);
        EXPECT_EQ(matches.Playing(Me()) != nullptr, !isAgain);
        EXPECT_THAT(servers->Now().store.lobby.arranged, testing::IsEmpty());
    }
}

TEST_F(ChallengeBannerTest, GoesWhenTheChallengeIsWithdrawn) {
    const Friend friendly = SeeChallenger("first", 20);
    StateOf(friendly) = server::ChallengeState::Cancelled;
    Seconds(17); // with a heartbeat
    EXPECT_FALSE(IsSeen());
}

TEST_F(ChallengeBannerTest, NeverOffersWhatWasWithdrawnMeanwhile) {
    constexpr double kLonger = 20; // than usual: the first one is seen until the game has heard of the second
    const Friend first = SeeChallenger("first", kLonger);
    const Friend second = MeetChallenger("second", kLonger);
    Seconds(16);
    ASSERT_TRUE(Shows(first));
    StateOf(second) = server::ChallengeState::Cancelled;
    for (int i = 0; i < 35 * 50; i++) {
        Frames(1);
        ASSERT_FALSE(Shows(second));
    }
    EXPECT_FALSE(IsSeen());
}

}

}
