// Ten prizes in a ring, around which a light runs. After a draw it comes to rest on what was won.
#pragma once
#include "engine/canvas/Slider.h"
#include "game/events/TreasureCells.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/showcase/ShowcaseView.h"

namespace game {

class FindTreasureView final : public View {
public:
    std::function<void(int count)> draw;

    void RefreshView();                                   // for what ActivityManager has
    void PlayAwardStart(std::vector<RewardItem> rewards); // of the draw that it knows of
    void PlayAwardEnd();                                  // at once, if a draw is being shown

    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override { PlayAwardEnd(); }

private:
    void Draw(int count, int cost);
    engine::Task OnFindAnim();
    engine::Task ShowTen();
    double StepTime(const TreasureNode& node, int place) const;

    std::vector<TreasureNode*> nodes; // in the ring's order
    std::vector<RewardItem> awards;
    bool isTen = false;
    int current = 0;
    engine::TaskHandle stepping;

    Part<> ring{this, "nodes"}, full{this, "full"};
    Part<engine::Text> progress{this, "txtProgress"};
    Part<CountdownLabel> luckEnds{this, "luckEnds"};
    Part<ShowcaseView> ball{this, "ball"};
    Part<engine::Slider> luck{this, "sliderLucky"};
    Part<UICostButton> one{this, "btnOne"}, ten{this, "btnTen"};
};

}
