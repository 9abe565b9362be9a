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

constexpr float kSolid = 0.85f; // alpha of what hides all that lies behind it
constexpr float kTouch = 4;     // canvas units: texts that overlap by less only touch

static bool Holds(const Rect& outer, const Rect& inner) {
    constexpr float kSlack = 3;
    return inner.x >= outer.x - kSlack && inner.y >= outer.y - kSlack &&
           inner.Max().x <= outer.Max().x + kSlack && inner.Max().y <= outer.Max().y + kSlack;
}

// As a fault tells it, on one line.
static std::string Quote(const Seen& seen) {
    return Concat(NameOf(seen.graphic->Owner()), " \"", ReplaceAll(seen.text->Shown(), "\n", " / "), '"');
}

static bool IsReadable(const Seen& seen) { // and so a text
    constexpr float kFaint = 0.3f;
    return seen.text && seen.alpha > kFaint;
}

// Tips, rewards and the like lie above all windows. They soon pass, and may hide things for so long.
static bool Passes(const Seen& seen) { return !seen.graphic->Owner().GetInParents<game::WindowBase>(); }
static bool IsFading(const Seen& seen) { return seen.alpha < kSolid && Passes(seen); }

// Where a text's letters are. Its lines have room above and below them.
static Rect InkOf(const Seen& seen) {
    constexpr float kRoom = 0.22f; // of a line
    const float room = seen.place.height / float(std::max(seen.text->Layout().LineCount(), 1)) * kRoom;
    return Common(seen.window,
                  {seen.place.x, seen.place.y + room, seen.place.width, seen.place.height - 2 * room});
}

// So many points along the middle of a text.
static std::vector<Vec2> PointsAlong(const Rect& ink, int count) {
    std::vector<Vec2> points;
    for (int i = 0; i < count; i++)
        points.push_back({ink.x + ink.width * (float(i) + 0.5f) / float(count), ink.Center().y});
    return points;
}

// Whether something that lies between the two hides the lower one there.
static bool IsHiddenBetween(const Sight& sight, std::size_t lower, std::size_t upper, Vec2 point) {
    const auto hides = [&](const Seen& each) { return each.CoverAt(point) > kSolid; };
    return std::ranges::any_of(std::span(sight).subspan(lower + 1, upper - lower - 1), hides);
}

// The middles of a square grid's cells, from 0 to 1.
static std::vector<Vec2> GridOf(int columns) {
    std::vector<Vec2> middles;
    for (int i = 0; i < columns * columns; i++)
        middles.push_back(Vec2{float(i % columns) + 0.5f, float(i / columns) + 0.5f} / float(columns));
    return middles;
}

// ---- cut off

// The picture that a text stands on: the nearest one that has it inside. Null when there is none.
static const Seen* GroundOf(const Sight& sight, const Seen& seen) {
    for (const Object* at = seen.graphic->Owner().Parent(); at; at = at->Parent()) {
        const Graphic* graphic = at->rect ? at->rect->graphic : nullptr;
        if (!graphic) continue;
        for (const Seen& other : sight)
            if (other.graphic == graphic && other.image && !other.image->SpriteName().empty()) return &other;
    }
    return nullptr;
}

// Empty if all of it is seen.
static std::string HowTextIsCutOff(const Sight& sight, const Seen& seen) {
    const Vec2 room = seen.text->GetRect().Size();
    const Rect taken = seen.text->Layout().Bounds();
    const bool isTooWide = room.x > 0 && taken.width > room.x + 1;
    const bool isTooHigh = room.y > 0 && taken.height > room.y + 1;
    if (isTooWide || isTooHigh) return " has no room";
    if (!seen.list && !Holds(seen.window, seen.place)) return " is cut off"; // in a list it can be scrolled
    const Seen* ground = GroundOf(sight, seen);
    const bool runsOver = ground && ground->list == seen.list &&
                          ground->place.Contains(seen.place.Center()) && !Holds(ground->place, seen.place);
    return runsOver ? " runs over " + NameOf(ground->graphic->Owner()) : "";
}

