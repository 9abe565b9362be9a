// A batch of rewards, which appear one after another. At a tap they go; if they have a target, they gather
// first, and one flies there.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/tween/Tween.h"
#include "game/ui/framework/View.h"

namespace game {

class CompoundView final : public View {
public:
    void ShowRewards(const std::vector<RewardItem>& rewards, engine::RectTransform* target = nullptr);
    // The player's tap. `flies` is called when a flight begins, `callBack` once the view has gone. Another
    // tap ends the flight.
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
