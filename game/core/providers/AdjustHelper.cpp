#include "game/core/providers/AdjustHelper.h"

#include "engine/base/Log.h"
#include "game/core/providers/Attribution.h"
#include "game/core/settings/Preferences.h"

using engine::Settings::GetInt, engine::Settings::SetInt;

// Texts such as "k7w4qa" are tokens: the names that the attribution service has for its events.

namespace game {

namespace {

// `savedKey` is the setting that tells whether the event was told before.
void TrackOnce(const char* savedKey, const char* token) {
    if (GetInt(savedKey) == 1) return;
    SetInt(savedKey, 1);
    engine::Settings::Save();
    AdjustWrapper::TrackEvent(token);
}

}

void AdjustHelper::OnPurchase(float price) {
    constexpr const char* kRevenue = "k7w4qa";
    engine::LogInfo("Track event ", kRevenue);
    AttributionService::Instance().TrackRevenue(kRevenue, price, "USD");
    TrackOnce("pay_once", "m2r8tx");
}

void AdjustHelper::OnLogin() {
    constexpr int kDays = 3;
    static EventDaily login3Day("e4x9gb", kDays);
    login3Day.TriggerEvent();
}

void AdjustHelper::OnFinishTutorial() { TrackOnce("finish_tutorial", "t8k5ma"); }

void AdjustHelper::OnBattleFinish() {
    constexpr int kBattlesToTell = 10;
    const int battles = GetInt("battle_finish") + 1;
    SetInt("battle_finish", battles);
    engine::Settings::Save();
    if (battles == kBattlesToTell) TrackEvent("f1p6wz");
}

void AdjustHelper::OnBindFacebook() { TrackEvent("c9m4ty"); }

void AdjustHelper::OnWatchVideo() {
    TrackEvent("u5j2hd");
    TrackOnce("watch_video", "r7b3nx");
}

// The third, ninth and twentieth video are told. Only one of them at a time, and the highest first.
void AdjustHelper::OnActiviteAdCount() {
    const struct {
        int videos;
        const Preference<int>& isTold;
        const char* token;
    } steps[] = {{20, Preferences::ActiviteAdCount20, "q3n7ls"},
                 {9, Preferences::ActiviteAdCount09, "h9d6fe"},
                 {3, Preferences::ActiviteAdCount03, "b5v1zc"}};
    const int videos = Preferences::ActiviteAdCount + 1;
    Preferences::ActiviteAdCount = videos;
    for (const auto& step : steps) {
        if (videos < step.videos || step.isTold) continue;
        step.isTold = 1;
        return TrackEvent(step.token);
    }
}

void AdjustHelper::OnAmericaAreaWatchAdCount() {
    engine::LogInfo("A player in America has watched a video");
    TrackEvent("w6c2ru");
}

}
