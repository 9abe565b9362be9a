// Draws a picture on the canvas: a sprite of the game's assets, or any texture. Without either it is a plain
// area of its colour. A sprite may have edges that keep their size (see Assets::Sprite); only what lies
// between them stretches.
#pragma once
#include "engine/assets/Assets.h"
#include "engine/canvas/Graphic.h"

namespace engine {

class Texture;

enum class FillFrom { Left, Around };
std::span<const char* const> NamesOf(FillFrom);

class Image final : public Graphic {
public:
    // Empty unless the sprite was set by its name.
    const std::string& SpriteName() const { return spriteName; }
    void SetSprite(std::string_view name); // the name that it has changes nothing, also when it is empty
    void SetSprite(const Assets::Sprite& picture);
    // In place of the sprite; null removes both. `part`: of the texture, 0..1 from its top left corner.
    void SetTexture(std::shared_ptr<Texture> picture, const Rect& part = {0, 0, 1, 1});

    float fill = 1;                     // the part of the picture that is seen, for bars and clocks
    FillFrom fillFrom = FillFrom::Left; // Around shows a plain picture, without edges, `flipped` and `shine`
    Vec2 arc{0, 360}; // degrees, for Around: where the fill begins, clockwise from the top, and its length
    bool flipped = false; // left to right
    bool whole = false;   // the picture keeps its proportions, and all of it is seen inside the rectangle
    // It keeps them too, but fills the rectangle, which cuts off the rest unless Around. Beats `whole`.
    bool covers = false;
    float shine = 0; // from 0 to 1, a band of light passes over the picture

    COMPONENT_FIELDS()
    void OnAwake() override; // a size that is still 0 becomes that of the sprite, in proportion
    void Draw(Painter& painter) override;
    float Preferred(int axis) override;

private:
    struct Placed { // the picture, in the object's units
        Rect place;
        Vec2 from, to; // what is seen of it, from its top left corner
    };
    Placed PlacePicture() const;
    float EdgeScale(const Rect& place) const;
    void DrawAround(Painter& painter, const Rect& place) const;
    float ShineAt(Vec2 part) const;

    std::string spriteName;
    Assets::Sprite sprite;            // or what SetTexture shows, without an image
    std::shared_ptr<Texture> texture; // made of the sprite's image when it is first drawn
};

}
