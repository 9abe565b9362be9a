#include "game/ui/guide/SpeechPlace.h"

#include <cmath>
#include <optional>

using namespace engine;

namespace game {

namespace {

constexpr float kArrowWidth = 130, kHostWidth = 160, kHostHeight = 260;

// In the middle of the screen, but on the control's side if that lies beyond it.
float SpeechX(const SpeechSetting& given) {
    constexpr float kGap = 40;
    const float x = given.control.Center().x, width = given.size.x;
    const float over = std::abs(x) - width / 2, room = (given.screen.width - width) / 2;
    return over > 0 ? std::copysign(std::min(over + kGap, room), x) : 0;
}

// On the half of the speech that is away from the control.
float HostX(const SpeechSetting& given) {
    const float x = given.control.Center().x;
    return std::copysign(given.size.x / 4, SpeechX(given) - x);
}

bool IsAboveWanted(const SpeechSetting& given) {
    const Rect &control = given.control, &all = given.screen;
    const float above = all.Max().y - control.Max().y - kHostHeight;
    const float below = control.y - all.y; // there, the host stands beside the arrow
    const bool hasRoom = (given.isAboveAsked ? above : below) >= given.size.y + kArrowRoom;
    return hasRoom ? given.isAboveAsked : above > below;
}

float FootBeside(const SpeechSetting& given, bool isAbove) {
    const Rect& control = given.control;
    return isAbove ? control.Max().y + kArrowRoom : control.y - kArrowRoom - given.size.y;
}

// How far the parts must move up (`side` is 1) or down (-1) to hide no price.
float WayPast(const std::vector<Rect>& prices, const std::vector<Rect>& parts, float side) {
    constexpr float kBeside = 8;
    const auto pastNext = [&](float way) { // past the first price that is hidden then
        for (const Rect& part : parts)
            for (const Rect& price : prices) {
                const float from = part.y + way, to = from + part.height;
                const bool isBeside = part.x >= price.Max().x || price.x >= part.Max().x;
                const bool isApart = from >= price.Max().y || price.y >= to;
                if (isBeside || isApart) continue;
                return way + (side > 0 ? price.Max().y + kBeside - from : price.y - kBeside - to);
            }
        return way;
    };
    float way = 0;
    while (pastNext(way) != way) way = pastNext(way);
    return way;
}

struct FreePlace {
    float foot;
    bool isUsual; // no price was in the way
    bool isSeen;  // as a whole
};

// Where no price is hidden on that side. None if the arrow, which can't move, hides one.
std::optional<FreePlace> FindFreePlace(const SpeechSetting& given, bool isAbove) {
    const Rect &control = given.control, &all = given.screen;
    const Vec2 size = given.size;
    const float side = isAbove ? 1.f : -1.f, foot = FootBeside(given, isAbove);
    const float x = control.Center().x, speechX = SpeechX(given);
    const Rect arrow{x - kArrowWidth / 2, isAbove ? foot - kArrowRoom : foot + size.y, kArrowWidth,
                     kArrowRoom};
    const Rect text{speechX - size.x / 2, foot, size.x, size.y};
    const Rect host{speechX + HostX(given) - kHostWidth / 2, foot + size.y, kHostWidth,
                    kHostHeight + kHostSinks};
    if (WayPast(given.prices, {arrow}, side) != 0) return {};

    const float way = WayPast(given.prices, {text, host}, side);
    const float top = foot + way + size.y + kHostHeight + kHostSinks;
    const bool isSeen = foot + way >= all.y && top <= all.Max().y;
    return FreePlace{foot + way, way == 0, isSeen};
}

}

SpeechPlace PlaceSpeech(const SpeechSetting& given) {
    const bool isAboveWanted = IsAboveWanted(given);
    const std::optional<FreePlace> wanted = FindFreePlace(given, isAboveWanted);
    const std::optional<FreePlace> other = FindFreePlace(given, !isAboveWanted);
    const bool takesWanted = wanted && (wanted->isSeen || wanted->isUsual);
    const bool takesOther = !takesWanted && other && other->isSeen;
    const bool isAbove = takesOther ? !isAboveWanted : isAboveWanted;
    float foot = FootBeside(given, isAbove);
    if (takesWanted) foot = wanted->foot;
    if (takesOther) foot = other->foot;
    return {.x = SpeechX(given), .foot = foot, .hostX = HostX(given), .isAbove = isAbove};
}

}
