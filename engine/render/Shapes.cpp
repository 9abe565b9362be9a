/*
 * Builds triangle meshes from numbers: rings of vertices about the y axis, or flat faces of four
 * vertices. Sphere makes a profile and leaves the turning to Lathe, Box and the quads are put
 * together by AppendFace, and SmoothProfile makes finer points that can serve as a profile. In
 * both kinds, the cross product of a triangle's first two sides points the way of the normal.
 */
#include "engine/render/Shapes.h"

namespace engine {

// Turns the slope between both neighbours by a quarter: straight up, (0, 1), gives (1, 0), away
// from the axis. A profile that ran downwards would get normals that point inwards.
Vec2 ProfileNormal(std::span<const Vec2> profile, int i) {
    // A repeated point ends one smooth stretch and starts the next.
    const int last = int(profile.size()) - 1;
    const bool startsHere = i == 0 || profile[i] == profile[i - 1];
    const bool endsHere = i == last || profile[i] == profile[i + 1];
    // Of a point that stands twice, the first looks only back and the second only ahead, which
    // gives the edge its two normals.
    const Vec2 slope = profile[endsHere ? i : i + 1] - profile[startsHere ? i : i - 1];
    return Vec2{slope.y, -slope.x} / std::max(slope.Length(), 1e-9f);
}

MeshData Lathe(std::span<const Vec2> profile, int segments) {
    MeshData mesh;
    int count = int(profile.size());
    float length = 0;
    for (int i = 1; i < count; i++) length += (profile[i] - profile[i - 1]).Length();
    float along = 0;
    for (int i = 0; i < count; i++) {
        Vec2 normal = ProfileNormal(profile, i);
        if (i) along += (profile[i] - profile[i - 1]).Length();
        // One vertex more than there are segments: the last lies where the first does but has u =
        // 1 instead of 0, so the texture doesn't run backwards across the last strip.
        for (int s = 0; s <= segments; s++) {
            float angle = 2 * kPi * float(s) / float(segments), x = std::cos(angle), z = std::sin(angle);
            mesh.vertices.push_back({{profile[i].x * x, profile[i].y, profile[i].x * z},
                                     {normal.x * x, normal.y, normal.x * z},
                                     {float(s) / float(segments), 1 - along / length}});
        }
    }
    const auto row = std::uint32_t(segments + 1); // vertices of each point: the last one meets the first
    for (int i = 0; i + 1 < count; i++) {
        if (profile[i] == profile[i + 1]) continue; // an edge
        for (std::uint32_t s = 0; s < row - 1; s++) {
            const std::uint32_t a = i * row + s, b = a + row;
            for (std::uint32_t corner : {a, b, b + 1, a, b + 1, a + 1}) mesh.indices.push_back(corner);
        }
    }
    return mesh;
}

std::vector<Vec2> SmoothProfile(std::span<const Vec2> points, int steps) {
    std::vector<Vec2> result;
    const auto at = [&](std::size_t i) { return points[std::min(i, points.size() - 1)]; };
    for (std::size_t i = 0; i + 1 < points.size(); i++) { // a Catmull-Rom spline
        // The end points stand in for neighbours that are missing. At t = 0 this is b itself, so
        // the curve meets each point; 3 points with 4 steps give 2 * 4 + 1 = 9.
        const Vec2 a = at(i ? i - 1 : 0), b = at(i), c = at(i + 1), d = at(i + 2);
        for (int s = 0; s < steps; s++) {
            const float t = float(s) / float(steps);
            result.push_back((b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) +
                              (b * 3 - a - c * 3 + d) * (t * t * t)) *
                             0.5f);
        }
    }
    result.push_back(points.back());
    return result;
}

MeshData Sphere(float radius, int segments) {
    std::vector<Vec2> profile;
    for (int i = 0; i <= segments / 2; i++) {
        float angle = kPi * (float(i) / float(segments / 2) - 0.5f);
        profile.push_back({radius * std::cos(angle), radius * std::sin(angle)});
    }
    MeshData mesh = Lathe(profile, segments);
    // Lathe's normals follow the straight pieces of the profile, and lean at the poles; these are
    // the sphere's own.
    for (MeshVertex& v : mesh.vertices) v.normal = v.position / radius;
    return mesh;
}

// From its lower left corner; `size` is that of the texture.
static void AppendFace(MeshData& mesh, Vec3 corner, Vec3 right, Vec3 up, Vec2 size) {
    const auto first = std::uint32_t(mesh.vertices.size());
    const Vec3 normal = Cross(up, right).Normalized(); // towards the viewer
    // v counts from the top: on a face of 2 by 3, the lower left corner gets (0, 3) and the upper
    // right one (2, 0).
    for (Vec2 t : {Vec2{0, 0}, {0, 1}, {1, 1}, {1, 0}})
        mesh.vertices.push_back({corner + right * t.x + up * t.y, normal, Vec2{t.x, 1 - t.y} * size});
    for (std::uint32_t i : {0, 1, 2, 0, 2, 3}) mesh.indices.push_back(first + i);
}

MeshData Box(Vec3 low, Vec3 high) {
    MeshData mesh;
    Vec3 s = high - low, x{s.x, 0, 0}, y{0, s.y, 0}, z{0, 0, s.z};
    // Corner and directions are given as seen from outside, because AppendFace takes the normal
    // from them. Faces share no vertices, which keeps the edges sharp.
    AppendFace(mesh, low, x, y, {s.x, s.y});       // front, towards -z
    AppendFace(mesh, high - y, -x, y, {s.x, s.y}); // back
    AppendFace(mesh, low + z, -z, y, {s.z, s.y});  // left
    AppendFace(mesh, low + x, z, y, {s.z, s.y});   // right
    AppendFace(mesh, low + y, x, z, {s.x, s.z});   // top
    AppendFace(mesh, low + z, x, -z, {s.x, s.z});  // bottom
    return mesh;
}

MeshData FloorQuad() {
    MeshData mesh;
    AppendFace(mesh, {-0.5f, 0, -0.5f}, {1, 0, 0}, {0, 0, 1}, {1, 1});
    return mesh;
}

MeshData WallQuad() {
    MeshData mesh;
    AppendFace(mesh, {-0.5f, -0.5f, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1});
    return mesh;
}

void Append(MeshData& mesh, const MeshData& other, Vec3 offset) {
    // Taken before anything is added, since the other mesh's indices count from here.
    auto first = std::uint32_t(mesh.vertices.size());
    for (MeshVertex v : other.vertices) {
        v.position = v.position + offset;
        mesh.vertices.push_back(v);
    }
    for (std::uint32_t index : other.indices) mesh.indices.push_back(first + index);
}

}
