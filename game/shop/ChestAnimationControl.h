// The chest that a player opens in OpenBoxWindow: it drops in, bursts open, and gives out one reward after
// the other. The layout Prefab/Chest has its movements.
#pragma once
#include "engine/animation/Animator.h"
#include "engine/canvas/Image.h"
#include "game/ui/framework/View.h"

namespace game {

struct BoxData;

class ChestAnimationControl final : public View {
public:
    // Replaces the chest that is in `place`. Null, and logged, when this kind of chest has no layout.
    static ChestAnimationControl* Make(const BoxData& box, engine::Object& place);

    void ShowChest();    // it drops in, closed
    void OpenChest();    // begins to open it
    void ContinueOpen(); // gives out one more reward
    // `action` is called once, when the chest is open. An empty one takes back the former.
    void WaitOpen(std::function<void()> action) { onOpen = std::move(action); }

    bool needWaitOpenEvent = false; // whether the first reward has to wait until the chest is open
    COMPONENT_FIELDS()
    void OnCreate() override;

private:
    void OnEvent(const std::string& name);
    void OnLanded();
    void OnOpened();

    Part<engine::Animator> animator{this, "."};
    Part<engine::Image> closed{this, "closed"}, opened{this, "opened"};
    Part<> dust{this, "dust"}, spitEffect{this, "spitEffect"};
    std::function<void()> onOpen;
};

}
