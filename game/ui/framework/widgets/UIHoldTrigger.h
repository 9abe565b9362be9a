// The developers' button for the log: it has to be held, and flashes while the log has an unread error.
#pragma once
#include "engine/canvas/TouchTarget.h"

namespace engine {
class Image;
}

namespace game {

class UIHoldTrigger final : public engine::TouchTarget {
public:
    engine::Event<> onHold; // after two seconds, once for each press

    COMPONENT_FIELDS()
    void OnPress(const engine::CanvasTouch&) override;
    void OnRelease(const engine::CanvasTouch&) override { holdDown = false; }
    void OnUpdate() override;
    void OnDisable() override { holdDown = false; }

private:
    void ShowAlert();
    void HideAlert();

    engine::Handle<engine::Image> buttonImage;
    bool holdDown = false;  // and onHold hasn't been raised yet
    double holdTime = 0;    // when it was pressed
    bool showAlert = false; // it flashes
};

}
