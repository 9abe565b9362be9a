// A text that the player writes. Lengths and positions count UTF-16 units.
#pragma once
#include "engine/canvas/Control.h"

namespace engine {

class Text;

class InputField final : public Control {
public:
    Event<const std::string&> changed, ended;
    Event<> submitted; // with the enter key, in a field of one line
    // Called for each typed unit, with the text and the unit's position. Returns the unit to insert instead,
    // or 0 for none.
    std::function<char16_t(const std::u16string& text, std::size_t at, char16_t unit)> validate;

    std::string Value() const;
    void Set(std::string_view value, bool raises = true);

    static InputField* Focused(); // where typing goes
    void Focus();
    void EndEdit();                              // raises `ended` if it had the focus
    bool IsGivenUp() const { return isGivenUp; } // while `ended` is raised by the back key

    COMPONENT_FIELDS()
    void OnAwake() override;
    void OnUpdate() override;
    void OnDisable() override;
    void OnPress(const CanvasTouch& touch) override;
    void OnClick(const CanvasTouch& touch) override;
    void OnDrag(const CanvasTouch& touch) override;
    bool TakesDrag(Vec2) const override { return Focused() == this; }

private:
    friend class InputMarks;
    void Leave();
    bool HasSelection() const { return caret != selected; }
    std::size_t IndexAt(Vec3 place) const;
    void Compose(std::u16string unfinished);
    void Insert(const std::u16string& added);
    void Erase(std::size_t from, std::size_t to);
    void HandleKey(const struct KeyPress& press);
    void MoveCaret(std::size_t to, bool selects);
    void Show();
    void KeepCaretInSight();

    Handle<Text> label;
    Handle<Object> placeholder, focusMark; // seen while it is empty, and while it has the focus
    std::int32_t limit = 0;                // 0: any length
    bool multiline = false;
    bool marksAll = false; // marks the text when typing begins, so that it is replaced

    std::u16string text, composing;
    std::size_t caret = 0, selected = 0; // the selection lies between them
    double caretShownAt = 0;
    bool isGivenUp = false;
    Vec2 scrolled; // of the label, to keep the caret in sight
};

}