Faults CutOff(const Sight& sight) {
    Faults faults;
    for (const Seen& seen : sight) {
        if (!IsReadable(seen) || seen.text->Owner().GetInParents<InputField>()) continue;
        const std::string how = HowTextIsCutOff(sight, seen);
        if (!how.empty()) faults.push_back(Quote(seen) + how);
        const bool isOurs = seen.text->Style().markup; // what players write has no markup, and may be long
        if (isOurs && seen.text->Layout().IsTruncated()) faults.push_back(Quote(seen) + " is shortened");
    }
    for (const Seen& seen : sight) {
        const Control* control = seen.graphic->GetRect().control;
        if (control && !seen.list && !Holds(seen.window, seen.place))
            faults.push_back(NameOf(control->Owner()) + " is cut off");
    }
    return faults;
}

// ---- covered texts

// Whether it covers so much that the text can't be read. A few letters may be hidden in part.
static bool CoversText(const Seen& seen, const Rect& ink) {
    constexpr int kPoints = 9, kMany = 3;
    const auto isCovered = [&](Vec2 point) { return seen.CoverAt(point) > kSolid; };
    return std::ranges::count_if(PointsAlong(ink, kPoints), isCovered) >= kMany;
}

static bool IsPrintedOver(const Sight& sight, std::size_t lower, std::size_t upper) {
    const Rect both = Common(InkOf(sight[lower]), InkOf(sight[upper]));
    const bool doOverlap = both.width > kTouch && both.height > kTouch;
    return doOverlap && !IsHiddenBetween(sight, lower, upper, both.Center());
}

Faults CoveredTexts(const Sight& sight) {
    Faults faults;
    for (std::size_t i = 0; i < sight.size(); i++) {
        const Seen& text = sight[i];
        if (!IsReadable(text)) continue;
        const Rect ink = InkOf(text);
        for (std::size_t j = i + 1; j < sight.size(); j++) {
            const Seen& above = sight[j];
            const bool canScrollAway = text.list && text.list != above.list;
            const bool strikesOut = above.graphic->Owner().Parent() == &text.text->Owner(); // an old price
            if (canScrollAway || strikesOut || IsFading(above)) continue;
            if (CoversText(above, ink)) {
                if (!Passes(above))
                    faults.push_back(Quote(text) + " lies under " + NameOf(above.graphic->Owner()));
                break; // the text is hidden anyway, so what lies above that doesn't matter
            }
            if (IsReadable(above) && IsPrintedOver(sight, i, j))
                faults.push_back(Quote(text) + " lies under " + Quote(above));
        }
    }
    return faults;
}

// ---- texts on controls

// A text belongs to the control that it is in, or that is alone with it in a part of the window.
static bool BelongsTo(const Object& text, const Object& control) {
    if (IsInside(text, control)) return true;
    const Object* shared = &text; // the smallest part with both in it
    while (shared && !IsInside(control, *shared)) shared = shared->Parent();
    if (!shared) return true; // they are on different canvases
    const auto isOther = [&](const Control* other) { return !IsInside(other->Owner(), control); };
    return std::ranges::none_of(shared->AllInChildren<Control>(false), isOther);
}

// A picture to touch may have a text on it. One all within a button may be its second label.
static bool MayHaveTextOn(const Object& control, const Rect& place, const Rect& ink) {
    const bool hasLabel = control.GetInChildren<Text>(false);
    return !control.Get<InputField>() && (!hasLabel || Holds(place, ink));
}

