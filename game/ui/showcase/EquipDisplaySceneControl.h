// The showcase of balls and pins in 3D, on a root object of "EquipDisplayScene". ShowcaseViews look into it.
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

// Each has its own camera and light. Ball and GiftBag share what they show.
enum class ShowPlace { Ball, Compare, GiftBag, Pins };
std::span<const char* const> NamesOf(ShowPlace);

class EquipDisplaySceneControl final : public engine::Component {
public:
    static EquipDisplaySceneControl* Find(); // null while it isn't loaded

    // `maxPreview` shows the ball at its highest level. A ball that is there already stays, and grows.
    // `isCompare`: another one comes beside it, so that it lies on no lane.
    void SetupBowlingBall(const EquipItem& ball, bool maxPreview, bool isCompare = false);
    void SetupBowlingBall(const EquipmentData& config, bool maxPreview);
    // The one beside the first. `isUniformSize`: `scaleValue` is its size, whatever its attributes say.
    void SetupCompareBowlingBall(const EquipItem& ball);
    void SetupCompareBowlingBall(const EquipmentData& config);
    void SetupCompareBowlingBall(int id, bool isUniformSize, float scaleValue);
    // In place of the first one. Null for an unknown ball.
    engine::Object* SetupGiftBagBowlingBall(int id, bool isUniformSize, float scaleValue);
    void SetupBowlingPin(int pinId); // ten of them, in place of all balls
    void Burst();                    // light bursts behind the first ball, which swells

    engine::Camera& CameraOf(ShowPlace place) const;
    void Turn(ShowPlace place, engine::Vec2 degrees); // by a finger, to the right and up

    COMPONENT_FIELDS()
    void OnUpdate() override;

private:
    // What is shown: a ball, or pins, on a stand. New ones wait on another until their texture is there.
    struct Slot {
        engine::Handle<engine::Object> stand;     // the latest
        engine::Handle<engine::Object> former;    // is seen until then
        std::string resource;                     // of the balls or pins on the stand
        std::shared_ptr<engine::Texture> texture; // theirs
        IronBall::EAct act{};                     // what a ball does that has a show of its own
        double restsUntil = 0;                    // when it turns by itself again
    };
    struct Look {
        float scale;
        bool hasEffect;
        IronBall::EAct act = IronBall::EAct::Glow;
    };

    engine::Object& SetupOf(ShowPlace place) const; // its camera, light and floor
    Slot& SlotOf(ShowPlace place);
    void SwitchBallObj(bool isSwitch); // true: balls are seen; false: pins
    engine::Object* ShowBall(ShowPlace place, const EquipmentData& config, const Look& look);
    engine::Object& Show(ShowPlace place, const EquipmentData& config); // the stand
    static void AddModels(const EquipmentData& config, engine::Object& stand, const Slot& slot);
    static void BringIn(Slot& slot);
    static void LetAct(const Slot& slot);
    void TurnByItself(const Slot& slot) const;

    engine::Handle<engine::Object> ballSetup, ballCompareSetup, giftBagBallSetup, pinSetup;
    float rotateSpeed = 60; // degrees a second
    Slot ball, compared, pins;
    double burstEnds = 0; // in game time: then it is switched off, or it would begin again with each window
};

}
