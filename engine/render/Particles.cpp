#include "engine/render/Particles.h"
#include "engine/base/Clock.h"
#include "engine/render/Batch.h"
#include "engine/render/Library.h"
#include "engine/render/SceneRenderer.h"
#include "engine/scene/Object.h"

namespace engine {

DEFINE_DERIVED_FIELDS(Particles, Renderer, burst, rate, duration, loops, follows, life, speed, size, endSize,
                      spread, radius, gravity, stretch, startColor, endColor)
REGISTER_COMPONENT(Particles)

// A sequence of its own: looks must not disturb the numbers that the game draws.
static float Chance() {
    static std::uint32_t state = 1;
    state = state * 1664525u + 1013904223u;
    return float(state >> 8) / float(1 << 24);
}

static float Between(Vec2 range) { return Lerp(range.x, range.y, Chance()); }

static Vec3 Toward(float spread) { // from the upward direction
    float height = Lerp(std::cos(ToRadians(spread)), 1, Chance()), turn = Chance() * 2 * kPi;
    float side = std::sqrt(std::max(1 - height * height, 0.f));
    return {side * std::cos(turn), height, side * std::sin(turn)};
}

bool Particles::IsLocal() const { return follows || Owner().rect; }

void Particles::OnEnable() {
    Renderer::OnEnable();
    particles.clear();
    age = 0;
    owed = float(burst); // its maker may still move the object
}

void Particles::Emit(float alreadyFlown) {
    Particle p{Toward(180) * (radius * std::cbrt(Chance())), Toward(spread) * Between(speed), 0,
               Between(life), Between(size)};
    if (!IsLocal()) {
        p.position = Owner().ToWorld(p.position);
        p.speed = Owner().Rotation() * p.speed;
    }
    p.position += p.speed * alreadyFlown;
    particles.push_back(p);
}

void Particles::OnLateUpdate() {
    float step = Clock::FrameDelta();
    for (Particle& p : particles) {
        p.age += step;
        p.speed.y -= gravity * step;
        p.position += p.speed * step;
    }
    std::erase_if(particles, [](const Particle& p) { return p.age >= p.life; });

    float before = age;
    age += step;
    if (loops && duration > 0 && age >= duration) {
        age = std::fmod(age, duration);
        owed += float(burst);
    }
    if (loops || before < duration) owed += rate * step;
    for (; owed >= 1; owed--) Emit(Chance() * step);
}

void Particles::Draw(Batch& quads, const Matrix& place, Vec3 right, Vec3 up, float alpha) {
    if (particles.empty()) return;
    Material& material = *SharedMaterial();
    if (!material.texture) material.texture = SharedTexture("dot");
    BatchVertex* vertex = quads.Quads(*material.texture, int(particles.size()));
    for (const Particle& p : particles) {
        float t = p.age / p.life, half = p.size * Lerp(1, endSize, t) / 2;
        Vec3 at = place.Point(p.position), x = right * half, y = up * half;
        if (stretch > 0) {
            // Turned and drawn out along the way it flies, as seen.
            Vec3 way = place.Direction(p.speed) * (stretch / 2);
            Vec2 seen{Dot(way, right) / Dot(right, right), Dot(way, up) / Dot(up, up)};
            if (float length = seen.Length(); length > half) {
                y = right * seen.x + up * seen.y;
                x = (right * seen.y - up * seen.x) * (half / length);
            }
        }
        std::uint32_t color =
            PackColor(Lerp(startColor, endColor, t) * material.tint * Color{1, 1, 1, alpha});
        for (Vec2 corner : {Vec2{-1, 1}, {1, 1}, {1, -1}, {-1, -1}}) {
            vertex->position = at + x * corner.x + y * corner.y;
            vertex->uv = {corner.x / 2 + 0.5f, 0.5f - corner.y / 2};
            vertex->color = color;
            vertex->glow = std::uint8_t(material.glow * 255);
            vertex++;
        }
    }
}

void Particles::Show(const Viewpoint& from, std::vector<MeshItem>&, Batch& quads) {
    if (Owner().rect) return; // its canvas draws it
    Draw(quads, follows ? Owner().WorldMatrix() : Matrix{}, from.rotation * Vec3::Right(),
         from.rotation * Vec3::Up());
}

}
