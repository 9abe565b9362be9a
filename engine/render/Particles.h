// Small pictures that fly off an object. They start anew whenever it is switched on.
#pragma once
#include "engine/render/Renderer.h"

namespace engine {

class Particles : public Renderer {
public:
    static constexpr int kUpdateOrder = 30;

    int burst = 0;        // at the start
    float rate = 10;      // a second
    float duration = 1;   // of the start and the rate
    bool loops = true;    // and again
    bool follows = false; // the object, also after the start; always so on a canvas
    Vec2 life{0.5f, 1};   // this and the next two: least and most
    Vec2 speed{0.5f, 1};
    Vec2 size{0.02f, 0.04f};
    float endSize = 0; // times the first
    float spread = 30; // degrees around the object's upward direction; 180 is everywhere
    float radius = 0;  // of the sphere where they start
    float gravity = 0; // downwards; negative lets them rise
    float stretch = 0; // the length of one, in seconds of its flight
    Color startColor, endColor{1, 1, 1, 0};

    // Draws them in another space than the world, as a canvas does. `right` and `up` are one unit of size.
    void Draw(Batch& quads, const Matrix& place, Vec3 right, Vec3 up, float alpha = 1);

    void OnEnable() override;
    void OnLateUpdate() override;
    void Show(const Viewpoint& from, std::vector<MeshItem>& meshes, Batch& quads) override;
    COMPONENT_FIELDS()

private:
    struct Particle {
        Vec3 position, speed;
        float age = 0, life = 1, size = 0;
    };
    bool IsLocal() const;
    void Emit(float alreadyFlown);

    std::vector<Particle> particles;
    float age = 0, owed = 0;
};

}
