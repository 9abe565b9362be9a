// A board of chests: what can be won, and what has been.
#pragma once
#include "game/events/TreasureCells.h"
#include "game/ui/cells/AttributeBars.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/showcase/ShowcaseView.h"

namespace game {

// Four balls, of which one is in a chest. The player may choose others.
class LuckyOldView final : public View {
public:
    void RefreshView(const std::vector<int>& balls);

private:
    void OnChange();

    Part<> items{this, "items"};
    Part<engine::Button> change{this, "change", &LuckyOldView::OnChange};
};

// One ball, and how good it is.
class LuckyNewView final : public View {
public:
    void RefreshView(const RewardItem& award);

private:
    Part<ShowcaseView> ball{this, "ball"};
    Part<engine::Text> txtLevel{this, "txtLevel"};
    Part<AttributeBars> attributes{this, "attributes"};
};

class LuckyFragmentView final : public View {
public:
    void RefreshView(const RewardItem& award);

private:
    Part<engine::Image> imgIcon{this, "imgIcon"};
    Part<engine::Text> txtNum{this, "txtNum"};
};

class LuckyTreasureView final : public View {
public:
    std::function<void(int place)> itemCall;
    std::function<void(int cost)> refreshCall;

    void RefreshView(); // for what ActivityManager has
    engine::Task Open(int place);

    void OnCreate() override;

private:
    void OnItemClick(int place);

    std::vector<TreasureCell*> cells;
    Part<> items{this, "cells"};
    Part<ShowcaseView> featured{this, "featured"}; // the treasure's own ball, where no other is shown
    Part<engine::Text> txtOpenPrice{this, "txtOpenPrice"}, txtDesc{this, "txtDesc"};
    Part<UICostButton> refresh{this, "refresh"};
    Part<LuckyOldView> viewOld{this, "viewOld"};
    Part<LuckyNewView> viewNew{this, "viewNew"};
    Part<LuckyFragmentView> viewFragment{this, "viewFragment"};
};

}
