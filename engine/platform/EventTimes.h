// The window's events, and when each was made. SDL only knows when it fetched them, which after a slow frame
// is the same moment for all; the display's own events know better. While this exists, no other may.
#pragma once
#include <SDL.h>
#include <vector>

namespace engine {

class EventTimes {
public:
    struct Event {
        SDL_Event event;
        double at; // Clock::RealTime
    };
    EventTimes();
    ~EventTimes();
    EventTimes(const EventTimes&) = delete;
    EventTimes& operator=(const EventTimes&) = delete;

    std::vector<Event> Poll(); // all since the last call

private:
    double TimeOf(Uint32 stamp, double now); // by Clock::RealTime

    double polled = 0; // when Poll was last called
    double ahead = 0;  // how far Clock::RealTime is ahead of the display's clock
};

}
