// Beside a text: shows the time that is left. The clock goes on while nobody sees it.
//
//     <text name="left" style="number"><CountdownLabel format="clock" key="activity_end_in"/></text>
#pragma once
#include "engine/base/Event.h"
#include "engine/scene/Component.h"
#include "game/core/util/Countdown.h"

namespace game {

enum class CountdownFormat {
    Short, // two units: "2d3h"
    Long,  // "1d 2h 3m 4s"
    Clock  // "02:05:09"; from a day on "2d 4h"
};
std::span<const char* const> NamesOf(CountdownFormat);
std::string FormatCountdown(CountdownFormat format, double seconds); // a begun second counts as a whole one

class CountdownLabel final : public engine::Component {
public:
    engine::Event<> ended; // once, when the time is over; at the next frame on which the label is seen

    void CountDown(Countdown to); // of a keeper, or Countdown(seconds); an earlier one is forgotten
    void Stop();                  // keeps the text
    double Left() const;          // in seconds; 0 when none is running

    COMPONENT_FIELDS()
    CountdownFormat format = CountdownFormat::Short;
    void OnUpdate() override;

private:
    void Show();

    std::string key;              // of a text with {0} for the time
    std::optional<Countdown> end; // none: nothing is running, or the end has been told
    std::int64_t shownSeconds = -1;
    // Many windows ask the server when the time has ended. If it answers that none is left, they wait a
    // while.
    bool wasOverAtStart = false;
    Countdown pauseAfterEnd;
};

}
