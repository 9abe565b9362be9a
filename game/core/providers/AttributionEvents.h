// Tells the attribution service of events, which have tokens as names. Some are told once for each
// installation, when the player has done something often enough: those are the classes below. They keep
// count in the settings, each in its own form, which has to stay readable.
#pragma once
#include "game/core/util/Times.h"

#include <string>
#include <vector>

namespace game {

class AdjustWrapper {
public:
    static void TrackEvent(const std::string& token); // an empty one is ignored

    static constexpr int kDaySeconds = 24 * 3600;
    static int Today() { return int(Util::GetCurrentTimeOffset() / kDaySeconds); } // local days since 1970

    class AdjustEventBase {
    public:
        explicit AdjustEventBase(const std::string& token); // throws if it is empty, or another one has it
        AdjustEventBase(const AdjustEventBase&) = delete;
        virtual ~AdjustEventBase();
        const std::string& eventToken() const { return m_eventToken; }
        bool IsTrackedEvent() const; // whether it was told, in this start or an earlier one
        void TrackAdjustEvent();     // tells it, unless it was told

    private:
        std::string m_eventToken;
    };

    // Told when TriggerEvent was called on so many days, one after the other.
    class EventDaily : public AdjustEventBase {
    public:
        EventDaily(const std::string& token, int days);
        void TriggerEvent(int today = Today());

    private:
        std::string SlotKey(int index) const;
        int days;
        std::vector<int> dayList; // those so far, the oldest first
    };

    // Told when TriggerEvent was called so many times within some days.
    class EventWithinDays : public AdjustEventBase {
    public:
        EventWithinDays(const std::string& token, int days, int times);
        void TriggerEvent(std::int64_t localSeconds = Util::GetCurrentTimeOffset());

    private:
        std::string SlotKey(int index) const;
        int days, times;
        std::vector<std::int64_t> recordDateList; // of the calls that still count, in ticks
    };

    // Told when `initValue`, and all that Accumulate was given within some days, reach the goal together.
    class EventAccumulateWithinDays : public AdjustEventBase {
    public:
        EventAccumulateWithinDays(const std::string& token, int days, int goalValue, int initValue);
        void Accumulate(int accumulation, int today = Today());
        int currentValue() const;

    private:
        struct DayAccumulation {
            int day = 0, accumulation = 0;
        };
        std::string Key(const char* what) const { return eventToken() + what; }
        void Store() const;

        int days, goalValue, initValue;
        std::vector<DayAccumulation> accumulationList; // the oldest first
    };
};

}
