// A reward of the season pass or the like, which waits, can be taken or has been taken: "Cell/PassReward".
#pragma once
#include "common/records/Enums.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

enum class TokenAwardState { Lock, Doing, Finish }; // Doing: it can be taken

class TokenSingleAwardItem final : public View {
public:
    engine::Event<> pressed;
    Part<engine::Text> txtName{this, "name"};

    void SetItem(ETokenItemType type, int id, int num); // for pins, `num` is a number of hours
    void SetState(TokenAwardState newState);            // after SetItem: chests can be touched in any state

    void OnUpdate() override;

private:
    void OnPress() { pressed.Raise(); }

    Part<engine::Button> button{this, ".", &TokenSingleAwardItem::OnPress};
    Part<engine::Image> card{this, "."}, imgIcon{this, "icon"};
    Part<engine::Text> txtNum{this, "number"};
    TokenAwardState state{};
    bool isChest = false; // a touch tells what is in it, also once it has been taken
};

}
