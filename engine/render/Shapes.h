// Meshes made in code. Textures run from the top left corner, as in pictures.
#pragma once
#include "engine/render/MeshData.h"

#include <span>

namespace engine {

// Turns a profile of (radius, height) about the y axis, from the bottom to the top. Sharp edges are made by
// repeating a point. u runs around, v down from the top.
MeshData Lathe(std::span<const Vec2> profile, int segments);
// To the right of a profile's way at one of its points; a repeated point is an edge.
Vec2 ProfileNormal(std::span<const Vec2> profile, int point);
// Points on a smooth curve through `points`, `steps` for each span.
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
