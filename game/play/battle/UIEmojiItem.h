// The bubble beside a player with what they say: for a moment an emoji or a phrase, or news that stay.
#pragma once
#include "engine/canvas/Text.h"
#include "game/ui/cells/EmojiMotion.h"

namespace game {

class UIEmojiItem final : public View {
public:
    void Show(int emojiId);           // for a moment; nothing if there is no such id
    void Say(std::string_view term);  // a phrase, for a moment
    void Keep(std::string_view term); // news that stay, and come back after whatever is shown for a moment
    void Clear();                     // hides all at once
    bool IsShowing() const { return isPassing; } // something that is seen for a moment

private:
    void Speak(std::string_view term, bool stays);
    void Appear(bool stays);
    void OnGone();

    std::string kept; // the news' term; empty: none
    bool isPassing = false;

    Part<EmojiMotion> picture{this, "picture"};
    Part<engine::Text> phrase{this, "phrase"};
};

}
