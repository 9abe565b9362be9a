// One of the two in the result of a match.
#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

struct PlayerInfo;

class ResultPlayer final : public View {
public:
    void SetPlayer(const PlayerInfo& player, bool hasWon);
    void ShowLeague(int id);
    // The badge follows at the end, and `then` is called.
    void CountRating(int from, int to, bool isNewLeague, std::function<void()> then = {});
    engine::Vec3 Place() const { return avatar->Position(); }

private:
    Part<> avatar{this, "avatar"}, crown{this, "crown"}, glow{this, "glow"};
    Part<engine::Image> elo{this, "elo"};
    Part<engine::Text> rating{this, "rating"};
};

}
