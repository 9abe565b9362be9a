// A treasure that is a board of chests. The player opens one after another for cash, and each holds a
// prize. Above them stands the best one: LuckyOldView, LuckyNewView or LuckyFragmentView. Part of
// ActivityWnd, which sends the requests.
#pragma once
#include "game/events/TreasureCells.h"
#include "game/ui/cells/AttributeBars.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/showcase/ShowcaseView.h"

namespace game {

// The best prize is one of four balls. The player may choose others (LuckTreasureChangeWnd).
class LuckyOldView final : public View {
public:
    void RefreshView(const std::vector<int>& balls);

private:
    void OnChange();

    Part<> items{this, "items"};
    Part<engine::Button> change{this, "change", &LuckyOldView::OnChange};
};

// The best prize is this ball.
class LuckyNewView final : public View {
public:
    void RefreshView(const RewardItem& award);

private:
    Part<ShowcaseView> ball{this, "ball"};
    Part<engine::Text> txtLevel{this, "txtLevel"};
    Part<AttributeBars> attributes{this, "attributes"};
};

// The best prize is shards.
class LuckyFragmentView final : public View {
public:
    void RefreshView(const RewardItem& award);

private:
    Part<engine::Image> imgIcon{this, "imgIcon"};
    Part<engine::Text> txtNum{this, "txtNum"};
};

class LuckyTreasureView final : public View {
public:
    std::function<void(int place)> itemCall;   // the player pays for the chest at this place
    std::function<void(int cost)> refreshCall; // the player pays for a new board

    void RefreshView();           // shows the board that ActivityManager has
    engine::Task Open(int place); // shows how that chest opens

    void OnCreate() override;

private:
    void SetUpRefresh(const LuckyTreasureRefreshData& data);
    void ShowBestPrize(const LuckyTreasureRefreshData& data);
    static std::string Describe(const LuckyTreasureRefreshData& data);
    void ShowChests(const LuckyTreasureRefreshData& data);
    void OnItemClick(int place);

    std::vector<TreasureCell*> cells; // by place; child objects, which stay
    Part<> items{this, "cells"};
    Part<ShowcaseView> featured{this, "featured"}; // the treasure's own ball, where no other is shown
    Part<engine::Text> txtOpenPrice{this, "txtOpenPrice"}, txtDesc{this, "txtDesc"};
    Part<UICostButton> refresh{this, "refresh"};
    Part<LuckyOldView> viewOld{this, "viewOld"};
    Part<LuckyNewView> viewNew{this, "viewNew"};
    Part<LuckyFragmentView> viewFragment{this, "viewFragment"};
};

}
