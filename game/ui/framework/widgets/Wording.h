// A text made of words and values that follows the language:
//
//     Wording::Say(*level, [reached] { return GameUtil::GetLevelString(reached); });
#pragma once
#include "engine/canvas/Text.h"

namespace game {

class Wording final : public engine::Component {
public:
    static void Say(engine::Text& text, std::function<std::string()> words); // and nothing else from then on

private:
    std::function<std::string()> words;
    engine::Connection languageChanges;
};

}
