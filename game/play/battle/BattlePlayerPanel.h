// A player of an online match, at the upper edge of BattleWindow, with a ring for the time left to throw.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class BattlePlayerPanel final : public View {
public:
    void SetPlayer(const PlayerInfo& player);
    void SetCountdown(float ratio); // of the time that is left: 1 to 0
    void HideCountdown() { countdown->Owner().SetActive(false); }
    void SetTotal(int score); // in all rounds; the number pops when it changes

private:
    Part<engine::Image> countdown{this, "countdown"};
    Part<engine::Text> total{this, "total"};
};

}
