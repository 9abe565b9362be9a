// The balls that can be fused into another, and which of them the player has ticked.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/base/Event.h"
#include "engine/canvas/Toggle.h"
#include "game/equipment/CardGroups.h"
#include "game/ui/cells/EquipItemView.h"

namespace game {

class FodderView final : public View {
public:
    engine::Event<> changed; // the choice

    void OnCreate() override;
    void Begin() { chosen.clear(); }
    void Show(const EquipItem& into); // what is ticked and still there stays so
    int Experience() const;           // that the ticked ones give
    const std::vector<std::string>& Chosen() const { return chosen; }
    engine::RectTransform* First(); // of the cards, if it can be ticked
    bool HasValuable() const;       // one has levels, or is of a higher class than the ball that it goes into

private:
    void Fill(EquipItemView& card, const EquipItem& ball);
    void OnClickItemView(EquipItemBase& card);
    void OnSelectAll(bool on) { Select(on, *suggested, false); }
    void OnSelectRecommand(bool on) { Select(on, *all, true); }
    void Select(bool on, engine::Toggle& other, bool onlyWorse); // as many as the next level takes
    void PutDuplicateFirst();
    void Refresh();
    bool IsChosen(const EquipItem& each) const;

    Part<CardGroups> cards{this, "cards"};
    Part<engine::Toggle> all{this, "all", &FodderView::OnSelectAll},
        suggested{this, "suggested", &FodderView::OnSelectRecommand};
    Part<> none{this, "none"};

    EquipItem ball; // that they go into
    std::vector<EquipItem> balls;
    std::vector<std::string> chosen; // their uuids, in the order of choosing
};

}
