// One of the two players in the result of a match (MatchResultWindow.cpp), with league and rating.
#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

struct PlayerInfo;

class ResultPlayer final : public View {
public:
    void SetPlayer(const PlayerInfo& player, bool hasWon);
    void ShowLeague(int id); // an EloData
    // The rating runs from one value to the other. Then the badge follows, and `then` is called.
    void CountRating(int from, int to, bool isNewLeague, std::function<void()> then = {});
    engine::Vec3 Place() const { return avatar->Position(); } // where the picture is, in the world

private:
    Part<> avatar{this, "avatar"}, crown{this, "crown"}, glow{this, "glow"};
    Part<engine::Image> elo{this, "elo"};
    Part<engine::Text> rating{this, "rating"};
};

}
