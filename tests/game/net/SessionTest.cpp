#include "game/net/Session.h"

#include <gtest/gtest.h>

using namespace game;

namespace {

TEST(Session, AddressesCarryTheServersKey) {
    const std::string before = std::exchange(Session::server, "https://10.0.0.5:7421#sha256//a+/=");
    EXPECT_EQ(Session::MatchServer(), "wss://10.0.0.5:7421/prod#sha256//a+/=");
    EXPECT_EQ(Session::AddressOn("/a"), Session::WithKey("https://10.0.0.5:7421/a"));
    EXPECT_EQ(Session::WithKey("https://10.0.0.5:74210/a"), "https://10.0.0.5:74210/a");
    Session::server = "http://127.0.0.1:7421";
    EXPECT_EQ(Session::MatchServer(), "ws://127.0.0.1:7421/prod");
    Session::server = before;
}

}
