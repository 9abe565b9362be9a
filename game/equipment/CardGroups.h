// Beside a ListView: cards in groups, each below its title, four to a row. Something else may lead the list.
#pragma once
#include "game/ui/framework/widgets/ListView.h"

namespace game {

class CardGroups final : public engine::Component {
public:
    struct Group {
        std::string title;     // as it is shown
        int count = 0;         // of cards
        std::string note = {}; // a term that a button beside the title explains; or nothing
    };
    // Before the first Show. A row's layout has its cards for children.
    std::function<void(engine::Object& card, int group, int index)> fill;
    std::function<void(engine::Object& lead)> fillLead;

    void Show(std::vector<Group> newGroups);      // keeps the place
    engine::Object* JumpTo(int group, int index); // its card; null when there is none
    ListView& List() const { return Owner().Need<ListView>(); }

    COMPONENT_FIELDS()
    void OnAwake() override;

private:
    enum Kind { Title, Cards, Lead };
    struct Row {
        Kind kind;
        int group = 0, first = 0;
    };
    void FillCards(engine::Object& cards, const Row& shown);

    std::string row = "Cell/EquipRow", lead; // layouts
    engine::Handle<engine::Object> back;     // lies behind the cards and moves with them
    std::vector<Group> groups;
    std::vector<Row> rows;
};

}
