// The rows of the season pass.
#pragma once
#include "common/records/TokenAward.h"
#include "common/tables/RewardTables.h"
#include "game/ui/cells/TokenSingleAwardItem.h"

namespace game {

class TokenAwardItem final : public View {
public:
    std::function<void(TokenAwardType type, int level, const engine::Object* cell)> tell; // what is pressed

    void OnCreate() override;
    void RefreshItem(const PlacardData& row);

private:
    Part<engine::Text> txtLevel{this, "level"};
    Part<> objTopYellow{this, "lineTop"}, objBottomYellow{this, "lineBottom"}, objTopLine{this, "hereTop"},
        objBottomLine{this, "hereBottom"};
    Part<TokenSingleAwardItem> free{this, "free"}, paid{this, "paid"};
    int level = 0;
};

class TokenBoxItem final : public View {
public:
    std::function<void()> tell;

    void RefreshItem(int boxId);

private:
    void OnPress() { tell(); }

    Part<engine::Image> imgChest{this, "award"};
    Part<engine::Text> txtBoxDesc{this, "desc"};
    Part<engine::Button> btnAward{this, "award", &TokenBoxItem::OnPress};
};

}
