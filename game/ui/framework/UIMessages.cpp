// The part of UIManager that shows messages, one after another.
#include "engine/base/Guard.h"
#include "game/ui/framework/UIManager.h"

#include <array>

namespace game {

namespace {

std::array<PopupHandler*, 4> HandlersOf(CommonPopupWindowData& message) {
    return {&message.okHandler, &message.noHandler, &message.closeHandler, &message.overHandler};
}

bool LookAlike(const CommonPopupWindowData& one, const CommonPopupWindowData& other) {
    return one.lackCoin == other.lackCoin && one.lackCash == other.lackCash && one.title == other.title &&
           one.content == other.content && one.okString == other.okString && one.noString == other.noString;
}

CommonPopupWindowData WithoutHandlers(CommonPopupWindowData message) {
    for (PopupHandler* handler : HandlersOf(message)) *handler = {};
    message.isOver = {};
    return message;
}

// Calls the handler only as long as `stage` lives.
void BindTo(const std::weak_ptr<void>& stage, PopupHandler& handler) {
    if (!handler) return;
    handler = [stage, call = std::move(handler)] {
        if (!stage.expired()) call();
    };
}

}

bool UIManager::IsToldAlready(const CommonPopupWindowData& message) const {
    const auto isSame = [&](const CommonPopupWindowData& other) { return LookAlike(message, other); };
    return (GetPopupWindow(EWindow::CommonPopup) && isSame(openMessage)) ||
           std::ranges::any_of(messages, isSame);
}

void UIManager::ShowMessage(CommonPopupWindowData message) {
    const auto handlers = HandlersOf(message);
    const bool isAwaited = std::ranges::any_of(handlers, [](auto* handler) { return bool(*handler); });
    if (!isAwaited && IsToldAlready(message)) return;
    if (GetPopupWindow(EWindow::CommonPopup) && !message.comesFirst)
        return messages.push_back(std::move(message));
    openMessage = WithoutHandlers(message);
    if (!message.comesFirst)
        for (PopupHandler* handler : handlers) BindTo(stage, *handler);
    ShowPopupWindow(EWindow::CommonPopup, {std::move(message)});
}

void UIManager::PutBackMessage(CommonPopupWindowData message) { messages.push_front(std::move(message)); }

// Called once a frame, and not by an answer: that may lead to another window or message first.
void UIManager::ShowNextMessage() {
    if (messages.empty() || GetPopupWindow(EWindow::CommonPopup)) return;
    CommonPopupWindowData next = std::move(messages.front());
    messages.pop_front();
    const bool isOver = next.isOver && next.isOver();
    if (!isOver)
        ShowMessage(std::move(next));
    else if (next.overHandler)
        next.overHandler();
}

void UIManager::AnswerAllMessages() {
    const std::deque<CommonPopupWindowData> waiting = std::move(messages);
    messages.clear();
    for (const CommonPopupWindowData& message : waiting)
        if (const PopupHandler unanswered = message.Unanswered()) engine::RunGuarded("message", unanswered);
    messages.clear(); // what the handlers have asked
}

// ---- kinds of messages. ShowMessage names what these take by position.

void UIManager::ShowCommonPopup(std::string title, std::string content, std::string ok, std::string no,
                                PopupHandler okHandler, PopupHandler noHandler, PopupHandler closeHandler) {
    ShowMessage({.title = std::move(title),
                 .content = std::move(content),
                 .okString = std::move(ok),
                 .noString = std::move(no),
                 .okHandler = std::move(okHandler),
                 .noHandler = std::move(noHandler),
                 .closeHandler = std::move(closeHandler)});
}

void UIManager::ShowCommonPopupOK(std::string title, std::string content, std::string ok,
                                  PopupHandler okHandler, PopupHandler closeHandler) {
    ShowCommonPopup(std::move(title), std::move(content), std::move(ok), "", std::move(okHandler), {},
                    std::move(closeHandler));
}

void UIManager::Confirm(std::string question, std::string yes, std::string no, PopupHandler confirmed) {
    ShowMessage({.isFinal = true,
                 .content = std::move(question),
                 .okString = std::move(yes),
                 .noString = std::move(no),
                 .okHandler = std::move(confirmed)});
}

void UIManager::ShowLackCoinPopup() { ShowMessage({.lackCoin = true}); }
void UIManager::ShowLackCashPopup() { ShowMessage({.lackCash = true}); }

}