Faults TextsOnControls(const Sight& sight) {
    Faults faults;
    for (std::size_t i = 0; i < sight.size(); i++) {
        const Control* control = sight[i].graphic->GetRect().control;
        if (!control) continue;
        const Object& object = control->Owner();
        for (std::size_t j = i + 1; j < sight.size(); j++) {
            const Seen& text = sight[j];
            if (!IsReadable(text) || text.list != sight[i].list || IsFading(text)) continue;
            const Rect ink = InkOf(text), both = Common(sight[i].Part(), ink);
            if (both.width < kTouch || both.height < kTouch) continue;
            if (MayHaveTextOn(object, sight[i].place, ink)) continue;
            if (BelongsTo(text.graphic->Owner(), object)) continue;
            if (!IsHiddenBetween(sight, i, j, both.Center()))
                faults.push_back(Quote(text) + " is printed on " + NameOf(object));
        }
    }
    return faults;
}

// ---- covered controls

// A list may lie under what floats above it, as long as it can bring each of its parts into the open.
static bool CanScrollFree(const Object& part, const Object& cover) {
    const auto* list = part.GetInParents<ScrollView>();
    if (!list || cover.GetInParents<ScrollView>() == list || !list->Content()) return false;
    const Vec2 way = (cover.Position() - list->Owner().Position()).XY(), at = list->Position();
    const Vec2 hidden = list->Content()->Size() - list->Owner().rect->Size();
    constexpr float kEnd = 0.01f;
    return (list->vertical && hidden.y > 0 && (way.y < 0 ? at.y > kEnd : at.y < 1 - kEnd)) ||
           (list->horizontal && hidden.x > 0 && (way.x > 0 ? at.x < 1 - kEnd : at.x > kEnd));
}

// What takes the touches on a control, and at how many of the places that are tried.
static std::map<const TouchTarget*, int> TargetsOn(const Control& control) {
    constexpr int kGrid = 5;
    const Canvas& canvas = *control.Owner().rect->FindCanvas();
    const auto corners = control.Owner().rect->WorldCorners();
    const Vec2 low = canvas.ToScreen(corners[0]), size = canvas.ToScreen(corners[2]) - low;
    std::map<const TouchTarget*, int> places;
    for (Vec2 part : GridOf(kGrid)) places[CanvasInput::TargetAt(low + size * part)]++;
    return places;
}

static bool MayLieAbove(const Object& cover, const Object& control) {
    return IsInside(cover, control) || IsInside(control, cover) ||
           !cover.GetInParents<game::WindowBase>() || // it goes again soon
           cover.GetInParents<game::BubblePopupWindow>() || CanScrollFree(control, cover);
}

Faults CoveredControls(const Sight&) { // what is seen doesn't tell who takes touches
    constexpr int kMany = 5;           // of the 25 places
    Faults faults;
    for (const Control* control : AllInInterface<Control>()) {
        if (!control->IsActive() || !control->IsInteractable()) continue;
        const std::map<const TouchTarget*, int> targets = TargetsOn(*control);
        if (!targets.contains(control)) continue; // all of it lies behind something, such as a popup
        for (const auto& [target, places] : targets) {
            const bool takesTouches = places >= kMany && dynamic_cast<const Control*>(target);
            if (takesTouches && !MayLieAbove(target->Owner(), control->Owner()))
                faults.push_back(NameOf(control->Owner()) + " lies under " + NameOf(target->Owner()));
        }
    }
    return faults;
}

// ---- prices under guides

static Rect PlaceInSight(const Object& object) {
    const Canvas& canvas = *object.rect->FindCanvas();
    const Rect place = OnScreen(canvas, object, object.rect->LocalRect());
    const auto* list = object.GetInParents<ScrollView>();
    return list ? Common(place, OnScreen(canvas, list->Owner(), list->Owner().rect->LocalRect())) : place;
}

static bool HidesPartOf(const Rect& place, const Seen& seen) {
    constexpr int kGrid = 7;
    return std::ranges::any_of(
        GridOf(kGrid), [&](Vec2 part) { return seen.CoverAt(place.Min() + place.Size() * part) > kSolid; });
}

