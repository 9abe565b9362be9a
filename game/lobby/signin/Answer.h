// A message to the player that a task waits for:
//
//     const Answer isAgain({.content = …, .okString = LocalizeKey::retry(), .noString = LocalizeKey::no()});
//     co_await isAgain.Given();
//     if (isAgain.IsYes()) …
//
// The back key asks whether to leave the game, as nothing else may lead out. Who stays is asked anew.
#pragma once
#include "engine/scene/Task.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/UIManager.h"

namespace game {

// `stays` is called when the player doesn't.
inline void AskToQuit(const PopupHandler& stays = [] {}) {
    UIManager::Instance().ShowCommonPopup("", LocalizeKey::quitGameTip(), LocalizeKey::no(),
                                          LocalizeKey::yes(), stays, GameFramework::QuitGame, stays);
}

class Answer {
public:
    Answer() = default; // nothing is asked: whoever waits for this waits for ever
    explicit Answer(CommonPopupWindowData question) { Ask(question, given); }
    engine::detail::WaitAwaiter Given() const {
        return engine::Until([given = given] { return given->has_value(); });
    }
    bool IsYes() const { return given->value(); } // once it is given; also if `isOver` has settled it

private:
    using Reply = std::shared_ptr<std::optional<bool>>; // the message fills it, also when this is gone

    static void Ask(const CommonPopupWindowData& question, const Reply& given) {
        const auto askAgain = [question, given] { Ask(question, given); };
        CommonPopupWindowData asked = question;
        asked.okHandler = asked.overHandler = [given] { *given = true; };
        asked.noHandler = [given] { *given = false; };
        asked.closeHandler = [askAgain] { AskToQuit(askAgain); }; // by the back key
        UIManager::Instance().ShowMessage(std::move(asked));
    }

    Reply given = std::make_shared<std::optional<bool>>();
};

}
