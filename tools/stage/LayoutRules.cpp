#include "tools/stage/LayoutRules.h"

#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Control.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "engine/text/Markup.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/guide/GuideOverlay.h"
#include "tools/stage/Hands.h"

#include <cmath>

using namespace engine;

namespace {

constexpr float kSolid = 0.85f; // hides what lies behind

bool Holds(const Rect& outer, const Rect& inner) {
    constexpr float kSlack = 3;
    return inner.x >= outer.x - kSlack && inner.y >= outer.y - kSlack &&
           inner.Max().x <= outer.Max().x + kSlack && inner.Max().y <= outer.Max().y + kSlack;
}

// On one line, as a fault tells it.
std::string Quote(const Seen& seen) {
    return Concat(NameOf(seen.graphic->Owner()), " \"", ReplaceAll(seen.text->Shown(), "\n", " / "), '"');
}

bool IsReadable(const Seen& seen) {
    constexpr float kFaint = 0.3f;
    return seen.text && seen.alpha > kFaint;
}

// The picture that something stands on, as far as it belongs to it.
const Seen* GroundOf(const std::vector<Seen>& sight, const Seen& seen) {
    for (const Object* at = seen.graphic->Owner().Parent(); at; at = at->Parent())
        for (const Seen* other = &seen; at->rect && at->rect->graphic && other-- > sight.data();)
            if (other->graphic == at->rect->graphic && other->image && !other->image->SpriteName().empty())
                return other;
    return nullptr;
}

// What comes and goes above all windows may hide them for a moment.
bool Passes(const Seen& seen) { return !seen.graphic->Owner().GetInParents<game::WindowBase>(); }

// Where its letters are: lines have room above and below.
Rect InkOf(const Seen& seen) {
    constexpr float kRoom = 0.22f; // of a line
    const float room = seen.place.height / float(std::max(seen.text->Layout().LineCount(), 1)) * kRoom;
    return Common(seen.window,
                  {seen.place.x, seen.place.y + room, seen.place.width, seen.place.height - 2 * room});
}

}

Faults CutOff(const std::vector<Seen>& sight) {
    Faults faults;
    for (const Seen& seen : sight) {
        if (!IsReadable(seen) || seen.text->Owner().GetInParents<InputField>()) continue;
        const Vec2 room = seen.text->GetRect().Size();
        const Rect taken = seen.text->Layout().Bounds();
        const Seen* ground = GroundOf(sight, seen);
        if ((room.x > 0 && taken.width > room.x + 1) || (room.y > 0 && taken.height > room.y + 1))
            faults.push_back(Quote(seen) + " has no room");
        else if (!seen.list && !Holds(seen.window, seen.place))
            faults.push_back(Quote(seen) + " is cut off");
        else if (ground && ground->list == seen.list && ground->place.Contains(seen.place.Center()) &&
                 !Holds(ground->place, seen.place))
            faults.push_back(Concat(Quote(seen), " runs over ", NameOf(ground->graphic->Owner())));
        if (seen.text->Layout().IsTruncated() && seen.text->Style().markup)
            faults.push_back(Quote(seen) + " is shortened");
    }
    for (const Seen& seen : sight) {
        const Control* control = seen.graphic->GetRect().control;
        if (control && !seen.list && !Holds(seen.window, seen.place))
            faults.push_back(NameOf(control->Owner()) + " is cut off");
    }
    return faults;
}

namespace {

// A part of some letters may be.
bool Covers(const Seen& seen, const Rect& ink) {
    constexpr int kPlaces = 9, kMany = 3;
    int covered = 0;
    for (int i = 0; i < kPlaces; i++)
        covered += seen.CoverAt({ink.x + ink.width * (float(i) + 0.5f) / kPlaces, ink.Center().y}) > kSolid;
    return covered >= kMany;
}

}

