// On a root object of the scene "EquipDisplayScene", where balls and pins are shown off in 3D. Windows look
// into it with a ShowcaseView.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"
#include "engine/scene/Object.h"
#include "game/ui/showcase/IronBall.h"

namespace engine {
class Camera;
class Texture;
}

namespace game {

enum class ShowPlace { Ball, Compare, GiftBag, Pins }; // each has its own camera
std::span<const char* const> NamesOf(ShowPlace);

class EquipDisplaySceneControl final : public engine::Component {
public:
    static EquipDisplaySceneControl* Find(); // null while it isn't loaded

    // `maxPreview` shows the ball at its highest level. A ball that is there already stays, and grows.
    void SetupBowlingBall(const EquipItem& ball, bool maxPreview, bool isCompare = false);
    void SetupBowlingBall(const EquipmentData& config, bool maxPreview);
    // Beside the first one.
    void SetupCompareBowlingBall(const EquipItem& ball);
    void SetupCompareBowlingBall(const EquipmentData& config);
    void SetupCompareBowlingBall(int id, bool isUniformSize, float scaleValue);
    // In place of the first one. Null for an unknown ball.
    engine::Object* SetupGiftBagBowlingBall(int id, bool isUniformSize, float scaleValue);
    void SetupBowlingPin(int pinId); // ten of them
    void Burst();                    // of light behind the first ball, which swells

    engine::Camera& CameraOf(ShowPlace place) const;
    void Turn(ShowPlace place, engine::Vec2 degrees); // by a finger, to the right and up

    COMPONENT_FIELDS()
    void OnUpdate() override;

private:
    struct Slot {
        engine::Handle<engine::Object> things, former; // which stay until the new ones have their texture
        std::string resource;
        std::shared_ptr<engine::Texture> texture;
        IronBall::EAct act{};  // of a ball with a show of its own
        double restsUntil = 0; // when it turns by itself again
    };
    struct Look {
        float scale;
        bool effect;
        IronBall::EAct act = IronBall::EAct::Glow;
    };

    engine::Object& SetupOf(ShowPlace place) const;
    Slot& SlotOf(ShowPlace place);
    void SwitchBallObj(bool isSwitch); // balls or pins
    engine::Object* ShowBall(ShowPlace place, const EquipmentData& config, const Look& look);
    engine::Object* Show(ShowPlace place, const EquipmentData& config);
    static void BringIn(Slot& slot);
    static void LetAct(Slot& slot);
    void TurnByItself(Slot& slot) const;

    engine::Handle<engine::Object> ballSetup, ballCompareSetup, giftBagBallSetup, pinSetup;
    float rotateSpeed = 60; // degrees a second
    Slot ball, compared, pins;
    double burstEnds = 0; // it would begin again with each window
};

}
