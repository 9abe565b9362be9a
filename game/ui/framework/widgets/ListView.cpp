#include "game/ui/framework/widgets/ListView.h"

#include "engine/canvas/Taps.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ListView)
DEFINE_FIELDS(ListView, spacing, padding)

static constexpr float kNotSeenYet = -1; // in place of a row's height

std::string ListView::TextsOf(const Object& cell) {
    std::string texts;
    for (const Text* text : cell.AllInChildren<Text>(false)) texts += text->Shown() + '\n';
    return texts;
}

void ListView::Show(int count, Place place) {
    heights.resize(std::size_t(std::max(0, count)), kNotSeenYet);
    if (place == Place::Top) std::ranges::fill(heights, kNotSeenYet);
    FindTops();
    const std::map<int, Row> former = std::move(seen);
    seen.clear();
    for (const auto& [row, shown] : former) {
        const bool canStay = row < Count() && shown.cell && shown.kind == KindOf(row);
        if (canStay)
            seen[row] = shown;
        else
            PutAway(shown);
    }
    for (const auto& [row, shown] : std::map(seen)) Fill(row); // a copy: rows may show the list anew
    ScrollTo(place == Place::Top ? 0 : Scrolled());
    Arrange();
    NoteChanges(former);
}

void ListView::Fill(int row) {
    const auto found = seen.find(row);
    if (found == seen.end()) return;
    const Row shown = found->second;
    const bool wasArranging = isArranging;
    isArranging = true; // not now, though the row may ask for it
    RunGuarded("list row", [&] { seen[row].about = kinds[std::size_t(shown.kind)].fill(*shown.cell, row); });
    isArranging = wasArranging;
}

// A finger that was on its way to what a row showed before doesn't mean what it shows now.
void ListView::NoteChanges(const std::map<int, Row>& former) const {
    for (const auto& [row, shown] : seen) {
        const auto was = former.find(row);
        if (was == former.end() || !shown.cell) continue;
        const bool isSame = was->second.kind == shown.kind && was->second.about == shown.about;
        if (!isSame) Taps::NoteChange(*shown.cell);
    }
}

Object* ListView::Cell(int row) const {
    const auto found = seen.find(row);
    return found == seen.end() ? nullptr : found->second.cell.Get();
}

// ---- scrolling

float ListView::Scrolled() const { return View().Content()->AnchoredPosition().y; }

void ListView::ScrollTo(float distance) {
    View().StopMovement();
    RectTransform& content = *View().Content();
    const float most = std::max(0.f, content.Size().y - Owner().rect->Size().y);
    content.SetAnchoredPosition({content.AnchoredPosition().x, std::clamp(distance, 0.f, most)});
}

void ListView::JumpTo(int row) {
    ScrollToRow(row, [&] { return TopOf(row) - (row > 0 ? spacing : padding.x); });
}

void ListView::Reveal(int row) {
    const float height = Owner().rect->Size().y - padding.y;
    ScrollToRow(row, [&] { return BottomOf(row) - height; });
}

template <class F> void ListView::ScrollToRow(int row, F distance) {
    if (row < 0 || row >= Count()) return;
    for (int round = 0; round < 2; round++) { // the rows there may be higher or lower than thought
        ScrollTo(distance());
        Arrange();
    }
}

// ---- what lies where

void ListView::FindTops() {
    tops.resize(heights.size() + 1);
    float top = padding.x;
    for (int row = 0; row < Count(); row++) {
        tops[std::size_t(row)] = top;
        top += HeightOf(row) + spacing;
    }
    tops.back() = top;
    const float length = top - (heights.empty() ? 0 : spacing) + padding.y;
    RectTransform& content = *View().Content();
    if (content.Size().y != length) content.SetSize({content.Size().x, length});
}

float ListView::HeightOf(int row) const {
    constexpr float kFirstGuess = 100;
    const float known = heights[std::size_t(row)];
    if (known >= 0) return known;
    const float ofKind = kinds.at(std::size_t(KindOf(row))).height;
    return ofKind > 0 ? ofKind : kFirstGuess;
}