Faults PricesUnderGuides(const Sight& sight) {
    Faults faults;
    for (const auto* price : AllInInterface<DeliberateClick>()) {
        if (!price->isNeeded) continue;
        const Rect place = PlaceInSight(price->Owner());
        const auto isGuideAbove = [&](const Seen& seen) {
            return seen.graphic->Owner().GetInParents<game::GuideOverlay>() && HidesPartOf(place, seen);
        };
        const auto guide = std::ranges::find_if(sight, isGuideAbove);
        if (guide != sight.end())
            faults.push_back(NameOf(price->Owner()) + " lies under " + NameOf(guide->graphic->Owner()));
    }
    return faults;
}

// ---- pale and small texts

static float Luminance(const Color& color) {
    const auto linear = [](float part) {
        return part <= 0.03928f ? part / 12.92f : std::pow((part + 0.055f) / 1.055f, 2.4f);
    };
    return 0.2126f * linear(color.r) + 0.7152f * linear(color.g) + 0.0722f * linear(color.b);
}

// 1 to 21, as the rules for accessible texts count it.
static float Contrast(const Color& one, const Color& other) {
    const auto [dark, bright] = std::minmax({Luminance(one), Luminance(other)});
    return (bright + 0.05f) / (dark + 0.05f);
}

// What lies behind a text, unless that is something of the 3D world.
static std::optional<Color> GroundAt(const Sight& sight, const Seen& text, Vec2 point) {
    constexpr float kKnown = 0.7f; // alpha from which the world behind it matters little
    Color ground{0, 0, 0, 0};
    for (const Seen& below : sight) {
        if (&below == &text) break;
        const Color over = below.ColorAt(point);
        if (over.a <= 0) continue; // as for all that is no picture
        // A player's photo or the like isn't tinted, and has colours that nobody knows here.
        if (below.image->SpriteName().empty() && over.WithAlpha(1) == Color()) {
            ground = {0, 0, 0, 0};
            continue;
        }
        const float cover = over.a + ground.a * (1 - over.a);
        ground = Lerp(ground, over, over.a / cover).WithAlpha(cover);
    }
    return ground.a > kKnown ? std::optional(ground.WithAlpha(1)) : std::nullopt;
}

// Dimmed with all around it, such as the next card of a carousel: it isn't meant to be read now.
static bool StepsBack(const Seen& seen) {
    constexpr float kClear = 0.95f;
    return seen.alpha < seen.text->color.a * kClear || seen.light < kClear;
}

static bool IsHalfScrolledOut(const Seen& seen) {
    return seen.list && seen.Part().height < seen.place.height / 2;
}

