// make-texture SOURCE OUTPUT DEPENDENCIES: computes a texture. Lines of SOURCE with "=" are formulas (see
// Formula.h), computed for each pixel; its colour is the last value called `color`. The others are:
//   ball DIRECTION        a bowling ball of 1024 by 512, its finger holes towards x, -x, y, z or -z
//   round WIDTH HEIGHT    a turned body: a pin, a cup
//   flat WIDTH HEIGHT     a plane
//   palette #rrggbb...    eight plain colours side by side, for meshes with `paint`
//   include NAME          the lines of NAME.part beside it
// Given to the formulas: u and v, the place in the texture, 0 to 1, v upwards; p with its parts x, y and z,
// the place on the surface: on the unit ball, on a unit cylinder four high, or u, v, 0.
#include "tools/assetbuild/Drawing.h"
#include "tools/assetbuild/Formula.h"
#include "tools/assetbuild/Program.h"

#include <cmath>
#include <filesystem>
#include <sstream>

using namespace engine;

namespace {

enum class Shape { Flat, Round, Ball };

struct Surface {
    Shape shape = Shape::Flat;
    int width = 0, height = 0; // of the texture
    std::string holes;         // where a ball's finger holes are

    Vec3 PointAt(float u, float v) const;
};

// The point of a unit ball that shows this place of its texture.
Vec3 PointOnBall(float u, float v) {
    const float around = u * 2 * kPi, up = (v - 0.5f) * kPi;
    return {std::cos(up) * std::cos(around), std::sin(up), std::cos(up) * std::sin(around)};
}

// Turns a direction so that formulas and DrillHoles see each ball with its holes towards x.
Vec3 TurnHolesToX(Vec3 p, const std::string& holes) {
    if (holes == "x") return p;
    if (holes == "-x") return {-p.x, p.y, -p.z};
    if (holes == "z") return {p.z, p.y, -p.x};
    if (holes == "-z") return {-p.z, p.y, p.x};
    if (holes == "y") return {p.y, -p.x, p.z};
    throw std::runtime_error("no direction " + holes);
}

Vec3 Surface::PointAt(float u, float v) const {
    switch (shape) {
    case Shape::Ball:
        return TurnHolesToX(PointOnBall(u, v), holes);
    case Shape::Round:
        return {std::cos(u * 2 * kPi), 4 * v, std::sin(u * 2 * kPi)};
    case Shape::Flat:
        break;
    }
    return {u, v, 0};
}

// 0 up to `from`, 1 from `to` on.
float ShareBetween(float from, float to, float x) { return Clamp01((x - from) / (to - from)); }

Vec3 DrillHoles(Vec3 color, Vec3 p) {
    struct Hole {
        Vec3 place;
        float radius;
    };
    static const Hole holes[] = {{Vec3{1, 0.30f, 0.17f}.Normalized(), 0.072f},
                                 {Vec3{1, 0.30f, -0.17f}.Normalized(), 0.072f},
                                 {Vec3{1, -0.14f, 0}.Normalized(), 0.088f}};
    for (const Hole& hole : holes) {
        float distance = (p - hole.place).Length();
        color *= Lerp(0.72f, 1, ShareBetween(hole.radius, hole.radius + 0.02f, distance)); // worn rim
        color = Lerp(Vec3{0.015f, 0.015f, 0.015f}, color,
                     ShareBetween(hole.radius - 0.008f, hole.radius + 0.004f, distance));
    }
    return color;
}

std::uint8_t ToByte(float part) { return std::uint8_t(Clamp01(part) * 255 + 0.5f); }

// Of the pixels from `start` to `end`, counted row by row.
Formula::Variables GivenValues(const Surface& surface, int start, int end) {
    Formula::Variables values;
    const auto add = [&values](const char* name, float value) {
        values[name].push_back({value, value, value});
    };
    for (int i = start; i < end; i++) {
        const float u = (float(i % surface.width) + 0.5f) / float(surface.width);
        const float v = 1 - (float(i / surface.width) + 0.5f) / float(surface.height);
        const Vec3 p = surface.PointAt(u, v);
        values["p"].push_back(p);
        add("x", p.x);
        add("y", p.y);
        add("z", p.z);
        add("u", u);
        add("v", v);
    }
    return values;
}

ImageData Compute(const Surface& surface, const Formula& formula) {
    constexpr int kPixelsAtOnce = 256; // few enough for their values to stay in the cache
    if (surface.width < 1 || surface.height < 1) throw std::runtime_error("no size");
    const int count = surface.width * surface.height;
    ImageData image{surface.width, surface.height, std::vector<std::uint8_t>(std::size_t(count) * 4, 255)};
    for (int start = 0; start < count; start += kPixelsAtOnce) {
        const int end = std::min(start + kPixelsAtOnce, count);
        Formula::Variables values = GivenValues(surface, start, end);
        const Formula::Values points = values["p"]; // which a formula may replace
        formula.Evaluate(values);
        const Formula::Values& colors = values["color"];
        if (colors.empty()) throw std::runtime_error("nothing is called color");
        for (int i = start; i < end; i++) {
            const auto at = std::size_t(i - start);
            Vec3 color = colors[at];
            if (surface.shape == Shape::Ball) color = DrillHoles(color, points[at]);
            std::uint8_t* pixel = &image.pixels[std::size_t(i) * 4];
            pixel[0] = ToByte(color.x);
            pixel[1] = ToByte(color.y);
            pixel[2] = ToByte(color.z);
        }
    }
    return image;
}

// Each colour covers what is right of its left edge.
void AddPalette(std::istream& colors, Formula& formula) {
    formula.AddLine("color = #000000");
    int place = 0;
    for (std::string color; colors >> color; place++)
        formula.AddLine("color = mix(color, " + color + ", smooth(0, 0.001, 8*u - " + std::to_string(place) +
                        "))");
}

void ReadFile(const std::filesystem::path& path, Surface& surface, Formula& formula);

void ReadLine(const std::string& line, const std::filesystem::path& path, Surface& surface,
              Formula& formula) {
    std::istringstream words(line);
    std::string first, name;
    if (!(words >> first) || first[0] == '#') return;
    if (line.find('=') != line.npos) {
        formula.AddLine(line);
    } else if (first == "ball") {
        surface = {Shape::Ball, 1024, 512, ""};
        words >> surface.holes;
    } else if (first == "round" || first == "flat") {
        surface.shape = first == "round" ? Shape::Round : Shape::Flat;
        words >> surface.width >> surface.height;
    } else if (first == "palette") {
        surface = {Shape::Flat, 64, 8, ""};
        AddPalette(words, formula);
    } else if (first == "include" && words >> name) {
        ReadFile(path.parent_path() / (name + ".part"), surface, formula);
    } else {
        throw std::runtime_error("what is " + line);
    }
}

void ReadFile(const std::filesystem::path& path, Surface& surface, Formula& formula) {
    std::istringstream text(ReadText(path));
    ForEachLine(path, text, [&](const std::string& line) { ReadLine(line, path, surface, formula); });
}

}

int main(int count, char** arguments) {
    return RunProgram("make-texture SOURCE OUTPUT DEPENDENCIES", count, arguments, [&] {
        const std::string source = arguments[1], output = arguments[2], dependencies = arguments[3];
        Surface surface;
        Formula formula;
        ReadFile(source, surface, formula);
        WriteImage(output, Compute(surface, formula));
        WriteDependencies(dependencies, output);
    });
}
