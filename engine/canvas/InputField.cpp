#include "engine/canvas/InputField.h"

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Painter.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Input.h"

namespace engine {

REGISTER_COMPONENT(InputField)
DEFINE_DERIVED_FIELDS(InputField, Control, label, placeholder, focusMark, limit, multiline, marksAll)

namespace {
Handle<InputField> focused;
constexpr float kCaretWidth = 4;
constexpr double kBlink = 0.5;
std::u16string kept; // of the field that was left last: an input method may send it yet

bool IsHigh(char16_t unit) { return (unit & 0xfc00) == 0xd800; }
bool IsLow(char16_t unit) { return (unit & 0xfc00) == 0xdc00; }
}

// Caret and selection, drawn behind the text.
class InputMarks final : public Graphic {
public:
    Handle<InputField> field;
    void Draw(Painter& painter) override {
        if (!field || InputField::Focused() != field.Get()) return;
        Text& label = *field->label;
        TextLayout& layout = label.Layout();
        Vec2 corner = label.ToLayout({}) * -1.f;
        auto draw = [&](const Rect& place, const Color& tint) {
            painter.Quad(nullptr, {corner.x + place.x, corner.y + place.y, place.width, place.height}, {},
                         tint);
        };
        std::size_t at = field->caret + field->composing.size();
        if (field->HasSelection())
            for (const Rect& part : layout.Selection(std::min(field->caret, field->selected),
                                                     std::max(field->caret, field->selected)))
                draw(part, color.WithAlpha(0.35f));
        double shown = Clock::RealTime() - field->caretShownAt;
        if (std::fmod(shown, 2 * kBlink) >= kBlink) return;
        TextLayout::Caret caret = layout.CaretAt(at);
        draw({caret.bottom.x - kCaretWidth / 2, caret.bottom.y, kCaretWidth, caret.height}, color);
    }
    Rect DrawnArea() override { return field && field->label ? field->label->DrawnArea() : Rect{}; }
};

void InputField::OnAwake() {
    Control::OnAwake();
    if (!label) throw Fault(Concat("input field \"", Owner().name, "\" has no label"));
    TextStyle style = label->Style();
    style.markup = false;
    style.minScale = 1;
    style.wrap = multiline ? TextWrap::Words : TextWrap::None;
    label->SetStyle(style);
    // Below the text, so that it moves along.
    Object& marks = Object::Create("marks", &label->Owner());
    auto& drawn = marks.Add<InputMarks>();
    drawn.GetRect().SetPivot(label->GetRect().Pivot());
    drawn.touchable = false;
    drawn.color = label->color;
    drawn.field = this;
    text = ToUtf16(label->Shown());
    Show();
}

void InputField::OnDisable() {
    const bool isDestroyed = Owner().IsActive(); // with those who would be told
    isDestroyed ? Leave() : EndEdit();
    Control::OnDisable();
}

std::string InputField::Value() const { return ToUtf8(text); }

void InputField::Set(std::string_view value, bool raises) {
    std::u16string units = ToUtf16(value);
    if (limit > 0 && units.size() > std::size_t(limit)) {
        units.resize(std::size_t(limit));
        if (IsHigh(units.back())) units.pop_back();
    }
    if (units == text) return;
    text = std::move(units);
    caret = selected = text.size();
    Show();
    if (raises) changed.Raise(Value());
}

// ---- focus

InputField* InputField::Focused() { return focused.Get(); }

void InputField::Focus() {
    if (!IsActive() || !IsInteractable() || Focused() == this) return;
    if (focused) focused->EndEdit();
    focused = this;
    caret = text.size();
    selected = marksAll ? 0 : caret;
    caretShownAt = Clock::RealTime();
    Show();
}

void InputField::EndEdit() {
    if (Focused() != this) return;
    if (!composing.empty()) { // it stays as it was seen
        kept = std::exchange(composing, {});
        Insert(kept);
        changed.Raise(Value());
    }
    Leave();
    Show();
    ended.Raise(Value());
}

void InputField::Leave() {
    if (Focused() != this) return;
    focused.Reset();
    Input::StopTyping();
    composing.clear();
    selected = caret;
}

// ---- touches

std::size_t InputField::IndexAt(Vec3 place) const {
    return label->Layout().IndexAt(label->ToLayout(label->Owner().ToLocal(place).XY()));
}

void InputField::OnPress(const CanvasTouch& touch) {
    Control::OnPress(touch);
    constexpr double kDoubleClick = 0.4; // seconds; what its first click has marked stays so
    const bool isAllMarked = marksAll && selected == 0 && caret == text.size();
    if (isAllMarked && Clock::RealTime() - caretShownAt < kDoubleClick) return;
    if (Focused() == this && composing.empty()) MoveCaret(IndexAt(touch.place), false);
}

void InputField::OnClick(const CanvasTouch& touch) {
    if (Focused() == this) return;
    Focus();
    if (Focused() == this && !text.empty() && !marksAll) MoveCaret(IndexAt(touch.place), false);
}

void InputField::OnDrag(const CanvasTouch& touch) {
    if (Focused() == this && composing.empty()) MoveCaret(IndexAt(touch.place), true);
}

// ---- typing

void InputField::OnUpdate() {
    for (const KeyPress& press : Input::Keys()) {
        if (Focused() != this) return;
        const std::string before = Value();
        HandleKey(press);
        if (Value() != before) changed.Raise(Value());
    }
}

void InputField::Compose(std::u16string unfinished) {
    if (unfinished == composing) return;
    if (HasSelection()) Erase(std::min(caret, selected), std::max(caret, selected));
    composing = std::move(unfinished);
    Show();
}

void InputField::HandleKey(const KeyPress& press) {
    TextLayout& layout = label->Layout();
    std::size_t low = std::min(caret, selected), high = std::max(caret, selected);
    bool hasSelection = low != high;
    auto copy = [&] {
        if (hasSelection) Input::SetClipboard(ToUtf8(text.substr(low, high - low)));
    };
    if (press.key == Key::Composing && press.text.empty()) return Compose({});
    const std::u16string late = std::exchange(kept, {}), written = ToUtf16(press.text);
    if (press.key == Key::Text) return written == late ? void() : Insert(written);
    if (press.key == Key::Composing) return Compose(written);
    if (!composing.empty()) return; // the keys steer the input method
    switch (press.key) {
    case Key::Back:
        isGivenUp = true;
        EndEdit();
        isGivenUp = false;
        return;
    case Key::Enter:
        if (multiline) return Insert(u"\n");
        EndEdit();
        return submitted.Raise();
    case Key::Backspace:
        return Erase(hasSelection ? low : layout.PreviousIndex(caret), high);
    case Key::Delete:
        return Erase(low, hasSelection ? high : layout.NextIndex(caret));
    case Key::Left:
        return MoveCaret(hasSelection && !press.shift ? low : layout.PreviousIndex(caret), press.shift);
    case Key::Right:
        return MoveCaret(hasSelection && !press.shift ? high : layout.NextIndex(caret), press.shift);
    case Key::Up:
    case Key::Down: {
        TextLayout::Caret now = layout.CaretAt(caret);
        float step = press.key == Key::Up ? 1.5f : -0.5f;
        return MoveCaret(layout.IndexAt({now.bottom.x, now.bottom.y + step * now.height}), press.shift);
    }
    case Key::Home:
        return MoveCaret(0, press.shift);
    case Key::End:
        return MoveCaret(text.size(), press.shift);
    case Key::A:
        if (!press.control) return;
        selected = 0;
        return MoveCaret(text.size(), true);
    case Key::C:
        if (press.control) copy();
        return;
    case Key::X:
        if (!press.control) return;
        copy();
        return Erase(low, high);
    case Key::V:
        if (press.control) Insert(ToUtf16(Input::Clipboard()));
        return;
    default:
        return;
    }
}

void InputField::Insert(const std::u16string& added) {
    if (HasSelection()) Erase(std::min(caret, selected), std::max(caret, selected));
    for (std::size_t i = 0; i < added.size(); i++) {
        // Both halves of a character go in, or none.
        std::size_t count = IsHigh(added[i]) && i + 1 < added.size() && IsLow(added[i + 1]) ? 2 : 1;
        std::u16string units = added.substr(i, count);
        i += count - 1;
        if (units[0] == u'\r' || (units[0] < u' ' && !(multiline && units[0] == u'\n'))) continue;
        if (limit > 0 && text.size() + count > std::size_t(limit)) break;
        for (std::size_t at = 0; validate && at < count; at++)
            units[at] = validate(text, caret + at, units[at]);
        if (std::find(units.begin(), units.end(), u'\0') != units.end()) continue;
        text.insert(caret, units);
        caret += count;
    }
    selected = caret;
    Show();
}

void InputField::Erase(std::size_t from, std::size_t to) {
    text.erase(from, to - from);
    caret = selected = from;
    Show();
}

void InputField::MoveCaret(std::size_t to, bool selects) {
    caret = std::min(to, text.size());
    if (!selects) selected = caret;
    caretShownAt = Clock::RealTime();
    KeepCaretInSight();
}

void InputField::Show() {
    if (!label) return; // on its way out
    std::u16string shown = text;
    shown.insert(caret, composing);
    label->SetText(ToUtf8(shown));
    caretShownAt = Clock::RealTime();
    if (placeholder) placeholder->SetActive(shown.empty());
    if (focusMark) focusMark->SetActive(Focused() == this);
    KeepCaretInSight();
}

void InputField::KeepCaretInSight() {
    Vec2 shift, low, high;
    if (Focused() == this) {
        TextLayout::Caret place = label->Layout().CaretAt(caret + composing.size());
        Vec2 size = label->GetRect().Size();
        low = place.bottom;
        high = low + Vec2{kCaretWidth, place.height};
        shift = scrolled;
        shift.x =
            multiline ? 0 : std::min(0.f, std::clamp(shift.x, -low.x, std::max(-low.x, size.x - high.x)));
        shift.y =
            multiline ? std::max(0.f, std::clamp(shift.y, -low.y, std::max(-low.y, size.y - high.y))) : 0;
    }
    RectTransform& rect = label->GetRect();
    rect.SetAnchoredPosition(rect.AnchoredPosition() + shift - std::exchange(scrolled, shift));
    Canvas* canvas = Focused() == this ? rect.FindCanvas() : nullptr;
    if (!canvas) return;
    const Vec2 corner = label->ToLayout({}) * -1.f;
    const auto toScreen = [&](Vec2 at) {
        return canvas->ToScreen(label->Owner().ToWorld({corner.x + at.x, corner.y + at.y, 0}));
    };
    low = toScreen(low);
    high = toScreen(high);
    Input::StartTyping({low.x, low.y, high.x - low.x, high.y - low.y}); // what is offered stands beside it
}

}
