/*
 * Shows groups of cards as one flat list of rows: a lead if there is one, then for each group its
 * title and its cards, four to a row. Show builds `rows`, and the list's callbacks use a row's
 * number to find there which group and which cards to fill in. JumpTo goes the other way, from a
 * card to its row.
 */
#include "game/equipment/CardGroups.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(CardGroups)
DEFINE_FIELDS(CardGroups, row, lead, back)

namespace {

constexpr int kInRow = 4; // the cards of the layout `row`

class GroupTitle final : public View {
public:
    void Show(const CardGroups::Group& group) {
        title->SetText(group.title);
        // Without a note there is nothing to explain, so the button that opens the bubble is
        // hidden.
        help->Owner().SetActive(!group.note.empty());
        note->SetKey(group.note);
    }

private:
    void OnHelp() { UIManager::Instance().ShowBubblePopupWindow(*bubble); }

    Part<Text> title{this, "title"}, note{this, "bubble"};
    Part<Button> help{this, "help", &GroupTitle::OnHelp};
    Part<BubblePopupWindow> bubble{this, "bubble"};
};
REGISTER_COMPONENT(GroupTitle)

}

void CardGroups::OnAwake() {
    ListView& list = List();
    // As a child of the scrolled content, it moves along with the rows.
    if (back) back->SetParent(&Owner().Need<ScrollView>().Content()->Owner(), false);
    // The list numbers its kinds as they are added: in the order of Kind.
    list.kindOf = [this](int index) { return int(rows[std::size_t(index)].kind); };
    list.AddKind<GroupTitle>("Cell/GroupTitle", [this](GroupTitle& title, int index) {
        title.Show(groups[std::size_t(rows[std::size_t(index)].group)]);
    });
    list.AddKind<Object>(row,
                         [this](Object& cards, int index) { FillCards(cards, rows[std::size_t(index)]); });
    if (!lead.empty()) list.AddKind<Object>(lead, [this](Object& object, int) { fillLead(object); });
}

// A group of 10 cards gets a title and three rows, which start at cards 0, 4 and 8. An empty group
// gets only its title.
void CardGroups::Show(std::vector<Group> newGroups) {
    groups = std::move(newGroups);
    rows.clear();
    if (!lead.empty()) rows.push_back({Lead});
    for (int group = 0; group < int(groups.size()); group++) {
        rows.push_back({Title, group});
        for (int first = 0; first < groups[std::size_t(group)].count; first += kInRow)
            rows.push_back({Cards, group, first});
    }
    List().Show(int(rows.size()), ListView::Place::Kept);
}

// In the last of those three rows, cards 8 and 9 are filled and the other two hidden.
void CardGroups::FillCards(Object& cards, const Row& shown) {
    const int count = groups[std::size_t(shown.group)].count;
    int index = shown.first;
    for (auto& card : cards.Children()) {
        card->SetActive(index < count); // the last row of a group may not be full
        if (index < count) fill(*card, shown.group, index);
        index++;
    }
}

// Card 6 is in column 2 of the row that starts at 4. Gives null if no such row exists or the list
// has no cell for it.
RectTransform* CardGroups::JumpTo(int group, int index) {
    const int column = index % kInRow;
    const auto found = std::ranges::find_if(rows, [&](const Row& each) {
        return each.kind == Cards && each.group == group && each.first == index - column;
    });
    if (found == rows.end()) return nullptr;
    const int number = int(found - rows.begin());
    List().Reveal(number);
    Object* cards = List().Cell(number);
    return cards ? cards->Children().at(std::size_t(column))->rect : nullptr;
}

}
