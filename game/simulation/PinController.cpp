#include "game/simulation/PinController.h"

#include "common/lane/PinSpots.h"
#include "common/lane/ThrowChance.h"
#include "engine/base/Log.h"
#include "engine/render/MeshView.h"
#include "engine/tween/Tween.h"
#include "game/core/log/GameLog.h"
#include "game/core/util/Need.h"
#include "game/data/GameDataHub.h"
#include "game/simulation/Models.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

using engine::Object;
using engine::Tween;
using engine::Vec3;

namespace {

constexpr float kLightestPin = 0.1f;

const EquipmentData& PinConfig(int id) {
    const EquipmentData* config = FindRow<EquipmentData>(id);
    if (!config) throw engine::Fault(engine::Concat("There are no pins ", id));
    return *config;
}

// The pin itself stays, since plays have handles to it. False if the other model is missing.
bool TakeMeshOf(const EquipmentData& config, BowlingPin& pin) {
    Object* other = MakeTextured(config, nullptr);
    if (!other) return false;
    Destroy(NeedInside<engine::MeshView>(pin.Owner(), true).Owner());
    NeedInside<engine::MeshView>(*other, true).Owner().SetParent(&pin.Owner(), false);
    Destroy(*other);
    pin.Owner().SetRotation(pin.pinInitRotation());
    return true;
}

}

void PinController::InitPins(int id) {
    pinParent = Object::Create("PinParent");
    pinId = id;
    PinGap = PinGapOf(scene.Setup().pinGap, BowlingPlayConfig());
}

engine::Task PinController::CreateOrModifyPinsAsync(int count) {
    constexpr int kPinsPerFrame = 10;
    while (int(pins.size()) < count) {
        const int index = int(pins.size());
        Object* object = MakeTextured(PinConfig(pinId), &*pinParent);
        if (!object) throw engine::Fault("The lane has no pins");
        object->name = engine::Concat("Pin_", index);
        auto& pin = object->Need<BowlingPin>();
        pin.pinIndex = index;
        pin.SetMass(kLightestPin);
        pins.push_back(pin);
        GameLog::Log("Scene", index, pins.size());
        if (index % kPinsPerFrame == 0) co_await engine::NextFrame();
    }
    for (; int(pins.size()) > count; pins.pop_back()) Destroy(pins.back()->Owner());
    ShareMaterial();
}

void PinController::ShareMaterial() {
    std::shared_ptr<engine::Material> look;
    for (auto& pin : pins) {
        auto& mesh = NeedInside<engine::MeshView>(pin->Owner(), true);
        if (!look) look = mesh.SharedMaterial();
        mesh.SetMaterial(look);
    }
}

void PinController::SetBouciness() {
    if (const auto& bounce = scene.Setup().pinBounce)
        for (auto& pin : pins) pin->SetBounciness(*bounce);
}

void PinController::ApplyPinParam(const EquipItem& item) {
    const LaneSetup& lane = scene.Setup();
    const float own = lane.pinWeight + float(PinConfig(item.id).weightShow) * 0.1f;
    const float mass = lane.pinMass.value_or(std::max(kLightestPin, own));
    GameLog::LogFormat("Set pin mass {0}", mass);
    for (auto& pin : pins) {
        pin->SetMass(mass);
        pin->SetCenterOfMass(BowlingPlayConfig().centerOfMass);
    }
}

void PinController::ReplaceBowlingPin(int id) {
    if (id == pinId) return;
    const EquipmentData& config = PinConfig(id);
    const bool isOtherModel = config.pinModel != PinConfig(pinId).pinModel;
    pinId = id;
    for (auto& pin : pins) {
        if (isOtherModel && !TakeMeshOf(config, *pin)) return; // the match goes on with the former pins
        ApplyTexture(pin->Owner(), config);
    }
    ShareMaterial();
}

std::optional<Vec3> PinController::SpotOf(int index) const {
    if (scene.parsePinPos) return scene.parsePinPos(index);
    return GameUtil::GetPinPosition(scene.Geometry().endPoint, scene.Axes(), index, PinGap);
}

bool PinController::Place(BowlingPin& pin) {
    const std::optional<Vec3> spot = SpotOf(pin.pinIndex);
    if (spot) pin.ResetPosition(*spot + PinSetting(chance, pin.pinIndex));
    return spot.has_value();
}

// Fallen pins go into the floor, since it would be seen if they vanished between those that stand. Their
// bodies leave the lane at once.
void PinController::Sink(BowlingPin& pin) {
    constexpr float kSeconds = 0.25f, kThickness = 0.13f;
    Object& object = pin.Owner();
    const LaneGeometry& lane = scene.Geometry();
    const float depth = std::max({lane.Height(pin.Base()), lane.Height(pin.Top()), 0.f}) + kThickness;
    pin.Body().SetActive(false);
    Tween::Move(object, object.Position() - Vec3::Up() * depth, kSeconds)
        .SetEase(engine::Ease::InQuad)
        .OnComplete([&object] { object.SetActive(false); });
}

void PinController::ResetPins(const PinList& pinList) {
    for (auto& pin : pins) {
        const bool stands = std::find(pinList.begin(), pinList.end(), pin) != pinList.end();
        pin->isTouched = false;
        if (stands) {
            Tween::KillAll(pin->Owner(), true); // one that still sinks is off now: its body wakes with it
            pin->Owner().SetActive(Place(*pin));
        } else if (pin->IsOnLane()) {
            Sink(*pin);
        }
    }
}

void PinController::SetNotCollidable() {
    SetPinKinematic(true);
    for (auto& pin : pins) pin->SetTrigger(true);
}

void PinController::SetPinKinematic(bool kinematic) {
    for (auto& pin : pins) pin->MarkKinematic(kinematic);
}

void PinController::UpdateReflectPin() {
    using engine::Reflection;
    for (auto& pin : pins)
        if (auto* mesh = pin->Owner().GetInChildren<engine::MeshView>())
            mesh->reflection = scene.CanShowReflect(*pin) ? Reflection::Shown : Reflection::Hidden;
}

}
