// A button for the player's social network. It does what is of use now: links the account, signs in there,
// or invites friends. It is hidden where the game knows no social network.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class NetworkView final : public View {
public:
    void Refresh();
    engine::Event<> linked; // the account was linked

private:
    struct Use {
        const char* label; // the text's key
        std::function<void()> act;
    };
    Use UseNow();
    void OnClick();
    void OnInvited(const std::vector<std::string>& ids);

    Part<engine::Button> button{this, ".", &NetworkView::OnClick};
    Part<engine::Text> label{this, "label"};
};

}
