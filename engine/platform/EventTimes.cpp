#include "engine/platform/EventTimes.h"

#include "engine/base/Clock.h"

#include <SDL_syswm.h>

namespace engine {

namespace {

// When the display's event that SDL translates now was made: milliseconds by the display's clock. 0 when it
// has no such time, as on other threads.
thread_local Uint32 currentStamp = 0;

#ifdef SDL_VIDEO_DRIVER_X11
Uint32 StampOf(const XEvent& event) {
    switch (event.type) {
    case KeyPress:
    case KeyRelease:
        return Uint32(event.xkey.time);
    case ButtonPress:
    case ButtonRelease:
        return Uint32(event.xbutton.time);
    case MotionNotify:
        return Uint32(event.xmotion.time);
    default:
        return 0;
    }
}
#endif

// Called for each event while it is fetched, and gives it its stamp. The display's own event comes just
// before those that SDL makes of it, and isn't kept.
int StampEvent(void*, SDL_Event* event) {
    if (event->type == SDL_SYSWMEVENT) {
#ifdef SDL_VIDEO_DRIVER_X11
        const SDL_SysWMmsg& message = *event->syswm.msg;
        if (message.subsystem == SDL_SYSWM_X11) currentStamp = StampOf(message.msg.x11.event);
#endif
        return 0;
    }
    const bool isFinger = event->type >= SDL_FINGERDOWN && event->type <= SDL_FINGERMOTION;
    event->common.timestamp = isFinger ? 0 : currentStamp; // those of fingers come before the display's
    return 1;
}

}

EventTimes::EventTimes() : polled(Clock::RealTime()) {
    std::vector<SDL_Event> earlier; // a new filter drops them, such as a click that closes the window
    for (SDL_Event event; SDL_PollEvent(&event);) earlier.push_back(event);
    SDL_SetEventFilter(StampEvent, nullptr);
    for (SDL_Event& event : earlier) SDL_PushEvent(&event);
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
}

EventTimes::~EventTimes() {
    SDL_EventState(SDL_SYSWMEVENT, SDL_DISABLE);
    SDL_SetEventFilter(nullptr, nullptr);
}

std::vector<EventTimes::Event> EventTimes::Poll() {
    currentStamp = 0; // an input method's events come without the display's
    std::vector<Event> events;
    for (SDL_Event event; SDL_PollEvent(&event);) events.push_back({event, 0});
    const double now = Clock::RealTime();
    // The last one first: it shows best how the clocks stand.
    for (std::size_t i = events.size(); i-- > 0;) {
        const Uint32 stamp = events[i].event.common.timestamp;
        // Those without a stamp are spread evenly over the time since the last call.
        const double evenly = polled + (now - polled) * double(i + 1) / double(events.size());
        events[i].at = stamp == 0 ? evenly : TimeOf(stamp, now);
    }
    polled = now;
    return events;
}

double EventTimes::TimeOf(Uint32 stamp, double now) {
    constexpr double kLongestWay = 0.1; // seconds that an event may take to come here
    const double seconds = double(stamp) / 1000;
    const double at = seconds + ahead;
    const bool isPossible = at <= now && at > polled - kLongestWay;
    if (isPossible) return at;
    ahead = now - seconds; // at first, and after one of the clocks has stood still or begun anew
    return now;
}

}
