// The emoji and phrases that players can send each other during and after a match.
#pragma once
#include "game/ui/framework/BubblePopupWindow.h"

#include <deque>

namespace game {

class EmojiBubblePopup final : public BubblePopupWindow {
public:
    engine::Event<int> chosen; // an EmojiData id that the player may send

    void RefreshEmoji(); // some are for subscribers
    void ResetData();    // as many as ever may be sent at once

    COMPONENT_FIELDS()
    void OnCreate() override;
    void OnEnable() override { RefreshEmoji(); }

private:
    void OnClickEmoji(int id);
    bool IsTooOften();

    int burst = 0; // so many may be sent in a row, then none for a while; 0: any number
    std::deque<double> sent;
    double coldUntil = 0; // on the game's clock
    std::map<int, engine::Object*> special;

    Part<> pictures{this, "pictures"}, phrases{this, "phrases"};
};

}
