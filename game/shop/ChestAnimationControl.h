// The chest that is opened: it drops in, bursts open, and gives out one thing after the other.
#pragma once
#include "engine/animation/Animator.h"
#include "engine/canvas/Image.h"
#include "game/ui/framework/View.h"

namespace game {

struct BoxData;

class ChestAnimationControl final : public View {
public:
    // In the place of another one; null, and logged, when the chest has no pictures.
    static ChestAnimationControl* Make(const BoxData& box, engine::Object& place);

    void ShowChest();
    void OpenChest();
    void ContinueOpen();
    void WaitOpen(std::function<void()> action) { onOpen = std::move(action); } // called once it is open

    bool needWaitOpenEvent = false; // what comes first waits for it
    COMPONENT_FIELDS()
    void OnCreate() override;

private:
    void OnEvent(const std::string& name);

    Part<engine::Animator> animator{this, "."};
    Part<engine::Image> closed{this, "closed"}, opened{this, "opened"};
    Part<> dust{this, "dust"}, spitEffect{this, "spitEffect"};
    std::function<void()> onOpen;
};

}
