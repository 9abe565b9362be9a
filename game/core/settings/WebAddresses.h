// Pages that the game leads to; who publishes it sets them.
#pragma once
#include <array>
#include <string>

namespace game::WebAddresses {

inline std::string gamePage = "https://lanecrest.example/page";
inline std::string privacyPolicy = "https://lanecrest.example/privacy";
inline std::string termsOfUse = "https://lanecrest.example/terms";
inline std::string storeSubscriptions = "https://lanecrest.example/store/account/subscriptions";
inline std::string deepLink =
    "https://lanecrest.example/deeplink.php"; // opens the game, with what its query says

inline std::array<std::string, 2> developers = {"dev1.lanecrest.example", "dev2.lanecrest.example"};

}
