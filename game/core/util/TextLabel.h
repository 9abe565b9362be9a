// Numbers that count up or down in a text, until it is destroyed. The duration is in seconds.
#pragma once
#include "engine/canvas/Text.h"
#include "engine/tween/Tween.h"

namespace game {

engine::Tween DoNumber(engine::Text& text, int from, int to, float duration);
engine::Tween DoNumber(engine::Text& text, int to, float duration); // from the number that the text shows

}
