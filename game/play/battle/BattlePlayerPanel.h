// Who plays: picture, name, flag and rating, with a ring for the time that is left to throw.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

// The player's own picture, once it is there.
void ShowAvatar(const PlayerInfo& player, engine::Image& image);

class BattlePlayerPanel final : public View {
public:
    void SetPlayer(const PlayerInfo& player);
    void SetCountdown(float ratio);
    void HideCountdown() { countdown->Owner().SetActive(false); }
    void SetTotal(int score); // pops up when it changes

private:
    Part<engine::Image> countdown{this, "countdown"};
    Part<engine::Text> total{this, "total"};
};

}
