#include "game/core/util/TextLabel.h"

#include "engine/base/Text.h"

namespace game {

engine::Tween DoNumber(engine::Text& text, int from, int to, float duration) {
    // The tween runs from 0 to 1, not from number to number: a float can't hold every whole number.
    return engine::Tween::Number(text, 0, 1, duration, [&text, from, to](float part) {
        text.SetText(std::to_string(std::int64_t(std::lerp(double(from), double(to), double(part)))));
    });
}

engine::Tween DoNumber(engine::Text& text, int to, float duration) {
    return DoNumber(text, engine::ParseNumber<int>(text.Shown()).value_or(0), to, duration);
}

}
