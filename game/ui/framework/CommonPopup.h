// What the popup for short messages and questions is opened with; see UIManager::ShowCommonPopup.
#pragma once
#include <functional>
#include <string>

namespace game {

using PopupHandler = std::function<void()>;

struct CommonPopupWindowData {
    bool lackCoin = false, lackCash = false; // one at most: then the window writes the message itself
    // "ok" costs something or can't be taken back: no tap that was meant for what lies below may press it.
    bool isFinal = false;
    // The question about leaving: it doesn't wait for the open message, and remains when a play begins.
    bool comesFirst = false;
    bool isNoMain = false; // "no" stands out, in the place where "ok" is elsewhere
    std::string title, content, okString, noString;

    // Called once the window has begun to close.
    PopupHandler okHandler, noHandler;
    PopupHandler closeHandler; // when it closes without an answer; without this one, that counts as "no"
    PopupHandler Unanswered() const { return closeHandler ? closeHandler : noHandler; }

    // Whether the message has lost its point. Then the window closes by itself, and only calls overHandler.
    std::function<bool()> isOver;
    PopupHandler overHandler;
};

}
