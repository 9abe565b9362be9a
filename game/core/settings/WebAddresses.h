// Pages that the game leads to; who publishes it sets them. Those without a value are offered to nobody.
#pragma once
#include <array>
#include <string>

namespace game::WebAddresses {

inline std::string gamePage;
inline std::string deepLink;                  // opens the game, with what its query says
inline std::string privacyPolicy, termsOfUse; // of subscriptions
inline std::string storeSubscriptions = "https://lanecrest.example/store/account/subscriptions";

inline std::array<std::string, 2> developers = {"dev1.lanecrest.example", "dev2.lanecrest.example"};

}
