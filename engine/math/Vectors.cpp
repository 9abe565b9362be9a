#include "engine/math/Vectors.h"

#include <charconv>
#include <cstdint>

namespace engine {

Quat Quat::operator*(const Quat& o) const {
    return {w * o.x + x * o.w + y * o.z - z * o.y, w * o.y - x * o.z + y * o.w + z * o.x,
            w * o.z + x * o.y - y * o.x + z * o.w, w * o.w - x * o.x - y * o.y - z * o.z};
}

Vec3 Quat::operator*(Vec3 v) const {
    Vec3 u{x, y, z};
    Vec3 t = Cross(u, v) * 2.f;
    return v + t * w + Cross(u, t);
}

Quat Quat::Normalized() const {
    float length = std::sqrt(x * x + y * y + z * z + w * w);
    return length > 1e-12f ? Quat{x / length, y / length, z / length, w / length} : Quat{};
}

Quat Quat::AngleAxis(float degrees, Vec3 axis) {
    Vec3 n = axis.Normalized();
    float half = ToRadians(degrees) * 0.5f, s = std::sin(half);
    return {n.x * s, n.y * s, n.z * s, std::cos(half)};
}

Quat Quat::Euler(Vec3 d) {
    return AngleAxis(d.y, {0, 1, 0}) * AngleAxis(d.x, {1, 0, 0}) * AngleAxis(d.z, {0, 0, 1});
}

Quat Quat::LookRotation(Vec3 forward, Vec3 up) {
    const Vec3 f = forward.Normalized();
    if (f == Vec3{}) return {};
    Vec3 r = Cross(up, f).Normalized(); // to the right
    if (r == Vec3{}) {                  // `up` is of no use
        const bool isUpright = std::abs(f.y) > 0.9f;
        r = Cross(isUpright ? Vec3{0, 0, -f.y} : Vec3::Up(), f).Normalized();
    }
    const Vec3 u = Cross(f, r);
    // From the matrix of these three columns. Its largest part comes first: the others are divided by it.
    const float trace = r.x + u.y + f.z;
    Quat q;
    if (trace > 0) {
        float s = std::sqrt(trace + 1.f) * 2.f;
        q = {(u.z - f.y) / s, (f.x - r.z) / s, (r.y - u.x) / s, 0.25f * s};
    } else if (r.x > u.y && r.x > f.z) {
        float s = std::sqrt(1.f + r.x - u.y - f.z) * 2.f;
        q = {0.25f * s, (u.x + r.y) / s, (f.x + r.z) / s, (u.z - f.y) / s};
    } else if (u.y > f.z) {
        float s = std::sqrt(1.f + u.y - r.x - f.z) * 2.f;
        q = {(u.x + r.y) / s, 0.25f * s, (f.y + u.z) / s, (f.x - r.z) / s};
    } else {
        float s = std::sqrt(1.f + f.z - r.x - u.y) * 2.f;
        q = {(f.x + r.z) / s, (f.y + u.z) / s, 0.25f * s, (r.y - u.x) / s};
    }
    return q.Normalized();
}

Quat Quat::Slerp(const Quat& a, const Quat& b, float t) {
    const float dot = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
    const float sign = dot < 0 ? -1.f : 1.f; // b and -b are the same rotation: the nearer one counts
    const float cosine = dot * sign;
    float ka = 1 - t, kb = t; // how much of each
    if (cosine < 0.9995f) {   // else the sine is too small to divide by, and a straight line does
        const float angle = std::acos(cosine), sine = std::sin(angle);
        ka = std::sin((1 - t) * angle) / sine;
        kb = std::sin(t * angle) / sine;
    }
    kb *= sign;
    return Quat{a.x * ka + b.x * kb, a.y * ka + b.y * kb, a.z * ka + b.z * kb, a.w * ka + b.w * kb}
        .Normalized();
}

Vec3 Quat::ToEuler() const {
    const float sinX = std::clamp(2 * (w * x - y * z), -1.f, 1.f);
    Vec3 e;
    e.x = std::asin(sinX);
    if (std::abs(sinX) > 0.99999f) { // straight up or down, where turns about y and z are the same
        e.y = std::atan2(-2 * (x * z - w * y), 1 - 2 * (y * y + z * z));
    } else {
        e.y = std::atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y));
        e.z = std::atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z));
    }
    const auto positive = [](float radians) {
        const float degrees = ToDegrees(radians);
        return degrees < 0 ? degrees + 360 : degrees;
    };
    return {positive(e.x), positive(e.y), positive(e.z)};
}

