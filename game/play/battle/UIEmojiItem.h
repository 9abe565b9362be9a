// What a player says: a bubble with an emoji or a phrase, seen for a moment, or with news that stay.
#pragma once
#include "engine/canvas/Text.h"
#include "game/ui/cells/EmojiMotion.h"

namespace game {

class UIEmojiItem final : public View {
public:
    void Show(int emojiId); // in place of what is said; nothing for an id that there isn't
    void Say(const char* term);
    void Keep(const char* term); // comes back after whatever is shown for a moment
    void Clear();                // at once
    bool IsShowing() const { return isPassing; }

private:
    void Speak(const char* term, bool stays);
    void Appear(bool stays);
    void OnGone();

    const char* kept = nullptr;
    bool isPassing = false; // something that goes by itself

    Part<EmojiMotion> picture{this, "picture"};
    Part<engine::Text> phrase{this, "phrase"};
};

}
