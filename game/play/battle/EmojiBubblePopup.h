// The bubble in which players choose an emoji or a phrase for their opponent, during and after a match.
#pragma once
#include "game/ui/framework/BubblePopupWindow.h"

#include <deque>

namespace game {

class EmojiBubblePopup final : public BubblePopupWindow {
public:
    engine::Event<int> chosen; // an EmojiData id that the player may send

    void RefreshEmoji(); // shows which can be sent: some are for subscribers only
    void ResetData();    // forgets what was sent, so that a whole burst may follow

    COMPONENT_FIELDS()
    void OnCreate() override;
    void OnEnable() override { RefreshEmoji(); }

private:
    void OnClickEmoji(int id);

    int burst = 0; // so many may be sent in a row, then none for a while; 0: any number
    // When those of this burst were sent, on the real-time clock. Each new one takes an old one's place, so
    // that who sends slowly never has to wait.
    std::deque<double> sent;
    double coldUntil = 0; // after a burst, nothing may be sent until then, on the game's clock
    std::map<int, engine::Object*> special; // the cells of those for subscribers, by id

    Part<> pictures{this, "pictures"}, phrases{this, "phrases"};
};

}
