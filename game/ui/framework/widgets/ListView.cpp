#include "game/ui/framework/widgets/ListView.h"

#include "engine/canvas/Taps.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ListView)
DEFINE_FIELDS(ListView, spacing, padding)

namespace {
constexpr float kUnseen = -1;
constexpr float kFirstGuess = 100; // of a row's height
constexpr int kMostRounds = 8;     // while rows turn out to be lower than thought
}

std::string ListView::TextsOf(const Object& cell) {
    std::string texts;
    for (const Text* text : cell.AllInChildren<Text>(false)) texts += text->Shown() + '\n';
    return texts;
}

void ListView::Show(int count, Place place) {
    heights.resize(std::size_t(std::max(0, count)), kUnseen);
    if (place == Place::Top) std::ranges::fill(heights, kUnseen);
    const std::map<int, Row> former = std::exchange(seen, {});
    for (const auto& [row, shown] : former)
        if (row < Count() && shown.cell && shown.kind == KindOf(row))
            seen[row] = shown;
        else
            PutAway(shown);
    for (auto& [row, shown] : seen) shown.about = kinds[std::size_t(shown.kind)].show(*shown.cell, row);
    FindTops();
    ScrollTo(place == Place::Top ? 0 : Scrolled());
    Arrange();
    for (const auto& [row, shown] : seen)
        if (const auto was = former.find(row); was != former.end() && shown.cell)
            if (was->second.kind != shown.kind || was->second.about != shown.about)
                Taps::NoteChange(*shown.cell);
}

Object* ListView::Cell(int row) const {
    const auto found = seen.find(row);
    return found == seen.end() ? nullptr : found->second.cell.Get();
}

template <class F> void ListView::ScrollToRow(int row, F distance) {
    if (row < 0 || row >= Count()) return;
    for (int round = 0; round < 2; round++) { // the rows there may be higher or lower than thought
        FindTops();
        ScrollTo(distance());
        Arrange();
    }
}

void ListView::JumpTo(int row) {
    ScrollToRow(row, [&] { return tops[std::size_t(row)] - (row ? spacing : padding.x); });
}

void ListView::Reveal(int row) {
    const float height = Owner().rect->Size().y - padding.y;
    ScrollToRow(row, [&] { return tops[std::size_t(row) + 1] - spacing - height; });
}

float ListView::Scrolled() const { return View().Content()->AnchoredPosition().y; }

void ListView::ScrollTo(float distance) {
    View().StopMovement();
    RectTransform& content = *View().Content();
    const float most = std::max(0.f, content.Size().y - Owner().rect->Size().y);
    content.SetAnchoredPosition({content.AnchoredPosition().x, std::clamp(distance, 0.f, most)});
}

// ---- rows

bool ListView::Fill(int row) {
    const int index = KindOf(row);
    Kind& kind = kinds.at(std::size_t(index));
    std::erase_if(kind.spare, [](auto& cell) { return !cell; });
    Object* cell = nullptr;
    if (kind.spare.empty()) {
        cell = Instantiate(kind.layout, &View().Content()->Owner(), true);
        if (!cell) return false;
        RectTransform& rect = RectTransform::Of(*cell);
        rect.SetAnchors({rect.AnchorMin().x, 1}, {rect.AnchorMax().x, 1});
        rect.SetPivot({rect.Pivot().x, 1});
    } else {
        cell = kind.spare.back().Get();
        kind.spare.pop_back();
        cell->SetActive(true);
    }
    seen[row] = {cell, index, ""};
    RunGuarded("list row", [&] { seen[row].about = kinds[std::size_t(index)].show(*cell, row); });
    cell->rect->Rebuild();
    return true;
}

void ListView::PutAway(const Row& row) {
    if (!row.cell) return;
    row.cell->SetActive(false);
    kinds[std::size_t(row.kind)].spare.push_back(row.cell);
}

// False when it isn't as high as was thought.
bool ListView::Measure(int row) {
    const Row& shown = seen.at(row);
    if (!shown.cell) return true;
    float& known = heights[std::size_t(row)];
    const float height = shown.cell->rect->Size().y;
    if (height == known) return true;
    Kind& kind = kinds[std::size_t(shown.kind)];
    if (kind.height == 0) kind.height = height;
    const float top = tops[std::size_t(row)], former = tops[std::size_t(row) + 1] - spacing - top;
    // What is looked at stays where it is.
    const float scrolled = Scrolled();
    if (known < 0 ? top < scrolled && row > 0 : top + former <= scrolled) View().Shift({0, height - former});
    known = height;
    return height == former;
}

void ListView::FindTops() {
    tops.resize(heights.size() + 1);
    float top = padding.x;
    for (std::size_t i = 0; i < heights.size(); i++) {
        tops[i] = top;
        const float guess = heights[i] < 0 ? kinds.at(std::size_t(KindOf(int(i)))).height : 0;
        top += (heights[i] >= 0 ? heights[i] : guess > 0 ? guess : kFirstGuess) + spacing;
    }
    tops.back() = top;
    const float length = top - (heights.empty() ? 0 : spacing) + padding.y;
    RectTransform& content = *View().Content();
    if (content.Size().y != length) content.SetSize({content.Size().x, length});
}

void ListView::Arrange() {
    if (kinds.empty() || arranging) return; // a row may ask for it while it is filled
    arranging = true;
    for (int round = 0; round < kMostRounds; round++) {
        FindTops();
        const float from = Scrolled(), to = from + Owner().rect->Size().y;
        auto isSeen = [&](int row) {
            return tops[std::size_t(row) + 1] - spacing > from && tops[std::size_t(row)] < to;
        };
        std::erase_if(seen, [&](auto& entry) {
            const bool leaves = !entry.second.cell || !isSeen(entry.first);
            if (leaves) PutAway(entry.second);
            return leaves;
        });
        bool settled = true;
        const auto first = std::upper_bound(tops.begin(), tops.end(), from);
        for (int row = std::max(0, int(first - tops.begin()) - 1);
             row < Count() && tops[std::size_t(row)] < to; row++) {
            if (!isSeen(row) || (!seen.contains(row) && !Fill(row))) continue;
            if (Measure(row)) continue;
            settled = false;
            FindTops(); // else rows would be made that don't fit in
        }
        if (settled) break;
    }
    for (auto& [row, shown] : seen)
        if (shown.cell)
            shown.cell->rect->SetAnchoredPosition(
                {shown.cell->rect->AnchoredPosition().x, -tops[std::size_t(row)]});
    arranging = false;
}

}
