// Pages that the game leads to; who publishes it sets them.
#pragma once
#include <string>

namespace game::WebAddresses {

inline std::string gamePage = "https://lanecrest.example/page";
inline std::string deepLink =
    "https://lanecrest.example/deeplink.php"; // opens the game, with what its query says

}
