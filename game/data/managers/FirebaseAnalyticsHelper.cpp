/*
 * Reports purchases, videos and logins to the analytics and keeps the counts behind them in the
 * settings. Send reports an event each time, while SendOnce first checks a mark in the settings
 * that has the event's own name. SendOnce leaves saving to its caller, so each handler saves after
 * its last change.
 */
#include "game/data/managers/FirebaseAnalyticsHelper.h"

#include "common/tables/ShopTables.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "game/core/providers/Analytics.h"
#include "game/data/keepers/UserInfoKeeper.h"

using namespace engine;

namespace game {

namespace {

void Send(const std::string& event) { EventAnalytics::Instance().LogEvent(event); }
// Once for each installation. These events have "user" in their names, since they count players.
void SendOnce(const std::string& event) {
    // Since the name is the key, a renamed event would be sent once more by installations that
    // have already sent it.
    if (Settings::GetInt(event) == 1) return;
    Settings::SetInt(event, 1);
    Send(event);
}

}

void FirebaseAnalyticsHelper::OnPay(const IdentifierData* identifier) {
    if (!identifier) return;
    // The point is left out of the event names: a price of 4.99 gives
    // "iap_event_buycash_499value".
    std::string digits = identifier->price;
    std::erase(digits, '.');
    Send("iap_event_buycash_" + digits + "value");
    Send("iap_event_buycash_allevent");
    SendOnce("iap_user_buycash_" + digits + "value");
    SendOnce("iap_user_buycash_alluser");
    if (const auto price = ParseNumber<float>(identifier->price)) {
        constexpr const char* kTotal = "iap_value_buycash_allvalue";
        // The event carries the running total, not the single payment: 4.99 after 10.00 sends
        // 14.99. A price that isn't a number leaves the total alone.
        const float total = Settings::GetFloat(kTotal) + *price;
        Settings::SetFloat(kTotal, total);
        EventAnalytics::Instance().LogEvent(kTotal, EventAnalytics::Parameter{"allvalue", total});
    }
    Settings::Save();
}

void FirebaseAnalyticsHelper::OnShowVideo() {
    constexpr const char* kCount = "firebase_watch_ad_count";
    Send("ad_event_moti_allevent");
    SendOnce("ad_user_moti_alluser");
    const int count = Settings::GetInt(kCount) + 1;
    Settings::SetInt(kCount, count);
    // The count keeps growing past the limits; SendOnce sees to it that each mark is reported
    // once.
    if (count >= 3) SendOnce("ad_user_moti_3c_user");
    if (count >= 5) SendOnce("ad_user_moti_5c_user");
    Settings::Save();
}

void FirebaseAnalyticsHelper::OnLogin() {
    constexpr const char *kDay = "firebase_login_day", *kStreak = "firebase_continue_login_day";
    const UserInfoKeeper& user = Player();
    EventAnalytics::Instance().SetUserId(user.userId);
    const int before = Settings::GetInt(kDay);
    int streak = Settings::GetInt(kStreak);
    // After a gap, logins on days 4, 5, 6 and 7 give streaks of 0, 1, 2 and 3, so the three-day
    // event is first sent on day 7. Another login on the same day changes nothing here.
    if (user.loginDay == before + 1) {
        streak++;
        if (streak >= 3) Send("ret_event_login_3d_event");
        if (streak >= 7) Send("ret_event_login_7d_event");
    } else if (user.loginDay > before) {
        streak = 0; // as in all figures so far: after a gap, the first day doesn't count
    }
    if (streak >= 3) SendOnce("ret_user_login_3d_user");
    if (streak >= 7) SendOnce("ret_user_login_7d_user");
    Settings::SetInt(kDay, user.loginDay);
    Settings::SetInt(kStreak, streak);
    Settings::Save();
}

}
