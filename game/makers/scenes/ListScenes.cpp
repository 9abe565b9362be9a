// Test scenes for lists.
#include "engine/animation/Animator.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "game/makers/scenes/TestScene.h"
#include "game/ui/framework/widgets/ListView.h"

using namespace engine;

namespace game {

// A list whose cells change as they are scrolled: each shows the moment of its animation that belongs to
// its place in the view, from the first at the top to the last at the bottom.
class ScrolledCells : public TestScene {
public:
    void OnLateUpdate() override {
        const Rect area = scroll->Owner().rect->LocalRect();
        for (const auto& cell : Cells().Children()) {
            const float height = scroll->Owner().ToLocal(cell->Position()).y;
            const float part = Clamp01((area.Max().y - height) / area.height);
            Animator& animator = cell->Need<Animator>();
            animator.speed = 0;
            animator.Play(state, part);
        }
    }

protected:
    explicit ScrolledCells(const char* state) : state(state) {}
    Object& Cells() const { return scroll->Content()->Owner(); }

private:
    const char* const state;
    Part<ScrollView> scroll{this, "cells"};
};

class ScrollExample final : public ScrolledCells {
public:
    ScrollExample() : ScrolledCells("scroll") {}
    void OnCreate() override {
        for (int i = 0; i < 20; i++)
            NeedInside<Text>(NeedNew("Test/MyScrollViewCell", Cells())).SetText(Concat("Cell ", i));
    }
};
REGISTER_COMPONENT(ScrollExample)

class OptionScrollView final : public ScrolledCells {
public:
    OptionScrollView() : ScrolledCells("OptionScrollAnim") {}
    void OnCreate() override {
        for (int i = 0; i < 5; i++) NeedNew("Test/ScrollCell", Cells());
    }
};
REGISTER_COMPONENT(OptionScrollView)

// A long list that makes only the cells in sight, and can jump to a row.
class ScrollTest final : public TestScene {
public:
    void OnCreate() override {
        list->AddKind<Object>("Cell/MailItem", [](Object& cell, int row) {
            cell.name = Concat("Mail ", row);
            NeedDeep(cell, "title").Need<Text>().SetText(cell.name);
        });
        list->Show(10);
    }
    std::string_view Keys() const override { return "g"; }
    void OnKey(char) override {
        GameLog::Log("G");
        list->JumpTo(7);
    }

private:
    Part<ListView> list{this, "mails"};
};
REGISTER_COMPONENT(ScrollTest)

}
