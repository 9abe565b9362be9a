// Rewards that appear one after another. At a tap they go, or gather into one that flies to a target.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/tween/Tween.h"
#include "game/ui/framework/View.h"

namespace game {

class CompoundView final : public View {
public:
    void ShowRewards(const std::vector<RewardItem>& rewards, engine::RectTransform* target = nullptr);
    // The player's tap; another one ends the flight. Both functions are needed: `flies` as that begins,
    // `callBack` at the end. It shows no others here, or the same tap would send them off.
    void OnPanelClick(std::function<void()> callBack, std::function<void(float seconds)> flies);
    void OnDisable() override { sequence.Kill(); }

private:
    void Arrange(int count);
    void HideAllButLast();
    void Leave(const std::function<void()>& callBack);

    std::vector<engine::Handle<engine::Object>> items; // the cells
    engine::Handle<engine::RectTransform> target;
    engine::Sequence sequence;
};

}
