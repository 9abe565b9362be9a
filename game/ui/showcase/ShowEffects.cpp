// Small parts that models and scenes of the showcase place.
#include "engine/animation/Animator.h"
#include "engine/scene/Layout.h"

using namespace engine;

namespace game {

namespace {

// Switches two effects of a model when its animation says so.
class PumpkinEffect final : public Component {
public:
    COMPONENT_FIELDS()
    void OnAwake() override {
        Owner().Need<Animator>().happened.Connect(this, [this](const std::string& event) {
            const bool areShown = event == "ShowAllEffect";
            if (effectGun && (areShown || event == "HideEffectGun")) effectGun->SetActive(areShown);
            if (effectKai && (areShown || event == "HideEffectKai")) effectKai->SetActive(areShown);
        });
    }

private:
    Handle<Object> effectGun, effectKai;
};
REGISTER_COMPONENT(PumpkinEffect)
DEFINE_FIELDS(PumpkinEffect, effectGun, effectKai)

// Lights that several objects share, such as two balls that are compared: on while any of these is seen.
// Each `Kind` that derives from it has its own.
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
    static inline Handle<Object> shared; // made anew when its scene has gone
};

class LightControllerWhenCompare final : public SharedLights<LightControllerWhenCompare> {};
REGISTER_COMPONENT(LightControllerWhenCompare)

class LightControllerWhenCompareHalloween final : public SharedLights<LightControllerWhenCompareHalloween> {};
REGISTER_COMPONENT(LightControllerWhenCompareHalloween)

}

}
