// What the popup for short messages is opened with; see UIManager::ShowCommonPopup.
#pragma once
#include <functional>
#include <string>

namespace game {

using PopupHandler = std::function<void()>;

struct CommonPopupWindowData {
    bool lackCoin = false, lackCash = false; // offers ways to get more
    bool isFinal = false;                    // a tap meant for what lies below isn't "ok"
    bool comesFirst = false; // an open message waits until it is answered, and a play begins behind it
    bool isNoMain = false;   // "no" stands out, in the place where "ok" is elsewhere
    std::string title, content, okString, noString;
    // Called once it has begun to close.
    PopupHandler okHandler, noHandler;
    PopupHandler closeHandler; // when it closes without an answer; else that counts as "no"
    // What it tells of may pass: once this says so, it closes by itself and calls overHandler alone.
    std::function<bool()> isOver;
    PopupHandler overHandler;

    PopupHandler Unanswered() const { return closeHandler ? closeHandler : noHandler; }
};

}
