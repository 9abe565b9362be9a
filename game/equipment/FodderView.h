// A list in EquipLevelupWindow: the balls that can be fused into another, which uses them up. The player
// ticks those that are to go.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/base/Event.h"
#include "engine/canvas/Toggle.h"
#include "game/equipment/CardGroups.h"
#include "game/ui/cells/EquipItemView.h"

namespace game {

class FodderView final : public View {
public:
    engine::Event<> changed; // the player has ticked others

    void OnCreate() override;
    void Begin() { chosen.clear(); }  // nothing is ticked; Show follows
    void Show(const EquipItem& into); // the ball that gets better; what is ticked and still there stays so
    int Experience() const;           // that the ticked balls give
    const std::vector<std::string>& Chosen() const { return chosen; }
    engine::RectTransform* First(); // scrolls to the first card and returns it; null if it can't be ticked
    // Whether a ticked ball has levels, or is of a higher class than the ball that gets better.
    bool HasValuable() const;

private:
    void Fill(EquipItemView& card, const EquipItem& ball);
    void OnClickItemView(EquipItemBase& card);
    // Both toggles tick as many balls as the next level takes: any, or only those of a lower class than
    // `ball`.
    enum class Use { All, OnlyWorse };
    void OnSelectAll(bool on) { Select(on, *suggested, Use::All); }
    void OnSelectRecommand(bool on) { Select(on, *all, Use::OnlyWorse); }
    void Select(bool on, engine::Toggle& other, Use use);
    void ChooseForNextLevel(Use use);
    void PutDuplicateFirst();
    void Refresh();
    bool IsChosen(const EquipItem& each) const;

    Part<CardGroups> cards{this, "cards"};
    Part<engine::Toggle> all{this, "all", &FodderView::OnSelectAll},
        suggested{this, "suggested", &FodderView::OnSelectRecommand};
    Part<> none{this, "none"};

    EquipItem ball;                  // that gets better
    std::vector<EquipItem> balls;    // that can be fused into it, as they are shown
    std::vector<std::string> chosen; // the uuids of those that are ticked, in the order of ticking
};

}
