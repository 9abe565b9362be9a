#include "game/core/signal/SignalMgr.h"

#include <gtest/gtest.h>

using namespace game;

namespace {
struct Listener : engine::Entity {
    void OnClick(int index) { clicks.push_back(index); }
    std::vector<int> clicks;
};
}

TEST(SignalMgr, ReachesListenersWhileTheyCare) {
    auto listener = std::make_unique<Listener>();
    SignalMgr::Raise(EGameEvent::ChooseBallClick, 1);
    {
        auto subscription =
            SignalMgr::Subscribe(EGameEvent::ChooseBallClick, listener.get(), &Listener::OnClick);
        SignalMgr::Raise(EGameEvent::ChooseBallClick, 2);
    }
    SignalMgr::Raise(EGameEvent::ChooseBallClick, 3);
    EXPECT_EQ(listener->clicks, std::vector{2});
    auto subscription = SignalMgr::Subscribe(EGameEvent::ChooseBallClick, listener.get(), &Listener::OnClick);
    listener.reset();
    SignalMgr::Raise(EGameEvent::ChooseBallClick, 4);
}

TEST(SignalMgr, RefusesOtherArguments) {
    SignalMgr::Raise(EGameEvent::CashChanged, "to nobody");
    auto subscription = SignalMgr::Subscribe<bool>(EGameEvent::CashChanged, [](bool) { FAIL(); });
    EXPECT_THROW(SignalMgr::Raise(EGameEvent::CashChanged), engine::Fault);
    EXPECT_THROW((void)SignalMgr::Subscribe<int>(EGameEvent::CashChanged, [](int) {}), engine::Fault);
}
