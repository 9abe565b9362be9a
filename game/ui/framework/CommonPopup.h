// What the popup for short messages is opened with; see UIManager::ShowCommonPopup.
#pragma once
#include <functional>
#include <string>

namespace game {

using PopupHandler = std::function<void()>;

struct CommonPopupWindowData {
    bool lackCoin = false, lackCash = false; // offers the ways to more instead
    std::string title, content, okString, noString;
    // Called once it has begun to close: after the button, or closeHandler when it closes without an answer.
    PopupHandler okHandler, noHandler, closeHandler;
};

}