Faults CoveredTexts(const std::vector<Seen>& sight) {
    Faults faults;
    for (std::size_t i = 0; i < sight.size(); i++) {
        const Seen& seen = sight[i];
        if (!IsReadable(seen)) continue;
        const Rect ink = InkOf(seen);
        const auto isStruck = [&](const Seen& by) {
            return by.graphic->Owner().Parent() == &seen.text->Owner();
        };
        for (std::size_t j = i + 1; j < sight.size(); j++) {
            const Seen& other = sight[j];
            if ((seen.list && seen.list != other.list) || isStruck(other))
                continue; // it may scroll from there
            if (Passes(other) && other.alpha < kSolid) continue;
            if (Covers(other, ink)) {
                if (!Passes(other))
                    faults.push_back(Concat(Quote(seen), " lies under ", NameOf(other.graphic->Owner())));
                break;
            }
            if (!IsReadable(other)) continue;
            constexpr float kTouch = 4;
            const Rect both = Common(ink, InkOf(other));
            const bool isBetween = std::any_of(
                &seen, &other, [&](const Seen& between) { return between.CoverAt(both.Center()) > kSolid; });
            if (both.width > kTouch && both.height > kTouch && !isBetween)
                faults.push_back(Concat(Quote(seen), " lies under ", Quote(other)));
        }
    }
    return faults;
}

namespace {

// A list may lie under what floats above it, as long as it can bring each of its parts into the open.
bool CanScrollFree(const Object& part, const Object& cover) {
    const auto* list = part.GetInParents<ScrollView>();
    if (!list || cover.GetInParents<ScrollView>() == list || !list->Content()) return false;
    const Vec2 way = (cover.Position() - list->Owner().Position()).XY(), at = list->Position();
    const Vec2 hidden = list->Content()->Size() - list->Owner().rect->Size();
    constexpr float kEnd = 0.01f;
    return (list->vertical && hidden.y > 0 && (way.y < 0 ? at.y > kEnd : at.y < 1 - kEnd)) ||
           (list->horizontal && hidden.x > 0 && (way.x > 0 ? at.x < 1 - kEnd : at.x > kEnd));
}

bool IsInside(const Object& inner, const Object& outer) {
    for (const Object* at = &inner; at; at = at->Parent())
        if (at == &outer) return true;
    return false;
}

}

// A text belongs to the control that it is in, or that is alone with it in a part of the window. One that
// lies within a button may be another label of it.
Faults TextsOnControls(const std::vector<Seen>& sight) {
    constexpr float kTouch = 4;
    Faults faults;
    for (std::size_t i = 0; i < sight.size(); i++) {
        const Control* control = sight[i].graphic->GetRect().control;
        if (!control) continue;
        const Object& object = control->Owner();
        const bool isField = object.Get<InputField>(), hasLabel = object.GetInChildren<Text>(false);
        for (std::size_t j = i + 1; j < sight.size(); j++) {
            const Seen& text = sight[j];
            if (!IsReadable(text) || text.list != sight[i].list) continue;
            if (Passes(text) && text.alpha < kSolid) continue;
            const Rect ink = InkOf(text), both = Common(sight[i].Part(), ink);
            if (both.width < kTouch || both.height < kTouch) continue;
            if (!isField && (!hasLabel || Holds(sight[i].place, ink))) continue;
            const Object* shared = &text.graphic->Owner();
            while (shared && !IsInside(object, *shared)) shared = shared->Parent();
            if (!shared || IsInside(text.graphic->Owner(), object)) continue;
            const auto isOther = [&](const Control* other) { return !IsInside(other->Owner(), object); };
            const bool isBetween = std::any_of(&sight[i] + 1, &text, [&](const Seen& between) {
                return between.CoverAt(both.Center()) > kSolid;
            });
            if (!isBetween && std::ranges::any_of(shared->AllInChildren<Control>(false), isOther))
                faults.push_back(Concat(Quote(text), " is printed on ", NameOf(object)));
        }
    }
    return faults;
}

Faults CoveredControls(const std::vector<Seen>&) {
    constexpr int kGrid = 5, kMany = 5; // places
    Faults faults;
    for (Canvas* canvas : Canvas::All())
        for (const Control* control : canvas->Owner().AllInChildren<Control>(false)) {
            if (!control->IsActive() || !control->IsInteractable()) continue;
            const Object& object = control->Owner();
            const auto corners = object.rect->WorldCorners();
            const Vec2 low = canvas->ToScreen(corners[0]), size = canvas->ToScreen(corners[2]) - low;
            std::map<const TouchTarget*, int> reached;
            for (int i = 0; i < kGrid * kGrid; i++)
                reached[CanvasInput::TargetAt(
                    low + size * Vec2{float(i % kGrid) + 0.5f, float(i / kGrid) + 0.5f} / kGrid)]++;
            if (!reached[control]) continue; // it isn't in front
            for (const auto& [target, places] : reached) {
                if (places < kMany || !dynamic_cast<const Control*>(target)) continue;
                const Object& other = target->Owner();
                if (!IsInside(other, object) && !IsInside(object, other) &&
                    other.GetInParents<game::WindowBase>() && // else it goes again soon
                    !other.GetInParents<game::BubblePopupWindow>() && !CanScrollFree(object, other))
                    faults.push_back(Concat(NameOf(object), " lies under ", NameOf(other)));
            }
        }
    return faults;
}

