// Beside a ScrollView: a long list that makes only the rows that are seen, and uses them again.
//
//     list->AddKind<MailItemView>("Cell/MailItem",
//                                 [this](MailItemView& row, int i) { row.SetData(mails[i]); });
//     list->Show(int(mails.size()));
//
// AddKind comes first. Rows are as high as their cells, which may change at any time (fit="height").
//
// While a finger is on its way to a row, another may take its place. They are told apart by `About()` of
// their class, such as a player's number, or else by their texts.
#pragma once
#include "engine/canvas/ScrollView.h"

namespace game {

class ListView final : public engine::Component {
public:
    static constexpr int kUpdateOrder = 1; // after the ScrollView has moved

    // `show` fills a row. `V` is the class on the row's layout, or Object.
    template <class V, class F> void AddKind(std::string layout, F show) {
        const auto fill = [show = std::move(show)](engine::Object& cell, int row) {
            if constexpr (std::is_same_v<V, engine::Object>)
                show(cell, row);
            else
                show(cell.Need<V>(), row);
            if constexpr (requires(const V& view) { view.About(); })
                return cell.Need<V>().About();
            else
                return TextsOf(cell);
        };
        kinds.push_back({std::move(layout), fill});
    }
    // For rows that tell what is pressed on them: `V` calls its `std::function<void(…)> tell`, and `hear`
    // gets the row, and what it told.
    template <class V, class F, class H> void AddKind(std::string layout, F show, H hear) {
        AddKind<V>(std::move(layout), [show = std::move(show), hear = std::move(hear)](V& cell, int row) {
            if (!cell.tell) cell.tell = [&cell, hear](auto... told) { hear(cell, told...); };
            show(cell, row);
        });
    }
    std::function<int(int row)> kindOf; // with several kinds: which, in the order in which they were added

    enum class Place { Top, Kept };                 // where the list is scrolled to then
    void Show(int count, Place place = Place::Top); // fills all rows anew
    void JumpTo(int row);                           // to the top, as far as the list reaches
    void Reveal(int row);                           // the same, to the bottom
    float Scrolled() const;                         // from its top, in canvas units
    void ScrollTo(float distance);
    engine::Object* Cell(int row) const; // null when it isn't in sight
    int Count() const { return int(heights.size()); }

    COMPONENT_FIELDS()
    void OnLateUpdate() override { Arrange(); }

private:
    struct Kind {
        std::string layout;
        std::function<std::string(engine::Object& cell, int row)> fill; // returns what the row is about
        std::vector<engine::Handle<engine::Object>> spareCells = {};
        float height = 0; // of the first one that was seen: a guess for the others
    };
    struct Row {
        engine::Handle<engine::Object> cell;
        int kind;
        std::string about;
    };

    // ---- what lies where
    void FindTops();               // after each change of heights
    float HeightOf(int row) const; // as far as it is known
    float TopOf(int row) const { return tops[std::size_t(row)]; }
    float BottomOf(int row) const { return tops[std::size_t(row) + 1] - spacing; }
    template <class F> void ScrollToRow(int row, F distance);

    // ---- the rows that are seen
    void Fill(int row);
    void Arrange();
    void ArrangeRows();
    void PutAwayUnseen(float from, float to);
    bool ShowSeen(float from, float to);
    bool ShowRow(int row);
    engine::Object* TakeCell(Kind& kind);
    void PutAway(const Row& row);
    bool Measure(int row);
    void NoteChanges(const std::map<int, Row>& former) const;

    static std::string TextsOf(const engine::Object& cell);
    int KindOf(int row) const { return kindOf ? kindOf(row) : 0; }
    engine::ScrollView& View() const { return Owner().Need<engine::ScrollView>(); }

    float spacing = 0;
    engine::Vec2 padding; // x: above the first row, y: below the last
    std::vector<Kind> kinds;
    std::vector<float> heights; // negative: not seen yet
    std::vector<float> tops;    // of the rows, and of the end
    std::map<int, Row> seen;    // by row
    bool isArranging = false;
};

}
