// What the player's social network is good for just now: linking the account, signing in there, or inviting
// friends. Hidden where there is none.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class NetworkView final : public View {
public:
    void Refresh();
    engine::Event<> linked;

private:
    void OnClick();
    void OnInvited(const std::vector<std::string>& ids);

    Part<engine::Button> button{this, ".", &NetworkView::OnClick};
    Part<engine::Text> label{this, "label"};
};

}