Faults PricesUnderGuides(const std::vector<Seen>& sight) {
    constexpr int kGrid = 7;
    Faults faults;
    for (const Canvas* canvas : Canvas::All())
        for (const auto* price : canvas->Owner().AllInChildren<DeliberateClick>(false)) {
            const Object& object = price->Owner();
            Rect place = OnScreen(*canvas, object, object.rect->LocalRect());
            if (const auto* list = object.GetInParents<ScrollView>())
                place = Common(place, OnScreen(*canvas, list->Owner(), list->Owner().rect->LocalRect()));
            const auto hides = [&](const Seen& seen) {
                if (!seen.graphic->Owner().GetInParents<game::GuideOverlay>()) return false;
                for (int i = 0; i < kGrid * kGrid; i++) {
                    const Vec2 part = Vec2{float(i % kGrid) + 0.5f, float(i / kGrid) + 0.5f} / kGrid;
                    if (seen.CoverAt(place.Min() + place.Size() * part) > kSolid) return true;
                }
                return false;
            };
            const auto hidden = std::ranges::find_if(sight, hides);
            if (price->isNeeded && hidden != sight.end())
                faults.push_back(Concat(NameOf(object), " lies under ", NameOf(hidden->graphic->Owner())));
        }
    return faults;
}

namespace {

bool IsChinese(char16_t c) { return c >= 0x3400 && c < 0xa000; }

// And no numbers or codes, such as "x12", "Lv3" and "Q4QKWK".
bool HasWords(std::u16string_view text) {
    int run = 0;
    for (char16_t c : text) {
        run = c >= u'a' && c <= u'z' ? run + 1 : 0;
        if (run > 2) return true;
    }
    return false;
}

}

// ---- whether texts can be read

namespace {

float Luminance(const Color& color) {
    const auto linear = [](float part) {
        return part <= 0.03928f ? part / 12.92f : std::pow((part + 0.055f) / 1.055f, 2.4f);
    };
    return 0.2126f * linear(color.r) + 0.7152f * linear(color.g) + 0.0722f * linear(color.b);
}

// 1 to 21, as the rules for accessible texts count it.
float Contrast(const Color& one, const Color& other) {
    const auto [dark, bright] = std::minmax({Luminance(one), Luminance(other)});
    return (bright + 0.05f) / (dark + 0.05f);
}

// What lies behind a text, unless that is something of the 3D world.
std::optional<Color> GroundAt(const std::vector<Seen>& sight, const Seen& text, Vec2 point) {
    Color ground{0, 0, 0, 0};
    for (const Seen* below = sight.data(); below != &text; below++) {
        const Color over = below->ColorAt(point);
        if (over.a <= 0) continue;
        // One without a name that isn't tinted is a picture of its own, such as a player's.
        if (below->image->SpriteName().empty() && over.WithAlpha(1) == Color()) {
            ground = {0, 0, 0, 0};
            continue;
        }
        const float cover = over.a + ground.a * (1 - over.a);
        ground = Lerp(ground, over, over.a / cover).WithAlpha(cover);
    }
    constexpr float kKnown = 0.7f;
    return ground.a > kKnown ? std::optional(ground.WithAlpha(1)) : std::nullopt;
}

// With all around it, such as a carousel's next card.
bool StepsBack(const Seen& seen) {
    constexpr float kClear = 0.95f;
    return seen.alpha < seen.text->color.a * kClear || seen.light < kClear;
}

std::vector<Color> ColorsOf(const Seen& seen) {
    const TextStyle& style = seen.text->Style();
    std::vector<Color> colors;
    for (const TextSpan& span : ParseMarkup(seen.text->Shown(), style).spans) {
        const Color color = span.color.value_or(seen.text->color);
        const auto [top, bottom] = style.gradient.value_or(std::pair<Color, Color>());
        colors.push_back(color * top);
        if (bottom != top) colors.push_back(color * bottom);
    }
    return colors;
}

// Of its letters as they stand there, in canvas units.
float SizeOf(const Seen& seen) {
    const Rect lines = seen.text->AreaOfLines();
    TextLayout& layout = seen.text->Layout();
    constexpr float kChineseLine = 1.45f; // of its size, which grows on small screens
    constexpr float kLegible = 24;        // from where on a name is cut rather than smaller
    const TextStyle& style = seen.text->Style();
    const float size = std::max({style.size * layout.Scale(),
                                 lines.height / float(std::max(layout.LineCount(), 1)) / kChineseLine,
                                 style.ellipsis ? std::min(style.size, kLegible) : 0});
    return size * seen.place.height / std::max(lines.height, 1.f);
}

}

