// Events of the attribution service, and rules for those that are told once, when players have done something
// often enough. How far they are survives restarts.
#pragma once
#include "game/core/util/Util.h"

#include <string>
#include <vector>

namespace game {

class AdjustWrapper {
public:
    static void TrackEvent(const std::string& token); // not for an empty one

    static constexpr int kDaySeconds = 24 * 3600;
    static int Today() { return int(Util::GetCurrentTimeOffset() / kDaySeconds); } // local days since 1970

    class AdjustEventBase {
    public:
        explicit AdjustEventBase(const std::string& token); // throws for an empty one, or one in use
        AdjustEventBase(const AdjustEventBase&) = delete;
        virtual ~AdjustEventBase();
        const std::string& eventToken() const { return m_eventToken; }
        bool IsTrackedEvent() const;
        void TrackAdjustEvent(); // once

    private:
        std::string m_eventToken;
    };

    // On so many days, one after the other.
    class EventDaily : public AdjustEventBase {
    public:
        EventDaily(const std::string& token, int days);
        void TriggerEvent(int today = Today());

    private:
        std::string SlotKey(int index) const;
        int days;
        std::vector<int> dayList; // the oldest first
    };

    // So many times within some days.
    class EventWithinDays : public AdjustEventBase {
    public:
        EventWithinDays(const std::string& token, int days, int times);
        void TriggerEvent(std::int64_t localSeconds = Util::GetCurrentTimeOffset());

    private:
        std::string SlotKey(int index) const;
        int days, times;
        std::vector<std::int64_t> recordDateList; // in ticks
    };

    // So much within some days.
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
