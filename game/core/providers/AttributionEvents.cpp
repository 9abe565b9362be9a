/*
 * Keeps count in the settings of what the player did until an event is due, then tells the
 * attribution service once. The constructors load what earlier starts have saved. TriggerEvent or
 * Accumulate adds to it, drops what no longer counts, saves, and calls TrackAdjustEvent when
 * enough has come together. That sets a flag under the event's token, after which further calls
 * change nothing.
 */
#include "game/core/providers/AttributionEvents.h"

#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "game/core/log/GameException.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/Attribution.h"

#include <algorithm>

using namespace engine;

namespace game {

namespace {

// What the keys of settings end in, after the event's token.
constexpr const char *IS_FINISH = "_is_finish", *ACCUMULATE_DAY = "_accumulate_day",
                     *ACCUMULATION_DAY_INDEX = "_accumulation_day_index_",
                     *ACCUMULATION = "_accumulation_value_index_";

// A static within a function is there from its first use, before the event that registers is
// complete. So it is destroyed after static events, whose destructors still erase their tokens
// from it.
std::vector<std::string>& TokensInUse() {
    static std::vector<std::string> tokens;
    return tokens;
}

// Times are saved in ticks of 100 nanoseconds since the year 1.
constexpr std::int64_t kTicksPerSecond = 10'000'000, kSecondsBefore1970 = 62'135'596'800;

}

void AdjustWrapper::TrackEvent(const std::string& token) {
    if (!token.empty()) AttributionService::Instance().TrackEvent(token);
}

AdjustWrapper::AdjustEventBase::AdjustEventBase(const std::string& token) : m_eventToken(token) {
    if (token.empty()) throw GameException("Empty adjust event token");
    // The token begins the keys in the settings, so two events with the same one would overwrite
    // each other's count.
    if (std::ranges::count(TokensInUse(), token))
        throw GameException("Duplicated adjust event token " + token);
    TokensInUse().push_back(token);
}

AdjustWrapper::AdjustEventBase::~AdjustEventBase() { std::erase(TokensInUse(), m_eventToken); }

bool AdjustWrapper::AdjustEventBase::IsTrackedEvent() const {
    return Settings::GetInt(m_eventToken + IS_FINISH) > 0;
}

void AdjustWrapper::AdjustEventBase::TrackAdjustEvent() {
    if (IsTrackedEvent()) return;
    // Saved before it is told, so that a stop in between can't lead to a second telling.
    Settings::SetInt(m_eventToken + IS_FINISH, 1);
    Settings::Save();
    LogInfo("Track event ", m_eventToken);
    TrackEvent(m_eventToken);
}

// ---- EventDaily

std::string AdjustWrapper::EventDaily::SlotKey(int index) const {
    return Concat(eventToken(), "_event_day_", index);
}

AdjustWrapper::EventDaily::EventDaily(const std::string& token, int days)
    : AdjustEventBase(token), days(days) {
    for (int i = 0; i < days; i++) {
        const int day = Settings::GetInt(SlotKey(i));
        // TriggerEvent fills unused slots with 0, so the first 0 ends the list.
        if (day == 0) break;
        dayList.push_back(day);
    }
}

void AdjustWrapper::EventDaily::TriggerEvent(int today) {
    if (IsTrackedEvent() || (!dayList.empty() && dayList.back() == today)) return;
    // A gap starts the row anew. With 3 days to reach, calls on days 100, 101 and 103 leave only
    // 103, and it takes 104 and 105 to tell the event.
    if (!dayList.empty() && dayList.back() != today - 1) dayList.clear();
    dayList.push_back(today);
    for (int i = 0; i < days; i++) Settings::SetInt(SlotKey(i), i < int(dayList.size()) ? dayList[i] : 0);
    Settings::Save();
    if (int(dayList.size()) >= days) TrackAdjustEvent();
}

// ---- EventWithinDays

std::string AdjustWrapper::EventWithinDays::SlotKey(int index) const {
    return Concat(eventToken(), "_record_day_", index);
}

AdjustWrapper::EventWithinDays::EventWithinDays(const std::string& token, int days, int times)
    : AdjustEventBase(token), days(days), times(times) {
    for (int i = 0; i < times; i++) {
        // Ticks are saved as text, since they are too large for an int: 1970 begins at
        // 621,355,968,000,000,000. Text that isn't a number ends the list, as 0 does.
        const auto record = ParseNumber<std::int64_t>(Settings::GetString(SlotKey(i)));
        if (record.value_or(0) <= 0) break;
        recordDateList.push_back(*record);
    }
}

void AdjustWrapper::EventWithinDays::TriggerEvent(std::int64_t localSeconds) {
    if (IsTrackedEvent()) return;
    const std::int64_t now = (localSeconds + kSecondsBefore1970) * kTicksPerSecond;
    std::erase_if(recordDateList, [&](std::int64_t record) { // by whole days
        // The division rounds down: with 7 days, a call from 7 days and 23 hours ago still counts,
        // and one from 8 days ago is dropped.
        return (now - record) / (kTicksPerSecond * kDaySeconds) > days;
    });
    recordDateList.push_back(now);
    for (int i = 0; i < times; i++)
        Settings::SetString(SlotKey(i),
                            std::to_string(i < int(recordDateList.size()) ? recordDateList[i] : 0));
    Settings::Save();
    if (int(recordDateList.size()) >= times) TrackAdjustEvent();
}

// ---- EventAccumulateWithinDays

AdjustWrapper::EventAccumulateWithinDays::EventAccumulateWithinDays(const std::string& token, int days,
                                                                    int goalValue, int initValue)
    : AdjustEventBase(token), days(days), goalValue(goalValue), initValue(initValue) {
    const int count = Settings::GetInt(Key(ACCUMULATE_DAY));
    for (int i = 0; i < std::min(count, days); i++)
        accumulationList.push_back({Settings::GetInt(Concat(Key(ACCUMULATION_DAY_INDEX), i)),
                                    Settings::GetInt(Concat(Key(ACCUMULATION), i))});
}

int AdjustWrapper::EventAccumulateWithinDays::currentValue() const {
    int value = initValue;
    for (const DayAccumulation& day : accumulationList) value += day.accumulation;
    return value;
}

void AdjustWrapper::EventAccumulateWithinDays::Store() const {
    // The count tells the constructor how many pairs to read. Pairs behind it, left from a longer
    // list, stay in the settings and are ignored.
    Settings::SetInt(Key(ACCUMULATE_DAY), int(accumulationList.size()));
    for (int i = 0; i < int(accumulationList.size()); i++) {
        Settings::SetInt(Concat(Key(ACCUMULATION_DAY_INDEX), i), accumulationList[i].day);
        Settings::SetInt(Concat(Key(ACCUMULATION), i), accumulationList[i].accumulation);
    }
    Settings::Save();
}

void AdjustWrapper::EventAccumulateWithinDays::Accumulate(int accumulation, int today) {
    if (IsTrackedEvent()) return;
    // A further call on the same day adds to that day's entry.
    if (accumulationList.empty() || accumulationList.back().day != today) accumulationList.push_back({today});
    accumulationList.back().accumulation += accumulation;
    // Today is one of the days: with 3, day 100 still counts on day 102 and goes on day 103.
    std::erase_if(accumulationList, [&](const DayAccumulation& each) { return today - each.day >= days; });
    Store();
    if (currentValue() >= goalValue) TrackAdjustEvent();
}

}
