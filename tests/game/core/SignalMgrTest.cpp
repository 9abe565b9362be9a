#include "game/core/signal/SignalMgr.h"

#include "game/core/signal/SigFunc.h"
#include "tests/engine/base/CaughtLog.h"

#include <gtest/gtest.h>

using namespace game;

namespace {
struct Listener : engine::Entity {
    void OnSync() { ADD_FAILURE() << "called without an owner"; }
    void OnClick(int index) { clicks.push_back(index); }
    std::vector<int> clicks;
};
}

TEST(SignalMgr, ReachesListenersWhileTheyCare) {
    auto listener = std::make_unique<Listener>();
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    {
        auto subscription =
            SignalMgr::Subscribe<EGameEvent::ChooseBallClick>(listener.get(), &Listener::OnClick);
        SignalMgr::Raise<EGameEvent::ChooseBallClick>(2);
    }
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(3);
    EXPECT_EQ(listener->clicks, std::vector{2});
    auto subscription = SignalMgr::Subscribe<EGameEvent::ChooseBallClick>(listener.get(), &Listener::OnClick);
    listener.reset();
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(4);
}

TEST(SignalMgr, GoesOnWhateverAListenerDoes) {
    CaughtLog log;
    std::string calls;
    auto listener = std::make_unique<Listener>();
    engine::Connection once;
    auto listen = [](std::function<void()> call) {
        return SignalMgr::Subscribe<EGameEvent::OnSyncData>(call);
    };
    auto failing = listen([] { throw std::runtime_error("on purpose"); });
    once = listen([&] {
        calls += "once ";
        once.Reset();
        calls += "still ";
    });
    auto ending = listen([&] { listener.reset(); });
    auto ended = SignalMgr::Subscribe<EGameEvent::OnSyncData>(listener.get(), &Listener::OnSync);
    auto last = listen([&] { calls += "last "; });
    SignalMgr::Raise<EGameEvent::OnSyncData>();
    SignalMgr::Raise<EGameEvent::OnSyncData>();
    EXPECT_EQ(calls, "once still last last ");
    EXPECT_NE(log.faults.find("on purpose"), std::string::npos);
}

TEST(SignalMgr, TurnsWhatIsRaisedIntoWhatItCarries) {
    std::string told;
    auto subscription = SignalMgr::Subscribe<EGameEvent::OnClickLink>([&](std::string id) { told = id; });
    SignalMgr::Raise<EGameEvent::OnClickLink>("a literal");
    EXPECT_EQ(told, "a literal");
}

TEST(SignalMgr, KeepsNothingOfThoseWhoHaveLeft) {
    auto held = std::make_shared<int>();
    for (int i = 0; i < 100; i++)
        auto left = SignalMgr::Subscribe<EGameEvent::SwitchToBackground>([held] { (void)*held; });
    EXPECT_LE(held.use_count(), 2) << "although nobody has raised it";
}

TEST(SignalMgr, TheLastAnswerCounts) {
    using Wanted = SigFunc<EGameEvent::RefreshShopInfo, int, std::string>;
    EXPECT_EQ(Wanted::RaiseRet("chest"), 0) << "nobody listens";
    const auto first = Wanted::Subscribe([](const std::string&) { return 3; });
    {
        const auto second = Wanted::Subscribe([](const std::string& name) { return int(name.size()); });
        EXPECT_EQ(Wanted::RaiseRet("chest"), 5);
    }
    EXPECT_EQ(Wanted::RaiseRet("chest"), 3);
}
