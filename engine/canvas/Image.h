// Draws a sprite or a texture. Sprites with fixed edges stretch between them.
#pragma once
#include "engine/assets/Assets.h"
#include "engine/canvas/Graphic.h"

namespace engine {

class Texture;

enum class FillFrom { Left, Right, Bottom, Top, Around };
std::span<const char* const> NamesOf(FillFrom);

class Image final : public Graphic {
public:
    // Without a sprite it is a plain area of its colour. A size that is still 0 when the image is first shown
    // becomes that of the sprite, in proportion.
    const std::string& SpriteName() const { return sprite; }
    void SetSprite(std::string_view name);
    void SetSprite(const Assets::Sprite& picture);
    // Shows a texture in place of the sprite; null removes it. `part`: 0..1, from the top left.
    void SetTexture(std::shared_ptr<Texture> picture, const Rect& part = {0, 0, 1, 1});

    float fill = 1; // the part of the picture that is seen
    FillFrom fillFrom = FillFrom::Left;
    Vec2 arc{0, 360};     // Around: where it begins, clockwise from the top, and how far it can run
    bool flipped = false; // left to right
    bool whole = false;   // keeps its proportions inside the rectangle
    bool covers = false;  // keeps them too, and cuts off what lies outside: backgrounds
    float shine = 0;      // 0..1: where a band of light passes over
    float shineWidth = 0.3f;

    COMPONENT_FIELDS()
    void OnAwake() override;
    void Draw(Painter& painter) override;
    float Preferred(int axis) override;

private:
    void DrawAround(Painter& painter, const Rect& place) const;
    float ShineAt(Vec2 part) const;

    std::string sprite;
    Rect uv{0, 0, 1, 1};
    Vec2 size;
    Assets::Border slice;
    std::string source; // of the texture, until the first drawing
    std::shared_ptr<Texture> texture;
};

}
