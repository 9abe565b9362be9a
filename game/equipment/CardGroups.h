// Cards in groups, each group below its title, with four cards to a row. The layout has this component
// beside a ListView, which only makes those rows that are seen. Something else may stand above the groups:
// the lead.
//
//     cards->fill = [this](Object& card, int group, int index) { … }; // once
//     cards->Show({{"Owned", 3}, {"Others", 12}});
#pragma once
#include "game/ui/framework/widgets/ListView.h"

namespace game {

class CardGroups final : public engine::Component {
public:
    struct Group {
        std::string title;     // as it is shown
        int count = 0;         // of cards
        std::string note = {}; // the term of a text that a button beside the title opens; or nothing
    };
    // Set these before the first Show. They are called whenever a card or the lead comes into sight.
    std::function<void(engine::Object& card, int group, int index)> fill;
    std::function<void(engine::Object& lead)> fillLead; // only needed with a `lead`

    void Show(std::vector<Group> newGroups); // fills all anew, and stays scrolled as it was
    // Scrolls to a card and returns it; null when there is none.
    engine::RectTransform* JumpTo(int group, int index);
    ListView& List() const { return Owner().Need<ListView>(); }

    COMPONENT_FIELDS()
    void OnAwake() override;

private:
    enum Kind { Title, Cards, Lead };
    struct Row { // of the list
        Kind kind;
        int group = 0;
        int first = 0; // of the cards in their group
    };
    void FillCards(engine::Object& cards, const Row& shown);

    // ---- set by layouts
    std::string row = "Cell/EquipRow";   // the layout of a row, whose children are the cards
    std::string lead;                    // the layout of the lead, if there is one
    engine::Handle<engine::Object> back; // lies behind the cards and moves with them

    std::vector<Group> groups;
    std::vector<Row> rows;
};

}
