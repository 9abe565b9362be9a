// Shows one of several texts; a tap opens the list of them.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/BubblePopupWindow.h"

namespace game {

class Dropdown final : public View {
public:
    engine::Event<int> changed; // chosen by the player, also the one that was chosen before

    void SetOptions(std::vector<std::string> texts); // and chooses the first
    void Choose(int option);                         // without telling
    void Rename(int option, std::string text);
    int Current() const { return current; } // -1 without any

    void OnCreate() override;

private:
    void Open();
    engine::ScrollView& List() const;

    std::vector<std::string> options;
    int current = -1;
    Part<engine::Button> open{this, ".", &Dropdown::Open};
    Part<engine::Text> chosen{this, "chosen"};
    Part<MenuBubble> choices{this, "choices"};
};

}
