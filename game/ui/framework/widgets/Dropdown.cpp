#include "game/ui/framework/widgets/Dropdown.h"

#include "engine/scene/Layout.h"
#include "game/core/util/Extensions.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(Dropdown)

static constexpr float kRowHeight = 80, kMenuEdges = 24; // both sides together

void Dropdown::OnCreate() {
    // Else the end of the drag would close the menu, as any touch does.
    List().dragBegan.Connect(this, [] { UIManager::Instance().KeepBubble(); });
}

ScrollView& Dropdown::List() const { return NeedInside<ScrollView>(menu->Owner(), true); }

void Dropdown::SetOptions(std::vector<std::string> texts) {
    options = std::move(texts);
    Choose(options.empty() ? -1 : 0);
}

void Dropdown::Choose(int option) {
    const bool exists = option >= 0 && option < int(options.size());
    current = exists ? option : -1;
    chosen->SetText(exists ? options[std::size_t(option)] : "");
}

void Dropdown::Rename(int option, std::string text) {
    options.at(std::size_t(option)) = std::move(text);
    Choose(current);
}

void Dropdown::Open() {
    constexpr std::size_t kMostRows = 7; // others are scrolled to
    if (options.empty()) return;
    Object& rows = List().Content()->Owner();
    DestroyChildren(rows);
    for (int i = 0; i < int(options.size()); i++) AddRow(rows, i);
    const float height = kRowHeight * float(std::min(options.size(), kMostRows)) + kMenuEdges;
    menu->Owner().rect->SetSize({Owner().rect->Size().x, height});
    UIManager::Instance().ShowBubblePopupWindow(*menu);
}

void Dropdown::AddRow(Object& rows, int option) {
    Object* row = Instantiate("Cell/Choice", &rows);
    if (!row) return;
    row->rect->SetSize({Owner().rect->Size().x - kMenuEdges, kRowHeight});
    NeedInside<Text>(*row).SetText(options[std::size_t(option)]);
    row->Need<Button>().clicked.Connect(this, [this, option] {
        if (option >= int(options.size())) return; // there are others since the menu was opened
        Choose(option);
        changed.Raise(option);
    });
}

}
