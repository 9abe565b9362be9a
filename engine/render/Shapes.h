// Meshes made in code: simple ones, and what a lathe makes, such as bowling pins. Lengths are metres.
// Textures run from the top left corner, as in pictures.
#pragma once
#include "engine/render/MeshData.h"

#include <span>

namespace engine {

// Turns a profile of points (radius, height), not all the same, about the y axis, from the bottom up. It is
// smooth where a point stands once, and has an edge where it stands twice. u runs around, v downwards.
MeshData Lathe(std::span<const Vec2> profile, int segments);
// The direction outwards at one of its points, of length 1.
Vec2 ProfileNormal(std::span<const Vec2> profile, int point);
// Points on a smooth curve through these, of which there is one at least, with `steps` from each to the next.
std::vector<Vec2> SmoothProfile(std::span<const Vec2> points, int steps);
MeshData Sphere(float radius, int segments = 48);
// u and v count metres of the surface, so that a texture keeps its scale.
MeshData Box(Vec3 low, Vec3 high);
// Flat, lying on the floor and facing up, one by one about its centre.
MeshData FloorQuad();
// Upright, one by one about its centre, facing back towards -z as the player sees it.
MeshData WallQuad();
void Append(MeshData& mesh, const MeshData& other, Vec3 offset = {});

}
