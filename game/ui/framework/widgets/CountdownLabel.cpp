#include "game/ui/framework/widgets/CountdownLabel.h"

#include "engine/base/Log.h"
#include "engine/canvas/Text.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Times.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(CountdownLabel)
DEFINE_FIELDS(CountdownLabel, format, key)

std::span<const char* const> NamesOf(CountdownFormat) {
    static const char* const names[] = {"short", "long", "clock"};
    return names;
}

std::string FormatCountdown(CountdownFormat format, double seconds) {
    const auto whole = std::int64_t(std::ceil(std::max(0., seconds)));
    if (format == CountdownFormat::Long) return Util::SecondsToTimeString(int(whole));
    if (format == CountdownFormat::Short)
        return whole > 0 ? GameUtil::GetDurationString(whole) : "0" + LocalizeKey::second();
    const std::int64_t hours = whole / 3600, minutes = whole / 60 % 60;
    if (hours >= 24) return GameUtil::GetDurationString(hours * 3600); // without the minutes
    const auto twoDigits = [](std::int64_t number) { return std::to_string(100 + number).substr(1); };
    return Concat(twoDigits(hours), ":", twoDigits(minutes), ":", twoDigits(whole % 60));
}

void CountdownLabel::CountDown(Countdown to) {
    end = to;
    wasOverAtStart = to.IsOver();
    Show();
}

void CountdownLabel::Stop() { end.reset(); }

double CountdownLabel::Left() const { return end ? std::max(0., end->Left()) : 0; }

void CountdownLabel::OnUpdate() {
    constexpr double kPause = 3; // seconds
    if (!end) return;
    if (std::int64_t(std::ceil(Left())) != shownSeconds) Show();
    const bool mustPause = wasOverAtStart && !pauseAfterEnd.IsOver();
    if (Left() > 0 || mustPause) return;
    pauseAfterEnd = Countdown(kPause);
    end.reset();
    ended.Raise();
}

void CountdownLabel::Show() {
    shownSeconds = std::int64_t(std::ceil(Left()));
    const std::string time = FormatCountdown(format, Left());
    Owner().Need<Text>().SetText(key.empty() ? time : LocalizeKey::Format(key, time));
}

}
