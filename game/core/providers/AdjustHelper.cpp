/*
 * Turns purchases, logins, battles and videos into events for the attribution service. What is
 * told once is remembered in saved settings: TrackOnce keeps a flag, the video steps have
 * preferences, and OnLogin leaves it to an EventDaily. Bound accounts and watched videos go
 * straight to TrackEvent at each call.
 */
#include "game/core/providers/AdjustHelper.h"

#include "engine/base/Log.h"
#include "game/core/providers/Attribution.h"
#include "game/core/settings/Preferences.h"

using engine::Settings::GetInt, engine::Settings::SetInt;

namespace game {

namespace {

// Tokens: the names that the attribution service has for its events.
constexpr const char *kRevenue = "k7w4qa", *kFirstPurchase = "m2r8tx", *kThreeDays = "e4x9gb",
                     *kTutorialDone = "t8k5ma", *kTenBattles = "f1p6wz", *kFacebookBound = "c9m4ty",
                     *kVideo = "u5j2hd", *kFirstVideo = "r7b3nx", *kVideoInAmerica = "w6c2ru",
                     *kThirdVideo = "b5v1zc", *kNinthVideo = "h9d6fe", *kTwentiethVideo = "q3n7ls";

// `savedKey` is the setting that tells whether the event was told before.
void TrackOnce(const char* savedKey, const char* token) {
    if (GetInt(savedKey) == 1) return;
    // The flag is saved before the event is told: if the game stops in between, the event is lost,
    // but it isn't told twice.
    SetInt(savedKey, 1);
    engine::Settings::Save();
    AdjustWrapper::TrackEvent(token);
}

}

void AdjustHelper::OnPurchase(float price) {
    engine::LogInfo("Track event ", kRevenue);
    AttributionService::Instance().TrackRevenue(kRevenue, price, "USD");
    TrackOnce("pay_once", kFirstPurchase);
}

void AdjustHelper::OnLogin() {
    constexpr int kDays = 3;
    // Static, since an event's constructor throws while another has the same token. At the first
    // login, it reads the days that earlier starts have saved.
    static EventDaily login3Day(kThreeDays, kDays);
    login3Day.TriggerEvent();
}

void AdjustHelper::OnFinishTutorial() { TrackOnce("finish_tutorial", kTutorialDone); }

void AdjustHelper::OnBattleFinish() {
    constexpr int kBattlesToTell = 10;
    const int battles = GetInt("battle_finish") + 1;
    SetInt("battle_finish", battles);
    engine::Settings::Save();
    // Equal, not at least: the count goes on to 11 and beyond, and only the tenth battle is told.
    if (battles == kBattlesToTell) TrackEvent(kTenBattles);
}

void AdjustHelper::OnBindFacebook() { TrackEvent(kFacebookBound); }

void AdjustHelper::OnWatchVideo() {
    TrackEvent(kVideo);
    TrackOnce("watch_video", kFirstVideo);
}

// The third, ninth and twentieth video are told, one at a time: if one was left out, a later video tells it.
void AdjustHelper::OnActiviteAdCount() {
    // The highest step comes first, and the loop ends at the one it tells. With 3 and 9 untold,
    // the ninth video tells 9, and the tenth tells 3.
    const struct {
        int videos;
        const Preference<bool>& isTold;
        const char* token;
    } steps[] = {{20, Preferences::ActiviteAdCount20, kTwentiethVideo},
                 {9, Preferences::ActiviteAdCount09, kNinthVideo},
                 {3, Preferences::ActiviteAdCount03, kThirdVideo}};
    const int videos = Preferences::ActiviteAdCount + 1;
    Preferences::ActiviteAdCount = videos;
    for (const auto& step : steps) {
        if (videos < step.videos || step.isTold) continue;
        step.isTold = true;
        return TrackEvent(step.token);
    }
}

void AdjustHelper::OnAmericaAreaWatchAdCount() {
    engine::LogInfo("A player in America has watched a video");
    TrackEvent(kVideoInAmerica);
}

}
