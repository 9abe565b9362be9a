// clang-format off
// make-mesh SOURCE OUTPUT: builds a mesh from a text of shapes, each line one step:
//   unit SIZE                     of all lengths that follow, in metres
//   at X Y Z, turn X Y Z          place and turn (degrees) of the shapes that follow
//   paint N                       their colour: the Nth of the texture's palette; without it they are wrapped
//   lathe SEGMENTS STEPS          turns the points that follow (radius height) about the y axis, from the bottom;
//                                 smooth, with STEPS for each span; a repeated point makes an edge
//   rail Z Z STEPS                draws such points (x y) along z; lit on the right of their way
//   ball RADIUS
//   box X Y Z X Y Z
//   outline                       the points that follow (x y), convex, counter-clockwise
//   round X Y X Y RADIUS          or a rectangle with round corners
//   dome WIDTH Y HEIGHT           or half an ellipse
//   extrude Z Z BEVEL             the outline from one z to the other
//   ring RADIUS RADIUS THICKNESS ANGLE ANGLE   a bent rod in the xy plane
//   again                         the last shape once more, at another place
//   shard THICKNESS               a piece of the unit ball around x, within the points that follow (angle size)
// clang-format on
#include "engine/assets/MeshFile.h"
#include "engine/render/Shapes.h"
#include "tools/assetbuild/Program.h"

#include <array>
#include <map>
#include <sstream>

using namespace engine;

