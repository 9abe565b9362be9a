// Draws a ribbon behind a moving object. It starts anew whenever the object is switched on.
#pragma once
#include "engine/render/Renderer.h"
#include "engine/render/Ribbon.h"

namespace engine {

class Trail : public Renderer {
public:
    static constexpr int kUpdateOrder = 30; // after whatever moves the object
    RibbonLook look;                        // from the object to the trail's end
    float seconds = 0.5f;                   // for how long it stays
    float step = 0.05f;                     // metres between its points

    void OnEnable() override;
    void OnLateUpdate() override;
    void Show(const Viewpoint& from, std::vector<MeshItem>& meshes, Batch& quads) override;
    COMPONENT_FIELDS()

private:
    struct Point {
        Vec3 place;
        double time; // when the object was there
    };
    std::vector<Point> points; // the newest last
    std::vector<Vec3> drawn;   // kept so that drawing allocates nothing
};

}
