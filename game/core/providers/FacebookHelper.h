// The player's social network. There is none yet.
#pragma once
#include "engine/base/Entity.h"
#include "engine/render/ImageData.h"

#include <functional>
#include <string>

namespace game {

class FacebookHelper : public engine::Entity {
public:
    void HandleAppLink() {} // the link that the game was opened with

    static inline bool isLoggedIn = false;
    static inline std::string facebookId;                                    // empty until then
    static void Login(const std::function<void()>& answered) { answered(); } // isLoggedIn says how it went
    static void Logout() { isLoggedIn = false; }
    static void ShareGame(const std::string& /*link*/) {}

    // An empty picture when none can be had.
    static void GetFacebookNamePicture(const std::string& /*facebookId*/,
                                       std::function<void(const std::string&)> /*nameCallback*/,
                                       std::function<void(engine::ImageData)> avatarCallback) {
        if (avatarCallback) avatarCallback({});
    }
};

}
