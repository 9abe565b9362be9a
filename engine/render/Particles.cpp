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

static float AnyBetween(Vec2 range) { return Lerp(range.x, range.y, Chance()); }

// Any direction so many degrees around the upward one; all are as likely.
static Vec3 AnyWay(float spread) {
    const float height = Lerp(std::cos(ToRadians(spread)), 1, Chance()), turn = Chance() * 2 * kPi;
    const float side = std::sqrt(std::max(1 - height * height, 0.f));
    return {side * std::cos(turn), height, side * std::sin(turn)};
}

bool Particles::AreLocal() const { return follows || Owner().rect; }

void Particles::OnEnable() {
    Renderer::OnEnable();
    particles.clear();
    age = 0;
    owed = float(burst); // not yet, as whoever has made the object may still move it
}

void Particles::Emit(float secondsFlown) {
    Particle p{AnyWay(180) * (radius * std::cbrt(Chance())), AnyWay(spread) * AnyBetween(speed), 0,
               std::max(AnyBetween(life), 1e-3f), AnyBetween(size)}; // Draw divides by the life
    if (!AreLocal()) {
        p.position = Owner().ToWorld(p.position);
        p.speed = Owner().Rotation() * p.speed;
    }
    p.position += p.speed * secondsFlown;
    particles.push_back(p);
}

void Particles::OnLateUpdate() {
    const float seconds = Clock::FrameDelta();
    for (Particle& p : particles) {
        p.age += seconds;
        p.speed.y -= gravity * seconds;
        p.position += p.speed * seconds;
    }
    std::erase_if(particles, [](const Particle& p) { return p.age >= p.life; });

    const float before = age;
    age += seconds;
    if (loops && duration > 0 && age >= duration) {
        age = std::fmod(age, duration);
        owed += float(burst);
    }
    if (loops || before < duration) owed += rate * seconds;
    for (; owed >= 1; owed--) Emit(Chance() * seconds); // at any moment of this frame
}

// From a particle's middle to its right and upper side.
struct ParticleSides {
    Vec3 x, y;
};

// Turned and drawn out along the way it flies, as that is seen.
static ParticleSides Stretched(Vec3 way, float half, Vec3 right, Vec3 up) {
    const Vec2 seen{Dot(way, right) / Dot(right, right), Dot(way, up) / Dot(up, up)};
    const float length = seen.Length();
    if (length > half)
        return {(right * seen.y - up * seen.x) * (half / length), right * seen.x + up * seen.y};
    return {right * half, up * half};
}

void Particles::Draw(Batch& quads, const Matrix& place, Vec3 right, Vec3 up, float alpha) {
    if (particles.empty()) return;
    const Material& material = *SharedMaterial();
    const auto texture = material.texture ? material.texture : SharedTexture("dot"); // the library keeps it
    BatchVertex* vertex = quads.Quads(texture.get(), int(particles.size()));
    for (const Particle& p : particles) {
        const float part = p.age / p.life, half = p.size * Lerp(1, endSize, part) / 2;
        const Vec3 at = place.Point(p.position);
        ParticleSides sides{right * half, up * half};
        if (stretch > 0) sides = Stretched(place.Direction(p.speed) * (stretch / 2), half, right, up);
        const std::uint32_t color =
            PackColor(Lerp(startColor, endColor, part) * material.tint * Color{1, 1, 1, alpha});
        for (Vec2 corner : {Vec2{-1, 1}, {1, 1}, {1, -1}, {-1, -1}}) {
            vertex->position = at + sides.x * corner.x + sides.y * corner.y;
            vertex->uv = {corner.x / 2 + 0.5f, 0.5f - corner.y / 2};
            vertex->color = color;
            vertex->glow = std::uint8_t(Clamp01(material.glow) * 255);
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
