// The bubble in which players choose an emoji or a phrase for their opponent, during and after a match.
#pragma once
#include "game/ui/framework/BubblePopupWindow.h"

#include <deque>

namespace game {

class EmojiBubblePopup final : public BubblePopupWindow {
public:
    engine::Event<int> chosen; // an EmojiData id that the player may send

    void RefreshEmoji();               // shows which can be sent: some are for subscribers only
    void ResetData() { sent.clear(); } // a whole burst may follow

    COMPONENT_FIELDS()
    void OnCreate() override;
    void OnEnable() override { RefreshEmoji(); }

private:
    void OnClickEmoji(int id);

    // Who sends so many within ten seconds can send none in the next ten; 0: nobody has to wait.
    int burst = 0;
    std::deque<double> sent;                // when those of this burst were, on the real-time clock
    double coldUntil = 0;                   // a full burst lets none follow until then, on the game's clock
    std::map<int, engine::Object*> special; // the cells of those for subscribers, by id

    Part<> pictures{this, "pictures"}, phrases{this, "phrases"};
};

}
