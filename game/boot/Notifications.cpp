/*
 * Sets up push messages at the start and schedules a local reminder that works without a server.
 * Begin starts both. If no push id is saved, AskForIds and OnIdsAvailable call each other in turn
 * until an id comes or the tries run out.
 */
#include "game/boot/Notifications.h"

#include "engine/base/Clock.h"
#include "engine/scene/Task.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/NativeServices.h"
#include "game/core/providers/PushService.h"
#include "game/core/settings/Preferences.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Random.h"

namespace game {

// Lets the device call the player back after some days away. Each start puts that off.
static void PrepareRecall() {
    // 68 * 3600 is 244800 seconds, which is 2 days and 20 hours.
    constexpr std::int64_t kSecondsAway = 68 * 3600;
    // Must come before Notify: it removes the reminder of the last start, and afterwards it would
    // remove the new one.
    NativeNotification::ClearAllNotifications();
    Preferences::pushAuthorization = true; // whether or not the player allows it, which the device knows
    // The player has no name yet: signing in comes later.
    const std::string guest = engine::Format("Guest{0}", 10000 + RandomBelow(89999));
    NativeNotification::Notify({.title = LocalizeKey::Format("push_recall_title", guest),
                                .text = LocalizeKey::Get("push_recall_content"),
                                .fireTime = engine::Clock::WallSeconds() + kSecondsAway,
                                .repeatInterval = kSecondsAway});
}

void Notifications::Begin() {
    PushService& push = PushService::Instance();
    push.AskPermission([](bool accepted) {
        GameLog::Log(std::string("OnPromptForPushNotification ") + (accepted ? "True" : "False"));
    });
    // With a saved id the service isn't asked, so the saved token stays as it is too.
    if (Preferences::pushUserId.Get().empty()) AskForIds();
    push.ClearNotifications();
    push.PauseInAppMessages(true);
    PrepareRecall();
}

void Notifications::AskForIds() {
    PushService::Instance().RequestIds(engine::Guarded(
        this, [this](const std::string& id, const std::string& token) { OnIdsAvailable(id, token); }));
}

void Notifications::OnIdsAvailable(const std::string& playerId, const std::string& pushToken) {
    constexpr int kMostAnswers = 50;
    constexpr double kSecondsBetweenTries = 0.5;
    answers++;
    if (!playerId.empty()) {
        Preferences::pushUserId = playerId;
        Preferences::pushNotificationToken = pushToken;
        GameLog::Log("Push service has given its ids");
        return;
    }
    GameLog::Log("Get null push userId");
    // Answers 1 to 49 without an id each lead to another try, and the 50th ends it. That makes 49
    // pauses of 0.5 seconds, or 24.5 seconds plus the time the answers take.
    if (answers < kMostAnswers) engine::CallAfter(*this, kSecondsBetweenTries, [this] { AskForIds(); });
}

}
