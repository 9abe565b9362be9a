// Vectors, rotations, colours and rectangles of the whole game. In the world, x is right, y up and z forward,
// down the lane: it is left-handed.
#pragma once
#include <algorithm>
#include <cmath>
#include <optional>
#include <string_view>

namespace engine {

inline constexpr float kPi = 3.14159265358979f;
inline constexpr float ToRadians(float degrees) { return degrees * (kPi / 180.f); }
inline constexpr float ToDegrees(float radians) { return radians * (180.f / kPi); }
inline constexpr float Lerp(float a, float b, float t) { return a + (b - a) * t; }
inline constexpr float Clamp01(float v) { return std::clamp(v, 0.f, 1.f); }

struct Vec2 {
    float x = 0, y = 0;
    constexpr Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
    constexpr Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
    constexpr Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
    constexpr Vec2 operator/(Vec2 o) const { return {x / o.x, y / o.y}; }
    constexpr Vec2 operator*(float s) const { return {x * s, y * s}; }
    constexpr Vec2 operator/(float s) const { return {x / s, y / s}; }
    constexpr Vec2 operator-() const { return {-x, -y}; }
    constexpr Vec2& operator+=(Vec2 o) { return *this = *this + o; }
    constexpr Vec2& operator-=(Vec2 o) { return *this = *this - o; }
    constexpr bool operator==(const Vec2&) const = default;
    float Length() const { return std::sqrt(x * x + y * y); }
};

struct Vec3 {
    float x = 0, y = 0, z = 0;
    constexpr Vec3 operator+(Vec3 o) const { return {x + o.x, y + o.y, z + o.z}; }
    constexpr Vec3 operator-(Vec3 o) const { return {x - o.x, y - o.y, z - o.z}; }
    constexpr Vec3 operator*(Vec3 o) const { return {x * o.x, y * o.y, z * o.z}; }
    constexpr Vec3 operator*(float s) const { return {x * s, y * s, z * s}; }
    constexpr Vec3 operator/(float s) const { return {x / s, y / s, z / s}; }
    constexpr Vec3 operator-() const { return {-x, -y, -z}; }
    constexpr Vec3& operator+=(Vec3 o) { return *this = *this + o; }
    constexpr Vec3& operator-=(Vec3 o) { return *this = *this - o; }
    constexpr Vec3& operator*=(float s) { return *this = *this * s; }
    constexpr bool operator==(const Vec3&) const = default;
    constexpr Vec2 XY() const { return {x, y}; }
    float Length() const { return std::sqrt(x * x + y * y + z * z); }
    Vec3 Normalized() const { // zero when it has no length
        float length = Length();
        return length > 1e-12f ? *this / length : Vec3{};
    }
    static constexpr Vec3 One() { return {1, 1, 1}; }
    static constexpr Vec3 Up() { return {0, 1, 0}; }
    static constexpr Vec3 Right() { return {1, 0, 0}; }
    static constexpr Vec3 Forward() { return {0, 0, 1}; }
};

struct Vec4 {
    float x = 0, y = 0, z = 0, w = 0;
    constexpr bool operator==(const Vec4&) const = default;
};

constexpr float Dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vec3 Cross(Vec3 a, Vec3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
constexpr Vec2 Lerp(Vec2 a, Vec2 b, float t) { return a + (b - a) * t; }
constexpr Vec3 Lerp(Vec3 a, Vec3 b, float t) { return a + (b - a) * t; }

// Rotations turn clockwise about an axis that points at you, as everything in this left-handed world.
struct Quat {
    float x = 0, y = 0, z = 0, w = 1;
    constexpr bool operator==(const Quat&) const = default;
    Quat operator*(const Quat& o) const; // o first, then this one
    Vec3 operator*(Vec3 v) const;        // turns v
    Quat Inverse() const { return {-x, -y, -z, w}; }
    Quat Normalized() const;
    static Quat Euler(Vec3 degrees); // about z, then x, then y
    Vec3 ToEuler() const;            // the same angles, each in 0..360
    static Quat AngleAxis(float degrees, Vec3 axis);
    // Turns z forward, and y as far up as it goes.
    static Quat LookRotation(Vec3 forward, Vec3 up = Vec3::Up());
    static Quat Slerp(const Quat& a, const Quat& b, float t); // from a to b, the shorter way round
};

struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    constexpr bool operator==(const Color&) const = default;
    constexpr Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};
std::optional<Color> ParseColor(std::string_view hex); // "#RRGGBB" or "#RRGGBBAA"
constexpr Color Lerp(const Color& a, const Color& b, float t) {
    return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

// An axis-aligned rectangle: lower-left corner and size.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    constexpr bool operator==(const Rect&) const = default;
    constexpr Vec2 Min() const { return {x, y}; }
    constexpr Vec2 Max() const { return {x + width, y + height}; }
    constexpr Vec2 Size() const { return {width, height}; }
    constexpr Vec2 Center() const { return {x + width * 0.5f, y + height * 0.5f}; }
    constexpr bool Contains(Vec2 p) const {
        return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height;
    }
};

// Column-major, applied as matrix * column vector.
struct Matrix {
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    Matrix operator*(const Matrix& o) const;
    Vec3 Point(Vec3 p) const;     // of a matrix that projects nothing
    Vec3 Direction(Vec3 d) const; // turned and scaled, but not moved
    Vec4 Project(Vec3 p) const;   // still to be divided by its w
    Matrix Inverse() const;       // the identity when there is none
    static Matrix Compose(Vec3 position, const Quat& rotation, Vec3 scale);
};

}
