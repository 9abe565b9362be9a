// Pages that the game leads to. Who publishes it writes them here; to empty ones, the game offers no way.
#pragma once
#include <array>
#include <string>

namespace game::WebAddresses {

inline std::string gamePage;
inline std::string deepLink; // opens the game; its query tells what for, such as an invitation
inline std::string privacyPolicy, termsOfUse; // of subscriptions
inline std::string storeSubscriptions = "https://lanecrest.example/store/account/subscriptions";

// Servers that the makers' tools offer to play on.
inline std::array<std::string, 2> developers = {"dev1.lanecrest.example", "dev2.lanecrest.example"};

}
