#include "game/net/Session.h"

#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"
#include "game/core/providers/SysInfo.h"

#include <gtest/gtest.h>

using namespace game;

namespace {

TEST(Session, AddressesCarryTheServersKey) {
    const std::string before = std::exchange(Session::server, "https://10.0.0.5:7421#sha256//a+/=");
    EXPECT_EQ(Session::MatchServer(), "wss://10.0.0.5:7421/prod#sha256//a+/=");
    EXPECT_EQ(Session::AddressOn("/a"), Session::WithKey("https://10.0.0.5:7421/a"));
    for (const char* named : {"https://10.0.0.5:74210/a?b", "http://192.168.1.1/a?b", "/a?b",
                              "https://10.0.0.5:7421@router/a?b#sha256//other"})
        EXPECT_EQ(Session::WithKey(named), "https://10.0.0.5:7421/a?b#sha256//a+/=")
            << "no server names another";
    Session::server = "http://127.0.0.1:7421";
    EXPECT_EQ(Session::MatchServer(), "ws://127.0.0.1:7421/prod");
    Session::server = before;
}

TEST(Session, EachServerHearsAnotherId) {
    const engine::TempFolder folder;
    engine::Settings::Open(folder / "settings.json");
    const std::string before = Session::server;
    const std::pair<const char*, const char*> cases[] = {
        {"http://127.0.0.1:7421", ""},
        {"http://localhost:1#sha256//a+/=", ""}, // which nobody has verified
        {"https://10.0.0.5:7421#sha256//a+/=", "sha256//a+/="},
        {"https://bowling.example:7421#sha256//a+/=", "sha256//a+/="}, // the same, from elsewhere
        {"https://Bowling.example", "https://bowling.example"},
    };
    for (const auto& [address, server] : cases) {
        Session::server = address;
        EXPECT_EQ(Session::DeviceId(), SysInfo::deviceId(server)) << address;
    }
    Session::server = before;
}

}