static std::vector<Color> ColorsOf(const Seen& seen) {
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

// The least contrast anywhere along the text, or `most` if that is less.
static float ContrastOf(const Sight& sight, const Seen& seen, float most) {
    constexpr int kPoints = 5;
    constexpr float kRing = 2.5f; // an outline as wide as this sets letters off from whatever they stand on
    const TextStyle& style = seen.text->Style();
    float least = most;
    for (Vec2 point : PointsAlong(InkOf(seen), kPoints)) {
        const auto ground =
            style.outline >= kRing ? std::optional(style.outlineColor) : GroundAt(sight, seen, point);
        if (!ground) continue;
        for (const Color& letters : ColorsOf(seen))
            least = std::min(least, Contrast(Lerp(*ground, letters, seen.alpha), *ground));
    }
    return least;
}

// The size of the letters as they stand there, in canvas units: by their style; by the height of lines, where
// markup sets larger ones; and of names that can be cut, never less than what they are cut at.
static float SizeOf(const Seen& seen) {
    constexpr float kChineseLine = 1.45f; // height of a line: so many times its letters'
    constexpr float kLegible = 24;        // names that would get smaller are cut
    const Rect lines = seen.text->AreaOfLines();
    TextLayout& layout = seen.text->Layout();
    const TextStyle& style = seen.text->Style();
    const float size = std::max({style.size * layout.Scale(),
                                 lines.height / float(std::max(layout.LineCount(), 1)) / kChineseLine,
                                 style.ellipsis ? std::min(style.size, kLegible) : 0});
    return size * seen.place.height / std::max(lines.height, 1.f);
}

// Large texts need less contrast.
Faults PaleTexts(const Sight& sight) {
    constexpr float kLarge = 46; // canvas units
    constexpr float kEnough = 4.5f, kEnoughIfLarge = 3;
    Faults faults;
    for (const Seen& seen : sight) {
        if (!IsReadable(seen) || StepsBack(seen) || IsHalfScrolledOut(seen)) continue;
        const float needed = SizeOf(seen) >= kLarge ? kEnoughIfLarge : kEnough;
        if (ContrastOf(sight, seen, kEnough) < needed) faults.push_back(Quote(seen) + " is pale");
    }
    return faults;
}

Faults SmallTexts(const Sight& sight) {
    constexpr float kLeast = 24; // 10 pixels on a laptop of 1366 by 768
    Faults faults;
    for (const Seen& seen : sight)
        if (IsReadable(seen) && !StepsBack(seen) && SizeOf(seen) < kLeast - 0.5f)
            faults.push_back(Quote(seen) + " is small");
    return faults;
}

// ---- raw texts

static bool IsChinese(char16_t c) { return c >= 0x3400 && c < 0xa000; }

// Whether there is any English word. Numbers and codes such as "x12", "Lv3" and "Q4QKWK" aren't.
static bool HasWords(std::u16string_view text) {
    int run = 0; // of small letters
    for (char16_t c : text) {
        run = c >= u'a' && c <= u'z' ? run + 1 : 0;
        if (run > 2) return true;
    }
    return false;
}

// A key such as "new_ball", a placeholder such as "{0}", or a tag such as "<b>".
static bool IsRaw(std::u16string_view text) {
    constexpr char16_t kWordJoiner = u'\u2060'; // stands behind each "<" that a player has written
    if (text.find(u'_') != text.npos) return true;
    for (std::size_t i = 0; i + 1 < text.size(); i++) {
        const char16_t next = text[i + 1];
        const bool isPlaceholder = text[i] == u'{' && next >= u'0' && next <= u'9';
        const bool isTag = text[i] == u'<' && next != kWordJoiner && next != u' ';
        if (isPlaceholder || isTag) return true;
    }
    return false;
}

static bool IsInOtherLanguage(std::u16string_view text) {
    const bool isChinese = std::ranges::any_of(text, IsChinese);
    const bool shouldBeChinese = Localization::LanguageCode().starts_with("zh");
    return shouldBeChinese ? !isChinese && HasWords(text) : isChinese;
}

// Letters from the developers stay as they were written, and in the list of languages each calls itself.
static bool MayBeInOtherLanguage(const Object& text) {
    const auto* languages = game::Windows::KindOf(game::EWindow::LanguageSetting).type;
    const auto* window = text.GetInParents<game::WindowBase>();
    return text.Get<TextLinks>() || (window && &window->Type() == languages);
}

Faults RawTexts(const Sight& sight) {
    Faults faults;
    for (const Seen& seen : sight) {
        const bool isOurs = IsReadable(seen) && seen.text->Style().markup; // players write without markup
        if (!isOurs) continue;
        const std::u16string shown = ParseMarkup(seen.text->Shown(), seen.text->Style()).text;
        if (IsRaw(shown))
            faults.push_back(Quote(seen) + " is raw");
        else if (!MayBeInOtherLanguage(seen.text->Owner()) && IsInOtherLanguage(shown))
            faults.push_back(Quote(seen) + " isn't translated");
    }
    return faults;
}

// ---- all rules

Faults LayoutFaults() {
    const Sight sight = LookAtScreen();
    Faults all;
    for (auto* rule : {CutOff, CoveredTexts, TextsOnControls, CoveredControls, PricesUnderGuides, PaleTexts,
                       SmallTexts, RawTexts})
        for (std::string& fault : rule(sight)) all.push_back(std::move(fault));
    return all;
}
