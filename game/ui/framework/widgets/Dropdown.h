// Shows one of several texts, its options; a tap opens the list of them to choose another.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/BubblePopupWindow.h"

namespace game {

class Dropdown final : public View {
public:
    engine::Event<int> changed; // the player has chosen this one, even if it was chosen before

    void SetOptions(std::vector<std::string> texts); // and chooses the first
    void Choose(int option);                         // `changed` isn't raised
    void Rename(int option, std::string text);
    int Current() const { return current; } // -1 without options

    void OnCreate() override;

private:
    void Open();
    void AddRow(engine::Object& rows, int option);
    engine::ScrollView& List() const; // in the menu

    std::vector<std::string> options;
    int current = -1;
    Part<engine::Button> open{this, ".", &Dropdown::Open};
    Part<engine::Text> chosen{this, "chosen"};
    Part<MenuBubble> menu{this, "choices"};
};

}
