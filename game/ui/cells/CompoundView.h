// A batch of rewards: they appear one after another; or they gather into one, which flies to a target.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/tween/Tween.h"
#include "game/ui/framework/View.h"

namespace game {

class CompoundView final : public View {
public:
    void ShowRewards(const std::vector<RewardItem>& rewards, engine::RectTransform* target = nullptr);
    // The player's tap: `flies` is called when the flight begins, `callBack` once the view has gone. Another
    // tap ends the flight.
    void OnPanelClick(std::function<void()> callBack, std::function<void(float seconds)> flies);
    void OnDisable() override { sequence.Kill(); }

private:
    void Arrange(int count);
    void Leave(const std::function<void()>& callBack);

    std::vector<engine::Handle<engine::Object>> items;
    engine::Handle<engine::RectTransform> target;
    engine::Sequence sequence;
};

}
