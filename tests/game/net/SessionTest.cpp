#include "game/net/Session.h"

#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"
#include "game/core/providers/PlayerKey.h"
#include "tests/game/core/ChangedValue.h"

#include <gtest/gtest.h>

using namespace game;

TEST(Session, AddressesCarryTheServersKey) {
    const ChangedValue server(Session::server, "https://10.0.0.5:7421#sha256//a+/=");
    EXPECT_EQ(Session::MatchServer(), "wss://10.0.0.5:7421/prod#sha256//a+/=");
    EXPECT_EQ(Session::WithKey("/a"), Session::WithKey("https://10.0.0.5:7421/a"));
    for (const char* named : {"https://10.0.0.5:74210/a?b", "http://192.168.1.1/a?b", "/a?b",
                              "https://10.0.0.5:7421@router/a?b#sha256//other"})
        EXPECT_EQ(Session::WithKey(named), "https://10.0.0.5:7421/a?b#sha256//a+/=")
            << "no server names another";
    Session::server = "http://127.0.0.1:7421";
    EXPECT_EQ(Session::MatchServer(), "ws://127.0.0.1:7421/prod");
}

TEST(Session, EachServerHearsAnotherId) {
    const engine::TempFolder folder;
    engine::Settings::Open(folder / "settings.json");
    // The address, and the name that the id is made for: the server's key or, if it has none, its host.
    const std::pair<const char*, const char*> cases[] = {
        {"http://127.0.0.1:7421", ""},
        {"http://localhost:1#sha256//a+/=", ""}, // which nobody has verified
        {"https://10.0.0.5:7421#sha256//a+/=", "sha256//a+/="},
        {"https://bowling.example:7421#sha256//a+/=", "sha256//a+/="}, // the same, from elsewhere
        {"https://Bowling.example", "https://bowling.example"},
    };
    for (const auto& [address, name] : cases) {
        const ChangedValue server(Session::server, address);
        EXPECT_EQ(Session::DeviceId(), SysInfo::deviceId(name)) << address;
    }
}
