// What a player says: a bubble with an emoji or a phrase, seen for a moment.
#pragma once
#include "engine/canvas/Text.h"
#include "game/ui/cells/EmojiMotion.h"

namespace game {

class UIEmojiItem final : public View {
public:
    void Show(int emojiId); // in place of what is said; nothing for an id that there isn't
    void Say(const char* term);
    void HideEmoji() { Owner().SetActive(false); } // at once
    bool IsShowing() const { return Owner().IsActiveSelf(); }

private:
    void Appear();

    Part<EmojiMotion> picture{this, "picture"};
    Part<engine::Text> phrase{this, "phrase"};
};

}
