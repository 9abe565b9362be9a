// How good a ball is: for each attribute a bar, and in it what the next level adds and how far the top level
// reaches. Both parts have their looks in theme.xml.
#pragma once
#include "common/rules/BallAttributes.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "engine/tween/Tween.h"
#include "game/ui/framework/View.h"

#include <array>

namespace game {

struct AttributeValue {
    int now = 0, add = 0, top = 0; // points: with the next level and at the highest
    int lowest = 0, highest = 0;   // the ends of the scale
    float Share(int points) const; // of the scale, 0..1; 1 when the scale has no length
    AttributeValue AtTop() const { return {top, 0, top, lowest, highest}; }
    AttributeValue WithoutNext() const { return {now, 0, top, lowest, highest}; }
};
std::array<AttributeValue, 4> AttributesOf(const EquipAttributeInfo& info); // weight, speed, size, trail

class EquipAttributeSliderView final : public View {
public:
    void Show(const AttributeValue& value);
    engine::Tween Grow(const AttributeValue& value); // animates the bar to these values
    void Flash();

private:
    Part<engine::Slider> attrMaxSlider{this, "top"}, attrAddSlider{this, "next"}, baseSlider{this, "now"};
    Part<engine::Image> flow{this, "now/fill"};
    Part<> spark{this, "spark"}, gain{this, "gain"};
    Part<engine::Text> baseValTxt{this, "value"}, attrAddTxt{this, "gain"};
};

class AttributeBars final : public View {
public:
    enum class EShown { Now, WithNext, Top };
    void Show(const EquipAttributeInfo& info, EShown shown);
    engine::Task Grow(EquipAttributeInfo info); // to the next level, and flashes

private:
    using Bar = Part<EquipAttributeSliderView>;
    Bar bars[4]{{this, "weight"}, {this, "speed"}, {this, "size"}, {this, "trail"}};
};

}
