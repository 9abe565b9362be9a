// Small parts that models and scenes of the showcase place.
#include "engine/animation/Animator.h"
#include "engine/scene/Layout.h"

using namespace engine;

namespace game {

namespace {

// Two effects of a model, which its animation switches: the names of the events are those of what they do.
class PumpkinEffect final : public Component {
public:
    COMPONENT_FIELDS()
    void OnAwake() override {
        Owner().Need<Animator>().happened.Connect(this, [this](const std::string& event) {
            if (event == "ShowAllEffect") Switch(true, true);
            if (event == "HideEffectGun") Switch(false, {});
            if (event == "HideEffectKai") Switch({}, false);
        });
    }

private:
    void Switch(std::optional<bool> gun, std::optional<bool> kai) const {
        if (effectGun && gun) effectGun->SetActive(*gun);
        if (effectKai && kai) effectKai->SetActive(*kai);
    }
    Handle<Object> effectGun, effectKai;
};
REGISTER_COMPONENT(PumpkinEffect)
DEFINE_FIELDS(PumpkinEffect, effectGun, effectKai)

// Lights that all who compare balls share: one set of them, on while anybody is there.
template <class Kind> class SharedLights : public Component {
public:
    void VisitFields(FieldVisitor& visitor) override { visitor("lights", lights); }
    void OnEnable() override {
        refCount++;
        CheckLight();
    }
    void OnDisable() override {
        refCount--;
        CheckLight();
    }

private:
    void CheckLight() {
        if (!shared && refCount > 0) shared = Instantiate(lights);
        if (shared) shared->SetActive(refCount > 0);
    }
    std::string lights; // a layout
    static inline int refCount = 0;
    static inline Handle<Object> shared; // until its scene goes
};

class LightControllerWhenCompare final : public SharedLights<LightControllerWhenCompare> {};
REGISTER_COMPONENT(LightControllerWhenCompare)

class LightControllerWhenCompareHalloween final : public SharedLights<LightControllerWhenCompareHalloween> {};
REGISTER_COMPONENT(LightControllerWhenCompareHalloween)

}

}
