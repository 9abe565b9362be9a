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
constexpr float kCaretWidth = 4;      // canvas units
constexpr double kBlinkSeconds = 0.5; // shown for so long, and then hidden

// What the last field was composing when it was left, and took over. The input method may still send it.
std::u16string alreadyTaken;

// Characters that need two units have a high one before a low one.
bool IsHigh(char16_t unit) { return (unit & 0xfc00) == 0xd800; }
bool IsLow(char16_t unit) { return (unit & 0xfc00) == 0xdc00; }
}

// Draws the caret and the selection behind the text.
class InputMarks final : public Graphic {
public:
    Handle<InputField> field;
    void Draw(Painter& painter) override {
        if (!field || InputField::Focused() != field.Get()) return;
        Text& label = *field->label;
        TextLayout& layout = label.Layout();
        const Vec2 corner = label.LayoutCorner();
        const auto draw = [&](const Rect& place, const Color& tint) {
            painter.Quad(nullptr, {corner.x + place.x, corner.y + place.y, place.width, place.height}, {},
                         tint);
        };
        if (field->HasSelection()) {
            const auto [begin, end] = field->Selection();
            for (const Rect& part : layout.Selection(begin, end)) draw(part, color.WithAlpha(0.35f));
        }
        const double shownFor = Clock::RealTime() - field->caretShownAt;
        const bool isHidden = std::fmod(shownFor, 2 * kBlinkSeconds) >= kBlinkSeconds;
        if (isHidden) return;
        const TextLayout::Caret caret = layout.CaretAt(field->caret + field->composing.size());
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
    // A child of the text, so that it moves along.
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
    const bool isDestroyed = Owner().IsActive() && IsEnabled(); // else it was switched off
    if (isDestroyed)
        Leave(); // with those who would be told
    else
        EndEdit();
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
    caret = text.size();
    selected = caret;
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
    Show(); // which also opens the keyboard
}

void InputField::EndEdit() {
    if (Focused() != this) return;
    if (!composing.empty()) { // it stays as it was seen
        alreadyTaken = std::exchange(composing, {});
        Insert(alreadyTaken);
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
    return label->Layout().IndexAt(label->Owner().ToLocal(place).XY() - label->LayoutCorner());
}

void InputField::OnPress(const CanvasTouch& touch) {
    Control::OnPress(touch);
    constexpr double kDoubleClickSeconds = 0.4;
    const bool isAllMarked = marksAll && selected == 0 && caret == text.size();
    const bool isDoubleClick = Clock::RealTime() - caretShownAt < kDoubleClickSeconds; // by the focus
    if (isAllMarked && isDoubleClick) return; // what the first click has marked stays: it gave the focus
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

void InputField::HandleKey(const KeyPress& press) {
    // Input methods also say so when a field was left, before they send what it has already taken.
    if (press.key == Key::Composing && press.text.empty()) return Compose({});
    const std::u16string written = ToUtf16(press.text);
    const std::u16string taken = std::exchange(alreadyTaken, {});
    if (press.key == Key::Text) {
        if (written != taken) Insert(written);
    } else if (press.key == Key::Composing) {
        Compose(written);
    } else if (composing.empty()) { // else the keys steer the input method
        HandleCommand(press);
    }
}

void InputField::HandleCommand(const KeyPress& press) {
    TextLayout& layout = label->Layout();
    const auto [begin, end] = Selection();
    const bool leavesSelection = HasSelection() && !press.shift; // to one of its ends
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
        return Erase({HasSelection() ? begin : layout.PreviousIndex(caret), end});
    case Key::Delete:
        return Erase({begin, HasSelection() ? end : layout.NextIndex(caret)});
    case Key::Left:
        return MoveCaret(leavesSelection ? begin : layout.PreviousIndex(caret), press.shift);
    case Key::Right:
        return MoveCaret(leavesSelection ? end : layout.NextIndex(caret), press.shift);
    case Key::Up:
    case Key::Down: {
        const TextLayout::Caret now = layout.CaretAt(caret);
        // From the caret's bottom to the middle of the next line.
        const float lines = press.key == Key::Up ? 1.5f : -0.5f;
        return MoveCaret(layout.IndexAt({now.bottom.x, now.bottom.y + lines * now.height}), press.shift);
    }
    case Key::Home:
        return MoveCaret(0, press.shift);
    case Key::End:
        return MoveCaret(text.size(), press.shift);
    default:
        if (press.control) HandleShortcut(press);
    }
}

void InputField::HandleShortcut(const KeyPress& press) {
    const auto [begin, end] = Selection();
    const bool copies = press.key == Key::C || press.key == Key::X;
    if (copies && HasSelection()) Input::SetClipboard(ToUtf8(text.substr(begin, end - begin)));
    if (press.key == Key::X) Erase({begin, end});
    if (press.key == Key::V) Insert(ToUtf16(Input::Clipboard()));
    if (press.key == Key::A) {
        selected = 0;
        MoveCaret(text.size(), true);
    }
}

// ---- the text

void InputField::Compose(std::u16string unfinished) {
    if (unfinished == composing) return;
    EraseSelection();
    composing = std::move(unfinished);
    Show();
}

void InputField::Insert(const std::u16string& added) {
    EraseSelection();
    for (std::size_t i = 0; i < added.size();) {
        // Both halves of a character go in, or none.
        const bool isPair = IsHigh(added[i]) && i + 1 < added.size() && IsLow(added[i + 1]);
        std::u16string units = added.substr(i, isPair ? 2 : 1);
        i += units.size();
        const bool isLineFeed = units[0] == u'\n' && multiline;
        if (units[0] < u' ' && !isLineFeed) continue;
        if (limit > 0 && text.size() + units.size() > std::size_t(limit)) break;
        if (validate)
            for (std::size_t at = 0; at < units.size(); at++)
                units[at] = validate(text, caret + at, units[at]);
        if (units.find(u'\0') != units.npos) continue; // refused
        text.insert(caret, units);
        caret += units.size();
    }
    selected = caret;
    Show();
}

void InputField::Erase(Range range) {
    text.erase(range.begin, range.end - range.begin);
    selected = range.begin;
    caret = range.begin;
    Show();
}

void InputField::EraseSelection() {
    if (HasSelection()) Erase(Selection());
}

// ---- the caret, and what is shown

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

// How far a label has to be moved at least, so that what lies between two of its places is seen.
static float Scrolled(float now, float low, float high, float room) {
    return std::clamp(now, -low, std::max(-low, room - high));
}

void InputField::KeepCaretInSight() {
    if (Focused() != this) return ScrollLabel({});
    const TextLayout::Caret place = label->Layout().CaretAt(caret + composing.size());
    const Vec2 low = place.bottom, high = low + Vec2{kCaretWidth, place.height};
    const Vec2 room = label->GetRect().Size();
    if (multiline)
        ScrollLabel({0, std::max(0.f, Scrolled(scrolled.y, low.y, high.y, room.y))});
    else
        ScrollLabel({std::min(0.f, Scrolled(scrolled.x, low.x, high.x, room.x)), 0});
    StartTypingAt(low, high);
}

void InputField::ScrollLabel(Vec2 shift) {
    RectTransform& rect = label->GetRect();
    const Vec2 former = std::exchange(scrolled, shift);
    rect.SetAnchoredPosition(rect.AnchoredPosition() + shift - former);
}

// Opens the keyboard, or moves what it offers beside the caret, whose corners in the label these are.
void InputField::StartTypingAt(Vec2 low, Vec2 high) const {
    const Canvas* canvas = label->GetRect().FindCanvas();
    if (!canvas) return;
    const Vec2 corner = label->LayoutCorner();
    const auto toScreen = [&](Vec2 at) {
        return canvas->ToScreen(label->Owner().ToWorld({corner.x + at.x, corner.y + at.y, 0}));
    };
    const Vec2 begin = toScreen(low), end = toScreen(high);
    Input::StartTyping({begin.x, begin.y, end.x - begin.x, end.y - begin.y});
}

}
