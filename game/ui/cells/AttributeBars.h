// How good a ball is: a bar for each attribute, with what the next level adds and how far the top level
// reaches. Their looks are in theme.xml.
#pragma once
#include "common/rules/BallAttributes.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "engine/tween/Tween.h"
#include "game/ui/framework/View.h"

#include <array>

namespace game {

// One attribute, in points.
struct AttributeValue {
    int now = 0, add = 0, top = 0; // what it is, what the next level adds, and what it is at the top level
    int lowest = 0, highest = 0;   // the ends of the scale
    float Share(int points) const; // of the scale, 0..1; 1 when the scale has no length
};
std::array<AttributeValue, 4> AttributesOf(const EquipAttributeInfo& info); // weight, speed, size, trail

class EquipAttributeSliderView final : public View {
public:
    void Show(const AttributeValue& value);
    engine::Tween Grow(const AttributeValue& value); // moves it to these values
    void Flash();

private:
    Part<engine::Slider> attrMaxSlider{this, "top"}, attrAddSlider{this, "next"}, baseSlider{this, "now"};
    Part<engine::Image> flow{this, "now/fill"};
    Part<> spark{this, "spark"}, gain{this, "gain"};
    Part<engine::Text> baseValTxt{this, "value"}, attrAddTxt{this, "gain"};
};

class AttributeBars final : public View {
public:
    // As it is; with what the next level adds, or all further ones; or as at its top level.
    enum class EShown { Now, WithNext, WithAll, Top };
    void Show(const EquipAttributeInfo& info, EShown shown);
    engine::Task Grow(EquipAttributeInfo info); // moves all bars to these values, then lets them flash

private:
    using Bar = Part<EquipAttributeSliderView>;
    Bar bars[4]{{this, "weight"}, {this, "speed"}, {this, "size"}, {this, "trail"}};
};

}
