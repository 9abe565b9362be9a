// Quads for tests of drawing, in a space where y goes down.
#pragma once
#include "engine/render/Batch.h"

// The corners of a quad that Batch::Quads has made room for.
inline void PlaceCorners(engine::BatchVertex* corner, const engine::Rect& place,
                         const engine::Rect& uv = {0, 0, 1, 1}) {
    for (const engine::Vec2 part : {engine::Vec2{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
        corner->position = {place.x + part.x * place.width, place.y + part.y * place.height, 0};
        corner->uv = {uv.x + part.x * uv.width, uv.y + part.y * uv.height};
        corner++;
    }
}

inline void AddQuad(engine::Batch& batch, engine::Texture* texture, const engine::Rect& place,
                    const engine::Rect& uv, const engine::Color& color) {
    engine::BatchVertex* corners = batch.Quads(texture, 1);
    PlaceCorners(corners, place, uv);
    for (int i = 0; i < 4; i++) corners[i].color = engine::PackColor(color);
}
