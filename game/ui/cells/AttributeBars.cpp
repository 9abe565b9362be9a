#include "game/ui/cells/AttributeBars.h"

#include "common/tables/GlobalConfigData.h"
#include "game/data/GameDataHub.h"
#include "game/ui/framework/transition/Restart.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(EquipAttributeSliderView)
REGISTER_COMPONENT(AttributeBars)

namespace {

constexpr float kGrowSeconds = 0.35f;

std::string Gain(int points) { return points > 0 ? Concat("+", points) : ""; }

void SetAtOnce(Slider& slider, float share) {
    Tween::KillAll(slider);
    slider.Set(share);
}

}

float AttributeValue::Share(int points) const {
    return highest > lowest ? Clamp01(float(points - lowest) / float(highest - lowest)) : 1;
}

std::array<AttributeValue, 4> AttributesOf(const EquipAttributeInfo& info) {
    const auto* global = FindRow<GlobalConfigData>(0);
    const GlobalConfigData scale = global ? *global : GlobalConfigData{};
    const int club = info.clubBonus;
    return {{{info.weight, info.curWeightAdd, info.maxWeight + club, scale.minWeight, scale.maxWeight},
             {info.speed, info.curSpeedAdd, info.maxSpeed + club, scale.minSpeed, scale.maxSpeed},
             {info.size, info.curSizeAdd, info.maxSize + club, scale.minSize, scale.maxSize},
             {info.trail, info.curTrailAdd, info.maxTrail + club, scale.minTrail, scale.maxTrail}}};
}

void EquipAttributeSliderView::Show(const AttributeValue& value) {
    spark->SetActive(false);
    flow->shine = 0;
    Tween::KillAll(*flow);
    Tween::KillAll(*baseValTxt);
    Tween::KillAll(*attrAddTxt);
    SetAtOnce(*attrMaxSlider, value.Share(value.top));
    SetAtOnce(*attrAddSlider, value.add > 0 ? value.Share(value.now + value.add) : 0);
    SetAtOnce(*baseSlider, value.Share(value.now));
    baseValTxt->SetText(std::to_string(value.now));
    attrAddTxt->SetText(Gain(value.add));
    gain->SetActive(value.add > 0);
}

Tween EquipAttributeSliderView::Grow(const AttributeValue& value) {
    Tween::Number(*flow, 0, 1, kGrowSeconds, [image = Handle<Image>(*flow)](float way) {
        if (image) image->shine = way;
    });
    Tween::Scramble(*baseValTxt, std::to_string(value.now), kGrowSeconds);
    gain->SetActive(value.add > 0);
    Tween::Scramble(*attrAddTxt, Gain(value.add), kGrowSeconds);
    if (value.add > 0)
        Tween::Slide(*attrAddSlider, value.Share(value.now + value.add), kGrowSeconds);
    else
        SetAtOnce(*attrAddSlider, 0);
    return Tween::Slide(*baseSlider, value.Share(value.now), kGrowSeconds);
}

void EquipAttributeSliderView::Flash() { Restart(*spark); }

void AttributeBars::Show(const EquipAttributeInfo& info, EShown shown) {
    auto values = AttributesOf(info);
    for (std::size_t i = 0; i < values.size(); i++) {
        if (shown == EShown::Top) values[i].now = values[i].top;
        if (shown != EShown::WithNext) values[i].add = 0;
        if (shown == EShown::WithAll) values[i].add = values[i].top - values[i].now;
        bars[i]->Show(values[i]);
    }
}

Task AttributeBars::Grow(EquipAttributeInfo info) {
    const auto values = AttributesOf(info);
    Tween last; // all take the same time
    for (std::size_t i = 0; i < values.size(); i++) last = bars[i]->Grow(values[i]);
    co_await last.Done();
    for (const Bar& bar : bars) bar->Flash();
}

}