namespace {

using Outline = std::vector<Vec2>;

// Adds the faces between the mesh's rows of vertices, each `width` long. `flip` shows their other side.
void JoinRows(MeshData& mesh, int width, bool flip = false) {
    const int rows = int(mesh.vertices.size()) / width;
    for (int row = 0; row + 1 < rows; row++) {
        for (int i = 0; i + 1 < width; i++) {
            auto a = std::uint32_t(row * width + i), b = a + std::uint32_t(width);
            for (std::uint32_t index :
                 flip ? std::array{a, b + 1, b, a, a + 1, b + 1} : std::array{a, b, b + 1, a, b + 1, a + 1})
                mesh.indices.push_back(index);
        }
    }
}

Outline RoundRectangle(Vec2 low, Vec2 high, float radius) {
    constexpr int kSteps = 5; // around each corner
    Outline outline;
    Vec2 corners[] = {{high.x - radius, low.y + radius},
                      {high.x - radius, high.y - radius},
                      {low.x + radius, high.y - radius},
                      {low.x + radius, low.y + radius}};
    for (int corner = 0; corner < 4; corner++) {
        for (int i = 0; i <= kSteps; i++) {
            float angle = (float(corner) - 1 + float(i) / kSteps) * kPi / 2;
            outline.push_back(corners[corner] + Vec2{std::cos(angle), std::sin(angle)} * radius);
        }
    }
    return outline;
}

// Half an ellipse upon a low foot.
Outline Dome(float width, float y, float height) {
    constexpr int kSteps = 28;
    constexpr float kFoot = 0.02f;
    Outline outline{{-width, y}, {width, y}};
    for (int i = 1; i < kSteps; i++) {
        float angle = float(i) * kPi / kSteps;
        outline.push_back({width * std::cos(angle), y + kFoot + height * std::sin(angle)});
    }
    return outline;
}

// Of each corner of a closed outline, outwards.
Outline NormalsOf(const Outline& outline) {
    const int count = int(outline.size());
    Outline normals;
    for (int i = 0; i < count; i++) {
        const Vec2 before = outline[i] - outline[(i + count - 1) % count],
                   after = outline[(i + 1) % count] - outline[i];
        const Vec2 along = before / before.Length() + after / after.Length();
        normals.push_back(Vec2{along.y, -along.x} / along.Length());
    }
    return normals;
}

// The bevel is a quarter of a circle around each end: its rows lie inside the outline, and face that end.
MeshData Extrude(const Outline& outline, float from, float to, float bevel) {
    if (outline.empty()) throw std::runtime_error("no outline to extrude");
    const int count = int(outline.size());
    const Outline normals = NormalsOf(outline);
    constexpr int kSteps = 5;
    MeshData mesh;
    auto addRow = [&](float z, float inset, float tilt) {
        for (int i = 0; i <= count; i++) {
            Vec2 normal = normals[i % count], place = outline[i % count] - normal * inset;
            Vec3 slope{normal.x * std::cos(tilt), normal.y * std::cos(tilt), std::sin(tilt)};
            mesh.vertices.push_back({{place.x, place.y, z}, slope, {0.5f, 0.5f}});
        }
    };
    for (int i = 0; i <= kSteps; i++) {
        float tilt = kPi / 2 * (1 - float(i) / kSteps);
        addRow(from + bevel * (1 - std::sin(tilt)), bevel * (1 - std::cos(tilt)), -tilt);
    }
    for (int i = 0; i <= kSteps; i++) {
        float tilt = kPi / 2 * float(i) / kSteps;
        addRow(to - bevel * (1 - std::sin(tilt)), bevel * (1 - std::cos(tilt)), tilt);
    }
    JoinRows(mesh, count + 1, true);
    // The two ends, as fans about their first point.
    for (float side : {-1.f, 1.f}) {
        auto first = std::uint32_t(mesh.vertices.size());
        for (int i = 0; i < count; i++) {
            Vec2 place = outline[i] - normals[i] * bevel;
            mesh.vertices.push_back({{place.x, place.y, side < 0 ? from : to}, {0, 0, side}, {0.5f, 0.5f}});
        }
        for (std::uint32_t i = 1; i + 1 < std::uint32_t(count); i++)
            for (std::uint32_t index : {0u, side < 0 ? i + 1 : i, side < 0 ? i : i + 1})
                mesh.indices.push_back(first + index);
    }
    return mesh;
}

MeshData Ring(Vec2 radius, float thickness, float fromAngle, float toAngle) {
    constexpr int kAround = 28, kSides = 12;
    MeshData mesh;
    for (int i = 0; i <= kAround; i++) {
        float angle = ToRadians(Lerp(fromAngle, toAngle, float(i) / kAround));
        Vec3 out{std::cos(angle), std::sin(angle), 0}, middle{radius.x * out.x, radius.y * out.y, 0};
        for (int side = 0; side <= kSides; side++) {
            float turn = float(side) * 2 * kPi / kSides;
            Vec3 normal = out * std::cos(turn) + Vec3::Forward() * std::sin(turn);
            mesh.vertices.push_back({middle + normal * thickness, normal, {0.5f, 0.5f}});
        }
    }
    JoinRows(mesh, kSides + 1);
    return mesh;
}

// A piece of the unit ball's shell around the x axis. Corners are degrees about that axis, and away from it.
MeshData Shard(const Outline& corners, float thickness) {
    constexpr int kRings = 12;
    const int count = int(corners.size());
    MeshData mesh;
    // `share`: of the way from the middle to that corner; `side`: lit as the broken edge, not as the ball.
    const auto add = [&](float share, float radius, int corner, bool side) {
        float angle = ToRadians(corners[corner % count].x),
              away = ToRadians(corners[corner % count].y) * share;
        Vec3 out{std::cos(away), std::sin(away) * std::sin(angle), std::sin(away) * std::cos(angle)};
        Vec3 normal = side ? Vec3{-0.2f, std::sin(angle), std::cos(angle)}.Normalized() : out;
        Vec2 uv{std::atan2(out.z, out.x) / (2 * kPi), 0.5f - std::asin(out.y) / kPi};
        mesh.vertices.push_back({out * radius, normal, uv});
    };
    for (int ring = 0; ring <= kRings; ring++)
        for (int i = 0; i <= count; i++) add(float(ring) / kRings, 1, i, false);
    JoinRows(mesh, count + 1, true);
    const MeshData surface = mesh;
    mesh = {};
    for (float radius : {1.f, 1 - thickness})
        for (int i = 0; i <= count; i++) add(1, radius, i, true);
    JoinRows(mesh, count + 1, true);
    Append(mesh, surface);
    return mesh;
}

// Rounds each stretch between two edges; a point that is there twice makes an edge.
Outline Smooth(const Outline& points, int steps) {
    Outline profile;
    for (std::size_t from = 0; from < points.size();) {
        std::size_t to = from + 1;
        while (to < points.size() && !(points[to] == points[to - 1])) to++;
        for (Vec2 point : SmoothProfile(std::span(points).subspan(from, to - from), steps))
            profile.push_back(point);
        from = to;
    }
    return profile;
}

MeshData Rail(const Outline& profile, float from, float to) {
    MeshData mesh;
    for (float z : {from, to}) {
        float across = 0;
        for (int i = 0; i < int(profile.size()); i++) {
            if (i) across += (profile[i] - profile[i - 1]).Length();
            Vec2 normal = ProfileNormal(profile, i);
            mesh.vertices.push_back({{profile[i].x, profile[i].y, z}, {normal.x, normal.y, 0}, {across, z}});
        }
    }
    JoinRows(mesh, int(profile.size()), true);
    return mesh;
}

// Reads the text of a mesh. Points follow their command, so that each is run only when the next one comes.
class Builder {
public:
    void ReadLine(const std::string& line) {
        std::istringstream words(line);
        std::string first;
        if (!(words >> first) || first[0] == '#') return;
        std::vector<float> numbers;
        for (float number; words >> number;) numbers.push_back(number);
        if (std::isdigit(first[0]) || first[0] == '-' || first[0] == '.') {
            if (numbers.size() != 1) throw std::runtime_error("a point has two numbers");
            points.push_back({std::stof(first), numbers[0]});
            return;
        }
        const auto found = kCommands.find(first);
        if (found == kCommands.end()) throw std::runtime_error("what is " + first);
        if (found->second.numbers != numbers.size())
            throw std::runtime_error(first + " takes " + std::to_string(found->second.numbers) + " numbers");
        RunCommand();
        command = &found->second;
        arguments = numbers;
    }
    const MeshData& Finish() {
        RunCommand();
        return mesh;
    }

private:
    struct Command {
        std::size_t numbers;                     // that stand in its line
        void (*run)(Builder& b, const float* n); // with these numbers
        std::size_t fewestPoints = 0;            // that follow it; 0: none may
    };
    static const std::map<std::string, Command> kCommands;

