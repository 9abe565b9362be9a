// Beside a ScrollView: a long list that makes only the rows that are seen, and uses them again.
//
//     list->AddKind<MailItemView>("Cell/MailItem", [this](MailItemView& row, int i) { row.SetData(mails[i]);
//     }); list->Show(int(mails.size()));
//
// What a row is about tells a finger's row from another one that has come in its place: `About()` of its
// class, such as a player's number, or else its texts.
//
// Rows are as high as their cells: one with fit="height" may change its height at any time.
#pragma once
#include "engine/canvas/ScrollView.h"

namespace game {

class ListView final : public engine::Component {
public:
    static constexpr int kUpdateOrder = 1; // after the ScrollView has moved

    // `V` is what a row's layout has for a class, or Object.
    template <class V, class F> void AddKind(std::string layout, F show) {
        kinds.push_back({std::move(layout), [show = std::move(show)](engine::Object& cell, int row) {
                             if constexpr (std::is_same_v<V, engine::Object>)
                                 show(cell, row);
                             else
                                 show(cell.Need<V>(), row);
                             if constexpr (requires(const V& view) { view.About(); })
                                 return cell.Need<V>().About();
                             else
                                 return TextsOf(cell);
                         }});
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

    enum class Place { Top, Kept };
    void Show(int count, Place place = Place::Top); // fills all rows anew
    void JumpTo(int row);                           // to the top, as far as the list reaches
    void Reveal(int row);                           // from the list's top no farther than it takes
    float Scrolled() const;                         // from its top, in canvas units
    void ScrollTo(float distance);
    engine::Object* Cell(int row) const; // null when it isn't in sight
    int Count() const { return int(heights.size()); }

    COMPONENT_FIELDS()
    void OnLateUpdate() override { Arrange(); }

private:
    struct Kind {
        std::string layout;
        std::function<std::string(engine::Object& cell, int row)> show; // gives what it is about
        std::vector<engine::Handle<engine::Object>> spare = {};
        float height = 0; // of the first one that was seen: a guess for the others
    };
    struct Row {
        engine::Handle<engine::Object> cell;
        int kind;
        std::string about;
    };

    static std::string TextsOf(const engine::Object& cell);
    int KindOf(int row) const { return kindOf ? kindOf(row) : 0; }
    bool Fill(int row);
    void PutAway(const Row& row);
    bool Measure(int row);
    template <class F> void ScrollToRow(int row, F distance);
    void FindTops();
    void Arrange();
    engine::ScrollView& View() const { return Owner().Need<engine::ScrollView>(); }

    float spacing = 0;
    engine::Vec2 padding; // above the first row and below the last
    std::vector<Kind> kinds;
    std::vector<float> heights; // negative: not seen yet
    std::vector<float> tops;    // of the rows, and of the end
    std::map<int, Row> seen;
    bool arranging = false;
};

}
