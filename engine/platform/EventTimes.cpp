#include "engine/platform/EventTimes.h"

#include "engine/base/Clock.h"

#include <SDL_syswm.h>

namespace engine {

namespace {

// Of the display's event that is being translated; 0 when it has none, as on other threads.
thread_local Uint32 stamp = 0;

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

// Called for each event while it is fetched. The display's own one comes just before those made of it.
int Stamp(void*, SDL_Event* event) {
    if (event->type == SDL_SYSWMEVENT) {
#ifdef SDL_VIDEO_DRIVER_X11
        const SDL_SysWMmsg& message = *event->syswm.msg;
        if (message.subsystem == SDL_SYSWM_X11) stamp = StampOf(message.msg.x11.event);
#endif
        return 0;
    }
    const bool isFinger = event->type >= SDL_FINGERDOWN && event->type <= SDL_FINGERMOTION; // comes before it
    event->common.timestamp = isFinger ? 0 : stamp;
    return 1;
}

}

EventTimes::EventTimes() : polled(Clock::RealTime()) {
    std::vector<SDL_Event> earlier; // SDL would forget them, such as a click that closes the window
    for (SDL_Event event; SDL_PollEvent(&event);) earlier.push_back(event);
    SDL_SetEventFilter(Stamp, nullptr);
    for (SDL_Event& event : earlier) SDL_PushEvent(&event);
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
}

EventTimes::~EventTimes() {
    SDL_EventState(SDL_SYSWMEVENT, SDL_DISABLE);
    SDL_SetEventFilter(nullptr, nullptr);
}

std::vector<EventTimes::Event> EventTimes::Poll() {
    stamp = 0; // an input method's events come without the display's
    std::vector<Event> events;
    for (SDL_Event event; SDL_PollEvent(&event);) events.push_back({event, 0});
    const double now = Clock::RealTime();
    // The last one shows best how the clocks stand.
    for (std::size_t i = events.size(); i-- > 0;)
        events[i].at = TimeOf(events[i].event.common.timestamp, now);
    for (std::size_t i = 0; i < events.size(); i++) // without a time of their own: spread evenly
        if (events[i].event.common.timestamp == 0)
            events[i].at = polled + (now - polled) * double(i + 1) / double(events.size());
    polled = now;
    return events;
}

double EventTimes::TimeOf(Uint32 made, double now) {
    constexpr double kLate = 0.1; // on their way
    const double seconds = double(made) / 1000;
    const double at = seconds + ahead;
    if (made == 0 || (at <= now && at > polled - kLate)) return at;
    ahead = now - seconds; // at first, and after one of them has stood still or begun anew
    return now;
}

}
