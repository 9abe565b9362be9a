// The rows of the window of the season pass (TokenWnd.cpp): one for each level, and one for the chest at
// the end. TokenManager.h says what the pass is.
#pragma once
#include "common/records/TokenAward.h"
#include "common/tables/RewardTables.h"
#include "game/ui/cells/TokenSingleAwardItem.h"

namespace game {

// A level with its rewards: one for everybody, and one for who has bought the pass.
class TokenAwardItem final : public View {
public:
    // Called when a reward is pressed, which is shown by `cell`. ListView sets it.
    std::function<void(TokenAwardType type, int level, const engine::Object* cell)> tell;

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
    std::function<void()> tell; // called when the chest is pressed; ListView sets it

    void RefreshItem(int boxId);

private:
    void OnPress() { tell(); }

    Part<engine::Image> imgChest{this, "award"};
    Part<engine::Text> txtBoxDesc{this, "desc"};
    Part<engine::Button> btnAward{this, "award", &TokenBoxItem::OnPress};
};

}