Matrix Matrix::operator*(const Matrix& o) const {
    Matrix r;
    for (int c = 0; c < 4; c++)
        for (int row = 0; row < 4; row++) {
            float sum = 0;
            for (int k = 0; k < 4; k++) sum += m[k * 4 + row] * o.m[c * 4 + k];
            r.m[c * 4 + row] = sum;
        }
    return r;
}

Vec3 Matrix::Point(Vec3 p) const { return Direction(p) + Vec3{m[12], m[13], m[14]}; }

Vec3 Matrix::Direction(Vec3 d) const {
    return {m[0] * d.x + m[4] * d.y + m[8] * d.z, m[1] * d.x + m[5] * d.y + m[9] * d.z,
            m[2] * d.x + m[6] * d.y + m[10] * d.z};
}

Vec4 Matrix::Project(Vec3 p) const {
    Vec3 r = Point(p);
    return {r.x, r.y, r.z, m[3] * p.x + m[7] * p.y + m[11] * p.z + m[15]};
}

Matrix Matrix::Inverse() const {
    // Gauss-Jordan elimination with partial pivoting: exact enough for projections too. The left half of `a`
    // turns into the identity, the right half from that into the inverse.
    double a[4][8];
    for (int r = 0; r < 4; r++)
        for (int c = 0; c < 4; c++) {
            a[r][c] = m[c * 4 + r];
            a[r][c + 4] = r == c ? 1 : 0;
        }
    for (int c = 0; c < 4; c++) {
        int pivot = c;
        for (int r = c + 1; r < 4; r++)
            if (std::abs(a[r][c]) > std::abs(a[pivot][c])) pivot = r;
        if (std::abs(a[pivot][c]) < 1e-20) return {};
        for (int k = 0; k < 8; k++) std::swap(a[c][k], a[pivot][k]);
        double scale = 1 / a[c][c];
        for (int k = 0; k < 8; k++) a[c][k] *= scale;
        for (int r = 0; r < 4; r++)
            if (r != c) {
                double f = a[r][c];
                for (int k = 0; k < 8; k++) a[r][k] -= f * a[c][k];
            }
    }
    Matrix result;
    for (int r = 0; r < 4; r++)
        for (int c = 0; c < 4; c++) result.m[c * 4 + r] = float(a[r][c + 4]);
    return result;
}

Matrix Matrix::Compose(Vec3 p, const Quat& q, Vec3 s) {
    Vec3 x = q * Vec3{s.x, 0, 0}, y = q * Vec3{0, s.y, 0}, z = q * Vec3{0, 0, s.z};
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, p.x, p.y, p.z, 1}};
}

std::optional<Color> ParseColor(std::string_view hex) {
    if ((hex.size() != 7 && hex.size() != 9) || hex[0] != '#') return std::nullopt;
    std::uint32_t bits = 0;
    const char* end = hex.data() + hex.size();
    const auto [read, error] = std::from_chars(hex.data() + 1, end, bits, 16);
    if (error != std::errc() || read != end) return std::nullopt;
    if (hex.size() == 7) bits = bits << 8 | 0xff; // opaque
    const auto part = [bits](int shift) { return float(bits >> shift & 0xff) / 255; };
    return Color{part(24), part(16), part(8), part(0)};
}

}
