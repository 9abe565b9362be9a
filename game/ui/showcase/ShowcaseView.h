// A window into the showcase: a ball or pins in 3D, which a finger turns.
//
//     <showcase name="stage" of="ball"/>         Part<ShowcaseView> stage{this, "stage"};
//
//     stage->Show([=](EquipDisplaySceneControl& scene) { scene.SetupBowlingBall(ball, false); });
#pragma once
#include "engine/base/Event.h"
#include "engine/canvas/Graphic.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/render/RenderTarget.h"
#include "game/ui/showcase/EquipDisplaySceneControl.h"

namespace game {

class ShowcaseView final : public engine::Graphic {
public:
    using Setup = std::function<void(EquipDisplaySceneControl&)>;
    void Show(Setup newSetup); // now or as soon as the scene is there, and again when the view reappears

    COMPONENT_FIELDS()
    void OnAwake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnLateUpdate() override;
    void Draw(engine::Painter& painter) override;

private:
    static void SwitchScene(); // on while anybody looks at it
    bool IsInFront() const;
    void SetUpScene();
    void OnDragged(const engine::CanvasTouch& touch);

    ShowPlace of = ShowPlace::Ball;
    float lens = 17; // vertical angle in degrees
    Setup setup;
    engine::Connection sceneLoaded;

    // Of several views of a place, the last to come has the camera. Others keep its last picture of them.
    static inline std::vector<ShowcaseView*> viewers; // of all places, in the order in which they came
    enum class State { Behind, New, HasCamera };      // New: in front, but the camera hasn't drawn for it yet
    State state{};
    std::unique_ptr<engine::RenderTarget> lastPicture; // while it is behind
};

}