// ---- the rows that are seen

void ListView::Arrange() {
    if (kinds.empty() || isArranging) return;
    isArranging = true;
    RunGuarded("list", [this] { ArrangeRows(); });
    isArranging = false;
}

void ListView::ArrangeRows() {
    constexpr int kMostRounds = 8; // while rows turn out to be lower than thought
    for (int round = 0; round < kMostRounds; round++) {
        FindTops();
        const float from = Scrolled(), to = from + Owner().rect->Size().y;
        PutAwayUnseen(from, to);
        if (ShowSeen(from, to)) break;
    }
    for (auto& [row, shown] : seen) {
        if (!shown.cell) continue;
        RectTransform& rect = *shown.cell->rect;
        rect.SetAnchoredPosition({rect.AnchoredPosition().x, -TopOf(row)});
    }
}

void ListView::PutAwayUnseen(float from, float to) {
    std::erase_if(seen, [&](auto& entry) {
        const auto& [row, shown] = entry;
        const bool isSeen = BottomOf(row) > from && TopOf(row) < to;
        if (isSeen && shown.cell) return false;
        PutAway(shown);
        return true;
    });
}

// Whether all rows there are as high as was thought. If not, others may come into sight or leave it.
bool ListView::ShowSeen(float from, float to) {
    bool isSettled = true;
    const auto firstBelow = std::ranges::upper_bound(tops, from);
    const int first = std::max(0, int(firstBelow - tops.begin()) - 1);
    for (int row = first; row < Count() && TopOf(row) < to; row++) {
        if (BottomOf(row) <= from) continue; // only the space below it is seen
        if (!seen.contains(row) && !ShowRow(row)) continue;
        if (!Measure(row)) isSettled = false;
    }
    return isSettled;
}

// False when its layout is missing.
bool ListView::ShowRow(int row) {
    const int kind = KindOf(row);
    Object* cell = TakeCell(kinds.at(std::size_t(kind)));
    if (!cell) return false;
    seen[row] = {cell, kind, ""};
    Fill(row);
    cell->rect->Rebuild();
    return true;
}

Object* ListView::TakeCell(Kind& kind) {
    std::erase_if(kind.spareCells, [](auto& cell) { return !cell; });
    if (!kind.spareCells.empty()) {
        Object* cell = kind.spareCells.back().Get();
        kind.spareCells.pop_back();
        cell->SetActive(true);
        return cell;
    }
    Object* cell = Instantiate(kind.layout, &View().Content()->Owner(), true);
    if (!cell) return nullptr;
    RectTransform& rect = RectTransform::Of(*cell); // its place is counted from the list's top to its own
    rect.SetAnchors({rect.AnchorMin().x, 1}, {rect.AnchorMax().x, 1});
    rect.SetPivot({rect.Pivot().x, 1});
    return cell;
}

void ListView::PutAway(const Row& row) {
    if (!row.cell) return;
    row.cell->SetActive(false);
    kinds[std::size_t(row.kind)].spareCells.push_back(row.cell);
}

// Notes how high a row that is seen really is. False when that isn't what was thought.
bool ListView::Measure(int row) {
    const Row& shown = seen.at(row);
    if (!shown.cell) return true;
    float& known = heights[std::size_t(row)];
    const float height = shown.cell->rect->Size().y;
    if (height == known) return true;
    Kind& kind = kinds[std::size_t(shown.kind)];
    if (kind.height == 0) kind.height = height;

    // What is looked at stays where it is, although something above it has another height now.
    const float top = TopOf(row), thought = BottomOf(row) - top, scrolled = Scrolled();
    const bool isFirstSight = known < 0;
    const bool isAbove = isFirstSight ? row > 0 && top < scrolled : top + thought <= scrolled;
    if (isAbove) View().Shift({0, height - thought});
    known = height;
    if (height == thought) return true;
    FindTops();
    return false;
}

}
