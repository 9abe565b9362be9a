// The WeChat app on the device. A port brings it; the desktop has none.
#pragma once
#include "game/core/providers/Provided.h"

#include <functional>
#include <string>

namespace game {

class WeChatApp : public Provided<WeChatApp> {
public:
    virtual ~WeChatApp() = default;
    // Answers on the main thread, with a code by which the web service gives tokens. Without one, `error`
    // says why.
    virtual void Login(std::function<void(const std::string& code, const std::string& error)> answer) {
        answer("", "not available");
    }
    virtual void Share(const std::string& /*link*/, const std::string& /*title*/,
                       const std::string& /*text*/) {}
};

}