    void RunCommand() {
        const std::size_t fewest = command ? command->fewestPoints : 0;
        if (points.size() < fewest || (fewest == 0 && !points.empty()))
            throw std::runtime_error("wrong number of points");
        if (command) command->run(*this, arguments.data());
        points.clear();
    }
    void Add(MeshData part) {
        last = part;
        const Quat rotation = Quat::Euler(turn);
        for (MeshVertex& vertex : part.vertices) {
            vertex.position = (rotation * vertex.position + place) * unit;
            vertex.normal = rotation * vertex.normal;
            if (paint) vertex.uv = {(float(paint) - 0.5f) / 8, 0.5f}; // the middle of one of eight colours
        }
        Append(mesh, part);
    }

    const Command* command = nullptr; // the last one, not yet run; null before the first
    std::vector<float> arguments;     // its numbers
    Outline points;                   // that have followed it

    MeshData mesh;
    MeshData last; // the last shape, before it was placed
    float unit = 1;
    Vec3 place, turn;
    int paint = 0;
    Outline outline; // for `extrude`
};

const std::map<std::string, Builder::Command> Builder::kCommands = {
    {"unit", {1, [](auto& b, auto n) { b.unit = n[0]; }}},
    {"at", {3, [](auto& b, auto n) { b.place = {n[0], n[1], n[2]}; }}},
    {"turn", {3, [](auto& b, auto n) { b.turn = {n[0], n[1], n[2]}; }}},
    {"paint", {1, [](auto& b, auto n) { b.paint = int(n[0]); }}},
    {"lathe", {2, [](auto& b, auto n) { b.Add(Lathe(Smooth(b.points, int(n[1])), int(n[0]))); }, 2}},
    {"rail", {3, [](auto& b, auto n) { b.Add(Rail(Smooth(b.points, int(n[2])), n[0], n[1])); }, 2}},
    {"shard", {1, [](auto& b, auto n) { b.Add(Shard(b.points, n[0])); }, 3}},
    {"outline", {0, [](auto& b, auto) { b.outline = b.points; }, 3}},
    {"round", {5, [](auto& b, auto n) { b.outline = RoundRectangle({n[0], n[1]}, {n[2], n[3]}, n[4]); }}},
    {"dome", {3, [](auto& b, auto n) { b.outline = Dome(n[0], n[1], n[2]); }}},
    {"extrude", {3, [](auto& b, auto n) { b.Add(Extrude(b.outline, n[0], n[1], n[2])); }}},
    {"ball", {1, [](auto& b, auto n) { b.Add(Sphere(n[0])); }}},
    {"box", {6, [](auto& b, auto n) { b.Add(Box({n[0], n[1], n[2]}, {n[3], n[4], n[5]})); }}},
    {"ring", {5, [](auto& b, auto n) { b.Add(Ring({n[0], n[1]}, n[2], n[3], n[4])); }}},
    {"again", {0, [](auto& b, auto) { b.Add(b.last); }}}};

}

int main(int count, char** arguments) {
    return RunProgram("make-mesh SOURCE OUTPUT", count, arguments, [&] {
        Builder builder;
        ForEachLine(arguments[1], [&](const std::string& line) { builder.ReadLine(line); });
        WriteOutput(arguments[2], EncodeMesh(builder.Finish()));
    });
}
