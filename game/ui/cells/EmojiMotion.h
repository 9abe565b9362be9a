// Lets the picture of an emoji move, each in its own way, for as long as it is seen.
#pragma once
#include "engine/canvas/Image.h"
#include "game/ui/framework/View.h"

namespace game {

class EmojiMotion final : public View {
public:
    void Show(int emojiId, const std::string& sprite);

    void OnUpdate() override;

private:
    Part<engine::Image> picture{this, "."};
    int emoji = -1;    // none yet
    double since = 0;  // in game time
    engine::Vec2 home; // where the layout has the picture
};

}
