// Small pictures that fly off an object, such as sparks, dust or confetti. They start anew whenever it is
// switched on. On a canvas, a ParticleView shows them.
#pragma once
#include "engine/render/Renderer.h"

namespace engine {

class Particles : public Renderer {
public:
    static constexpr int kUpdateOrder = 30;

    int burst = 0;           // how many fly off at once, at the start
    float rate = 10;         // and how many a second after that
    float duration = 1;      // seconds until no more come
    bool loops = true;       // it begins again then
    bool follows = false;    // those that fly move and turn with the object; always so on a canvas
    Vec2 life{0.5f, 1};      // seconds; this and the next two: the least and the most
    Vec2 speed{0.5f, 1};     // metres a second
    Vec2 size{0.02f, 0.04f}; // metres
    float endSize = 0;       // at the end of its life, times that
    float spread = 30;       // degrees around the object's upward direction; 180 is everywhere
    float radius = 0;        // of the sphere where they start
    float gravity = 0;       // metres a second squared, downwards (see `follows`); negative lets them rise
    float stretch = 0;       // how long one is, in seconds of its flight
    Color startColor, endColor{1, 1, 1, 0};

    // Draws them in another space than the world, as a canvas does. `right` and `up` are one unit of size.
    void Draw(Batch& quads, const Matrix& place, Vec3 right, Vec3 up, float alpha = 1);

    void OnEnable() override;
    void OnLateUpdate() override;
    void Show(const Viewpoint& from, std::vector<MeshItem>& meshes, Batch& quads) override;
    COMPONENT_FIELDS()

private:
    struct Particle {
        Vec3 position, speed; // in the world, or in the object's units if they follow it
        float age = 0, life = 1, size = 0;
    };
    bool AreLocal() const;
    void Emit(float secondsFlown);

    std::vector<Particle> particles;
    float age = 0;  // seconds since the start
    float owed = 0; // how many should have flown off already; parts of one add up
};

}
