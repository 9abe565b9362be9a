// make-texture SOURCE OUTPUT DEPENDENCIES: computes a texture from formulas (see Formula.h). The last value
// called `color` counts.
//   ball DIRECTION        a bowling ball of 1024 by 512, its finger holes towards x, -x, y, z or -z
//   round WIDTH HEIGHT    a turned body: a pin, a cup
//   flat WIDTH HEIGHT     a plane
//   palette #rrggbb...    eight plain colours side by side, for meshes with `paint`
//   include NAME          the lines of NAME.part beside it
// Given to the formulas: u and v, 0 to 1, v upwards; p (its parts x, y, z), a point on the unit ball, on a
// unit cylinder four high, or u, v, 0.
#include "tools/assetbuild/Drawing.h"
#include "tools/assetbuild/Formula.h"

#include <cmath>
#include <filesystem>
#include <iostream>
#include <sstream>

using engine::Vec3;

namespace {

struct Surface {
    std::string kind;
    int width = 0, height = 0;
    std::string holes;

    Vec3 Point(float u, float v) const;
};

// The point of a unit ball that shows this place of its texture.
Vec3 OnBall(float u, float v) {
    float around = u * 2 * engine::kPi, up = (v - 0.5f) * engine::kPi;
    return {std::cos(up) * std::cos(around), std::sin(up), std::cos(up) * std::sin(around)};
}

// The pattern is made with its holes towards x; turns the asked direction there.
Vec3 Turn(Vec3 p, const std::string& holes) {
    if (holes == "x") return p;
    if (holes == "-x") return {-p.x, p.y, -p.z};
    if (holes == "z") return {p.z, p.y, -p.x};
    if (holes == "-z") return {-p.z, p.y, p.x};
    if (holes == "y") return {p.y, -p.x, p.z};
    throw std::runtime_error("no direction " + holes);
}

Vec3 Surface::Point(float u, float v) const {
    if (kind == "ball") return Turn(OnBall(u, v), holes);
    if (kind == "round") return {std::cos(u * 2 * engine::kPi), 4 * v, std::sin(u * 2 * engine::kPi)};
    return {u, v, 0};
}

float Between(float from, float to, float x) { return engine::Clamp01((x - from) / (to - from)); }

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
        color *= engine::Lerp(0.72f, 1, Between(hole.radius, hole.radius + 0.02f, distance)); // worn rim
        color = Lerp(Vec3{0.015f, 0.015f, 0.015f}, color,
                     Between(hole.radius - 0.008f, hole.radius + 0.004f, distance));
    }
    return color;
}

engine::ImageData Compute(const Surface& surface, const Formula& formula) {
    constexpr int kBlock = 256; // few enough to stay in the cache
    int count = surface.width * surface.height;
    engine::ImageData image{surface.width, surface.height,
                            std::vector<std::uint8_t>(std::size_t(count) * 4, 255)};
    for (int start = 0; start < count; start += kBlock) {
        Formula::Variables values;
        int end = std::min(start + kBlock, count);
        for (int i = start; i < end; i++) {
            float u = (float(i % surface.width) + 0.5f) / float(surface.width);
            float v = 1 - (float(i / surface.width) + 0.5f) / float(surface.height);
            Vec3 p = surface.Point(u, v);
            values["p"].push_back(p);
            values["x"].push_back({p.x, p.x, p.x});
            values["y"].push_back({p.y, p.y, p.y});
            values["z"].push_back({p.z, p.z, p.z});
            values["u"].push_back({u, u, u});
            values["v"].push_back({v, v, v});
        }
        formula.Evaluate(values);
        const Formula::Values& colors = values["color"];
        if (colors.empty()) throw std::runtime_error("nothing is called color");
        for (int i = start; i < end; i++) {
            Vec3 color = colors[std::size_t(i - start)];
            if (surface.kind == "ball") color = DrillHoles(color, values["p"][std::size_t(i - start)]);
            std::uint8_t* pixel = &image.pixels[std::size_t(i) * 4];
            pixel[0] = std::uint8_t(engine::Clamp01(color.x) * 255 + 0.5f);
            pixel[1] = std::uint8_t(engine::Clamp01(color.y) * 255 + 0.5f);
            pixel[2] = std::uint8_t(engine::Clamp01(color.z) * 255 + 0.5f);
        }
    }
    return image;
}

void Read(const std::filesystem::path& path, Surface& surface, Formula& formula) {
    std::istringstream text(ReadText(path));
    int number = 0;
    for (std::string line; std::getline(text, line);) {
        number++;
        std::istringstream words(line);
        std::string first, name;
        if (!(words >> first) || first[0] == '#') continue;
        if (line.find('=') != line.npos) {
            try {
                formula.Add(line);
            } catch (const std::runtime_error& error) {
                throw std::runtime_error(path.filename().string() + ':' + std::to_string(number) + ": " +
                                         error.what());
            }
        } else if (first == "ball") {
            surface = {first, 1024, 512};
            words >> surface.holes;
        } else if (first == "round" || first == "flat") {
            surface.kind = first;
            words >> surface.width >> surface.height;
        } else if (first == "palette") {
            surface = {"flat", 64, 8, ""};
            formula.Add("color = #000000");
            int place = 0;
            for (std::string color; words >> color; place++)
                formula.Add("color = mix(color, " + color + ", smooth(0, 0.001, 8*u - " +
                            std::to_string(place) + "))");
        } else if (first == "include" && words >> name) {
            Read(path.parent_path() / (name + ".part"), surface, formula);
        } else {
            throw std::runtime_error(path.filename().string() + ':' + std::to_string(number) + ": what is " +
                                     line);
        }
    }
}

}

int main(int, char** arguments) try {
    Surface surface;
    Formula formula;
    Read(arguments[1], surface, formula);
    WriteImage(arguments[2], Compute(surface, formula));
    WriteDependencies(arguments[3], arguments[2]);
} catch (const std::exception& error) {
    std::cerr << arguments[1] << ": " << error.what() << '\n';
    return 1;
}
