#include "engine/render/Library.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Object.h"

namespace game {

// Paints a hall: what is made of "wall" gets the material "wall_pier".
class HallLook : public engine::Component {
public:
    void OnAwake() override {
        const engine::ReadAhead inBackground; // whoever shows the hall waits for it
        for (auto* part : Owner().AllInChildren<engine::Renderer>())
            part->SetMaterial(engine::SharedMaterial(part->MaterialName() + "_" + look));
    }
    COMPONENT_FIELDS()

private:
    std::string look = "dusk";
};
REGISTER_COMPONENT(HallLook)
DEFINE_FIELDS(HallLook, look)

}