Faults PaleTexts(const std::vector<Seen>& sight) {
    const auto isScrolledOut = [](const Seen& seen) { // by half or more
        return seen.list && seen.Part().height < seen.place.height / 2;
    };
    // Canvas units. An outline sets letters off from whatever they stand on.
    constexpr float kLarge = 46, kRing = 2.5f, kEnough = 4.5f, kEnoughIfLarge = 3;
    constexpr int kPlaces = 5;
    Faults faults;
    for (const Seen& seen : sight) {
        if (!IsReadable(seen) || StepsBack(seen) || isScrolledOut(seen)) continue;
        const TextStyle& style = seen.text->Style();
        float least = kEnough;
        for (int i = 0; i < kPlaces; i++) {
            const Rect ink = InkOf(seen);
            const Vec2 at{ink.x + ink.width * (float(i) + 0.5f) / kPlaces, ink.Center().y};
            const auto ground =
                style.outline >= kRing ? std::optional(style.outlineColor) : GroundAt(sight, seen, at);
            if (!ground) continue;
            for (const Color& letters : ColorsOf(seen))
                least = std::min(least, Contrast(Lerp(*ground, letters, seen.alpha), *ground));
        }
        if (least < (SizeOf(seen) >= kLarge ? kEnoughIfLarge : kEnough))
            faults.push_back(Quote(seen) + " is pale");
    }
    return faults;
}

Faults SmallTexts(const std::vector<Seen>& sight) {
    constexpr float kLeast = 24; // 10 pixels on a laptop of 1366 by 768
    Faults faults;
    for (const Seen& seen : sight)
        if (IsReadable(seen) && !StepsBack(seen) && SizeOf(seen) < kLeast - 0.5f)
            faults.push_back(Quote(seen) + " is small");
    return faults;
}

Faults RawTexts(const std::vector<Seen>& sight) {
    const auto* languages = game::Windows::KindOf(game::EWindow::LanguageSetting).type;
    // Letters are as they were written, and languages call themselves.
    const auto mayDiffer = [languages](const Object& text) {
        const auto* window = text.GetInParents<game::WindowBase>();
        return text.Get<TextLinks>() || (window && &window->Type() == languages);
    };
    Faults faults;
    for (const Seen& seen : sight) {
        if (!IsReadable(seen) || !seen.text->Style().markup) continue; // a player has written it
        const std::u16string shown = ParseMarkup(seen.text->Shown(), seen.text->Style()).text;
        const bool isChinese = std::ranges::any_of(shown, IsChinese);
        constexpr char16_t kWordJoiner = u'\u2060'; // after what a player wrote
        bool isRaw = shown.find(u'_') != shown.npos;
        for (std::size_t i = 0; i + 1 < shown.size(); i++)
            isRaw |= (shown[i] == u'{' && std::isdigit(int(shown[i + 1]))) ||
                     (shown[i] == u'<' && shown[i + 1] != kWordJoiner && shown[i + 1] != u' ');
        if (isRaw)
            faults.push_back(Quote(seen) + " is raw");
        else if (!mayDiffer(seen.text->Owner()) &&
                 (Localization::LanguageCode().starts_with("zh") ? !isChinese && HasWords(shown) : isChinese))
            faults.push_back(Quote(seen) + " isn't translated");
    }
    return faults;
}

Faults LayoutFaults() {
    const std::vector<Seen> sight = LookAtScreen();
    Faults all;
    for (auto* rule : {CutOff, CoveredTexts, TextsOnControls, CoveredControls, PricesUnderGuides, PaleTexts,
                       SmallTexts, RawTexts})
        for (std::string& fault : rule(sight)) all.push_back(std::move(fault));
    return all;
}
