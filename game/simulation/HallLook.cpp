#include "engine/render/Library.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Object.h"

namespace game {

// Paints a hall in its colours. The field `look` names them: in a hall that looks like "pier", whatever is
// made of the material "wall" gets "wall_pier". Layouts put this on the hall's object.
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
