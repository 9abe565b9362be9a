// A message to the player that a task waits for:
//
//     const Answer isAgain({.content = …, .okString = LocalizeKey::retry(), .noString = LocalizeKey::no()});
//     co_await isAgain.Given();
//     if (isAgain.IsYes()) …
#pragma once
#include "engine/scene/Task.h"
#include "game/ui/framework/UIManager.h"

namespace game {

class Answer {
public:
    Answer() = default; // to nothing: it never comes
    explicit Answer(CommonPopupWindowData question) {
        question.okHandler = [given = given] { *given = true; };
        question.noHandler = [given = given] { *given = false; }; // also when it closes without an answer
        UIManager::Instance().ShowMessage(std::move(question));
    }
    engine::detail::WaitAwaiter Given() const {
        return engine::Until([given = given] { return given->has_value(); });
    }
    bool IsYes() const { return given->value(); }

private:
    std::shared_ptr<std::optional<bool>> given = std::make_shared<std::optional<bool>>();
};

}
