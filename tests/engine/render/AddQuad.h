// Quads for tests of drawing, in a space where y goes down.
#pragma once
#include "engine/render/Batch.h"

// The space of a picture of so many pixels.
inline engine::Matrix PixelsOf(int width, int height) {
    return {{2 / float(width), 0, 0, 0, 0, -2 / float(height), 0, 0, 0, 0, 1, 0, -1, 1, 0, 1}};
}

// The corners of a quad that Batch::Quads has made room for. `uv` is the part of the texture that it shows.
inline void PlaceCorners(engine::BatchVertex* corner, const engine::Rect& place,
                         const engine::Rect& uv = {0, 0, 1, 1}) {
    for (const engine::Vec2 part : {engine::Vec2{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
        corner->position = {place.x + part.x * place.width, place.y + part.y * place.height, 0};
        corner->uv = {uv.x + part.x * uv.width, uv.y + part.y * uv.height};
        corner++;
    }
}

// Shows all of the texture. Gives the four corners, which can be changed until the next quad.
inline engine::BatchVertex* AddQuad(engine::Batch& batch, engine::Texture* texture, const engine::Rect& place,
                                    const engine::Color& color = {},
                                    engine::BatchVertex::Kind kind = engine::BatchVertex::Picture) {
    engine::BatchVertex* corners = batch.Quads(texture, 1, kind);
    PlaceCorners(corners, place);
    for (int i = 0; i < 4; i++) corners[i].color = engine::PackColor(color);
    return corners;
}
