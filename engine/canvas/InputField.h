// A text that the player writes, with a caret, a selection and the usual keys. Lengths and positions count
// UTF-16 units.
//
// Input methods, such as those for Chinese, compose a word first, while the player chooses what it should
// become. It is shown at the caret meanwhile, but belongs to the text only once it is finished.
//
// Listeners may destroy the field: its memory stays until the frame ends, without a label or the focus.
#pragma once
#include "engine/canvas/Control.h"

namespace engine {

class Text;
struct KeyPress;

class InputField final : public Control {
public:
    Event<const std::string&> changed, ended; // `ended`: the field has lost the focus
    Event<> submitted;                        // with the enter key, in a field of one line
    // Called for each typed unit, with the text and the unit's position. Returns the unit to insert instead,
    // or 0 for none.
    std::function<char16_t(const std::u16string& text, std::size_t at, char16_t unit)> validate;

    std::string Value() const;
    void Set(std::string_view value, bool raises = true); // a word being composed moves to its end

    static InputField* Focused(); // where typing goes; null if nowhere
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
    struct Range {
        std::size_t begin, end;
    };

    void Leave(); // gives up the focus without telling anybody
    std::size_t IndexAt(Vec3 place) const;

    void HandleKey(const KeyPress& press);
    void HandleCommand(const KeyPress& press); // keys that write nothing
    void HandleShortcut(const KeyPress& press);
    void Compose(std::u16string unfinished);
    void Insert(const std::u16string& added); // in place of the selection
    void Erase(Range range);
    void EraseSelection();

    bool HasSelection() const { return caret != selected; }
    Range Selection() const { return {std::min(caret, selected), std::max(caret, selected)}; }
    void MoveCaret(std::size_t to, bool selects);
    void Show();
    void KeepCaretInSight();
    void ScrollLabel(Vec2 shift);
    void StartTypingAt(Vec2 low, Vec2 high) const;

    Handle<Text> label;                    // there while it is awake; what may be called after that checks it
    Handle<Object> placeholder, focusMark; // seen while it is empty, and while it has the focus
    std::int32_t limit = 0;                // 0: any length
    bool multiline = false;
    bool marksAll = false; // selects the whole text when typing begins, so that it is replaced

    std::u16string text, composing;
    std::size_t caret = 0, selected = 0; // the selection lies between them
    double caretShownAt = 0;             // since then it blinks; each move and the focus show it anew
    bool isGivenUp = false;
    Vec2 scrolled; // how far the label was moved, to keep the caret in sight
};

}
