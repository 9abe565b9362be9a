#include "game/ui/framework/widgets/Dropdown.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "game/core/util/Extensions.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(Dropdown)

namespace {
constexpr float kRow = 80, kEdges = 24;
constexpr std::size_t kMostRows = 7; // others are scrolled to
}

void Dropdown::OnCreate() {
    List().dragBegan.Connect(this, [] { UIManager::Instance().KeepBubble(); });
}

ScrollView& Dropdown::List() const { return *choices->Owner().GetInChildren<ScrollView>(true); }

void Dropdown::SetOptions(std::vector<std::string> texts) {
    options = std::move(texts);
    Choose(options.empty() ? -1 : 0);
}

void Dropdown::Choose(int option) {
    current = option >= 0 && option < int(options.size()) ? option : -1;
    chosen->SetText(current < 0 ? "" : options[std::size_t(current)]);
}

void Dropdown::Rename(int option, std::string text) {
    options.at(std::size_t(option)) = std::move(text);
    Choose(current);
}

void Dropdown::Open() {
    if (options.empty()) return;
    const float width = Owner().rect->Size().x;
    Object& rows = List().Content()->Owner();
    DestroyChildren(rows);
    for (int i = 0; i < int(options.size()); i++) {
        Object* row = Instantiate("Cell/Choice", &rows);
        if (!row) return;
        row->rect->SetSize({width - kEdges, kRow});
        row->GetInChildren<Text>()->SetText(options[std::size_t(i)]);
        row->Need<Button>().clicked.Connect(this, [this, i] {
            Choose(i);
            changed.Raise(i);
        });
    }
    choices->Owner().rect->SetSize({width, kRow * float(std::min(options.size(), kMostRows)) + kEdges});
    UIManager::Instance().ShowBubblePopupWindow(*choices);
}

}
