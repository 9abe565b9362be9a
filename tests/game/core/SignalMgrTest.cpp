/*
 * Checks how raised events reach their listeners. Subscribe returns a connection, and the listener
 * is called by Raise as long as that connection and, for a member function, its object exist.
 * Subscriptions are kept outside the tests, so each test holds its connections in local variables
 * that end them. SigFunc works alike but also brings back an answer.
 */
#include "game/core/signal/SignalMgr.h"

#include "game/core/signal/SigFunc.h"
#include "tests/engine/base/CaughtLog.h"

#include <gtest/gtest.h>

using namespace game;

struct BallClicks : engine::Entity {
    void OnClick(int index) { clicks.push_back(index); }
    std::vector<int> clicks;
};
struct EndedListener : engine::Entity {
    void OnSync() { ADD_FAILURE() << "called after its end"; }
};

TEST(SignalMgr, ReachesListenersWhileTheyCare) {
    constexpr auto kClick = EGameEvent::ChooseBallClick;
    auto listener = std::make_unique<BallClicks>();
    SignalMgr::Raise<kClick>(1);
    {
        // The subscription lasts for this block only, so of 1, 2 and 3 the listener hears just the
        // 2.
        const auto subscription = SignalMgr::Subscribe<kClick>(listener.get(), &BallClicks::OnClick);
        SignalMgr::Raise<kClick>(2);
    }
    SignalMgr::Raise<kClick>(3);
    EXPECT_EQ(listener->clicks, std::vector{2});

    const auto subscription = SignalMgr::Subscribe<kClick>(listener.get(), &BallClicks::OnClick);
    // The connection outlives its listener here, so Raise itself has to notice that the object has
    // gone.
    listener.reset();
    SignalMgr::Raise<kClick>(4); // reaches nobody
}

TEST(SignalMgr, GoesOnWhateverAListenerDoes) {
    CaughtLog log;
    std::string calls;
    const auto listen = [](std::function<void()> call) {
        return SignalMgr::Subscribe<EGameEvent::OnSyncData>(call);
    };
    // Subscribed first, so its exception comes before the others have had their turn. They are
    // called all the same, and the message is logged.
    const auto failing = listen([] { throw std::runtime_error("on purpose"); });
    engine::Connection once;
    // Declared before it is assigned, because the function resets its own connection. It has to
    // stay intact until it returns, which "still " proves.
    once = listen([&] {
        calls += "once ";
        once.Reset();
        calls += "still ";
    });
    auto listener = std::make_unique<EndedListener>();
    // Ends the object before `ended` has its turn in the same Raise. In the second Raise there is
    // nothing left to reset.
    const auto ending = listen([&] { listener.reset(); });
    const auto ended = SignalMgr::Subscribe<EGameEvent::OnSyncData>(listener.get(), &EndedListener::OnSync);
    const auto last = listen([&] { calls += "last "; });
    SignalMgr::Raise<EGameEvent::OnSyncData>();
    SignalMgr::Raise<EGameEvent::OnSyncData>();
    // The first Raise gives "once still last ", the second only "last ".
    EXPECT_EQ(calls, "once still last last ");
    EXPECT_NE(log.faults.find("on purpose"), std::string::npos);
}

TEST(SignalMgr, TurnsWhatIsRaisedIntoWhatItCarries) {
    std::string told;
    auto subscription = SignalMgr::Subscribe<EGameEvent::OnClickLink>([&](std::string id) { told = id; });
    // The literal is a const char*, while this event carries a std::string.
    SignalMgr::Raise<EGameEvent::OnClickLink>("a literal");
    EXPECT_EQ(told, "a literal");
}

TEST(SignalMgr, KeepsNothingOfThoseWhoHaveLeft) {
    const auto held = std::make_shared<int>();
    for (int i = 0; i < 100; i++) { // each leaves at the end of its turn
        const auto listening = SignalMgr::Subscribe<EGameEvent::SwitchToBackground>([held] { (void)*held; });
    }
    // One count is `held` itself. Of the 100 copies in the listeners one may linger at most.
    EXPECT_LE(held.use_count(), 2) << "although nobody has raised it";
}

TEST(SignalMgr, TheLastAnswerCounts) {
    using Wanted = SigFunc<EGameEvent::RefreshShopInfo, int, std::string>;
    // Without a listener the answer is the default value of its type, 0 for an int.
    EXPECT_EQ(Wanted::RaiseRet("chest"), 0) << "nobody listens";
    const auto first = Wanted::Subscribe([](const std::string&) { return 3; });
    {
        const auto second = Wanted::Subscribe([](const std::string& name) { return int(name.size()); });
        // The later listener is asked last and gives the length of "chest", 5. Once it has left,
        // the 3 of the first counts again.
        EXPECT_EQ(Wanted::RaiseRet("chest"), 5);
    }
    EXPECT_EQ(Wanted::RaiseRet("chest"), 3);
}
