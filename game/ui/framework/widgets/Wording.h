// Beside a text that consists of words and values: writes it anew when the player chooses another language.
//
//     Wording::Say(*level, [reached] { return GameUtil::GetLevelString(reached); });
#pragma once
#include "engine/canvas/Text.h"

namespace game {

class Wording final : public engine::Component {
public:
    // Shows these words now and after each change of the language. Nobody else may set the text then.
    static void Say(engine::Text& text, std::function<std::string()> words);

private:
    std::function<std::string()> words;
    engine::Connection languageChanges;
};

}
