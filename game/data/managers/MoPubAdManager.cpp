#include "game/data/managers/MoPubAdManager.h"

#include "common/records/ReportRecords.h"
#include "engine/base/Clock.h"
#include "engine/base/Json.h"
#include "game/api/ReportRoutes.h"
#include "game/core/providers/AdjustHelper.h"
#include "game/core/providers/Attribution.h"
#include "game/core/providers/VideoProvider.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FirebaseAnalyticsHelper.h"

using namespace engine;

namespace game {

namespace {

constexpr const char* LOG_TAG = "AD";
constexpr const char* kUnit = "c47e1a9d05d3f826"; // the place that all videos are booked for
constexpr const char* kSdkKey =
    "Tq4Rz8Lm2Wk7Pv9Xc3Nb6Hd1Gs5Fj0Ya-Ue2Io8Kp4Lz7Mx3Qw9Er6Ty1Ui5Op0As_Df2Gh8Jk4Lv7Bn3Mc9Zx";

// What the attribution service wants to know of a video's revenue. It reads the amount from `Currency`, and
// wants all fields, also those that stay null.
struct RevenueData {
    using Text = std::optional<std::string>;
    Text AppVersion, AdUnitId, AdUnitName, AdUnitFormat, ImpressionId, Currency;
    std::optional<double> PublisherRevenue;
    Text AdGroupId, AdGroupName, AdGroupType;
    std::optional<int> AdGroupPriority;
    Text Country, Precision, NetworkName, NetworkPlacementId, JsonRepresentation, Placement;
    FIELDS(AppVersion, AdUnitId, AdUnitName, AdUnitFormat, ImpressionId, Currency, PublisherRevenue,
           AdGroupId, AdGroupName, AdGroupType, AdGroupPriority, Country, Precision, NetworkName,
           NetworkPlacementId, JsonRepresentation, Placement)
};

void Report(EVideoActivity activity, EVideoChannel channel = EVideoChannel::None, double seconds = 0) {
    NetworkManager::VideoEvent(activity, channel, float(seconds));
}

// None before the game has begun.
MoPubAdManager* Current() { return Module<MoPubAdManager>::Instance(); }

}

MoPubAdManager::MoPubAdManager() {
    using P = VideoProvider;
    const auto listen = [this](auto& event, auto method) {
        subscriptions.push_back(event.Add(engine::Guarded(this, method)));
    };
    listen(P::loaded, &MoPubAdManager::OnLoaded);
    listen(P::loadFailed, &MoPubAdManager::OnLoadFailed);
    listen(P::displayed, &MoPubAdManager::OnDisplayed);
    listen(P::displayFailed, &MoPubAdManager::OnDisplayFailed);
    listen(P::rewarded, &MoPubAdManager::OnRewarded);
    listen(P::hidden, &MoPubAdManager::OnHidden);
    subscriptions.push_back(P::revenuePaid.Add(engine::Guarded(this, &OnRevenuePaid)));
}

void MoPubAdManager::Initialize() {
    VideoProvider& provider = VideoProvider::Instance();
    if (provider.IsInitialized()) return;
    GameLog::Log(LOG_TAG, "Start");
    provider.Initialize(kSdkKey);
}

// ---- for windows

bool MoPubAdManager::IsVideoAvailable(bool check) {
    if (!AreVideosLeft()) return false;
    MoPubAdManager& self = *Current(); // is there, since it has videos left
    const bool isReady = self.state == State::Ready;
    if (check && !isReady) self.Load();
    return isReady;
}

void MoPubAdManager::ShowVideo(EVideoChannel channel, std::function<void(bool)> callback) {
    MoPubAdManager* self = Current();
    const bool isReady = self && self->state == State::Ready;
    GameLog::Log(LOG_TAG, "Show video", int(isReady));
    if (!isReady) {
        if (callback) callback(false);
        return;
    }
    self->watchVideoCallback = std::move(callback);
    self->currentChannel = channel;
    self->state = State::Idle;
    VideoProvider::Instance().Show(kUnit);
}

void MoPubAdManager::RequestRewardVideo() {
    if (MoPubAdManager* self = Current()) self->Load();
}

Task MoPubAdManager::RequireRewardVideo() {
    constexpr int kMostLoads = 10;
    const Handle<MoPubAdManager> self(Current()); // the game may end meanwhile
    int loads = 0;
    while (self && self->state != State::Ready && loads < kMostLoads) {
        if (self->state == State::Idle) {
            self->Load();
            loads++;
        }
        co_await NextFrame();
    }
}

void MoPubAdManager::SetWatchAdRemainCount(int count) {
    if (MoPubAdManager* self = Current()) self->watchAdRemainCnt = count;
}
bool MoPubAdManager::AreVideosLeft() {
    const MoPubAdManager* self = Current();
    return self && self->watchAdRemainCnt > 0;
}
void MoPubAdManager::AddAdRemainCount() {
    if (MoPubAdManager* self = Current()) self->watchAdRemainCnt++;
}

// ---- a video's life

void MoPubAdManager::Load() {
    VideoProvider& provider = VideoProvider::Instance();
    if (state != State::Idle || !provider.IsInitialized()) return;
    GameLog::Log(LOG_TAG, "Request video", kUnit);
    state = State::Loading;
    loadBeganAt = Clock::RealTime();
    provider.Load(kUnit);
    Report(EVideoActivity::VideoNetworkRequest);
}

void MoPubAdManager::OnLoaded(const std::string& unit) {
    GameLog::Log(LOG_TAG, "On rewarded video loaded:", unit);
    state = State::Ready;
    Report(EVideoActivity::VideoNetworkSuccess, EVideoChannel::None, Clock::RealTime() - loadBeganAt);
}

// The next window that offers a video loads again.
void MoPubAdManager::OnLoadFailed(const std::string& unit, int error) {
    GameLog::Log(LOG_TAG, "On rewarded video failed:", unit, "error:", error);
    state = State::Idle;
    Report(EVideoActivity::VideoNetworkFail);
}

void MoPubAdManager::OnDisplayed(const std::string& unit) {
    GameLog::Log(LOG_TAG, "On rewarded video shown", unit);
    videoShownAt = Clock::RealTime();
}

void MoPubAdManager::OnDisplayFailed(const std::string& unit, int error) {
    GameLog::Log(LOG_TAG, "On rewarded video failed play:", unit, "error:", error);
    if (state == State::Ready) state = State::Idle;
    Report(EVideoActivity::FailedToPlay, currentChannel);
    Load();
    const auto callback = std::exchange(watchVideoCallback, {});
    if (callback) callback(false);
}

void MoPubAdManager::OnRewarded(const std::string& unit, const std::string& reward, int number) {
    GameLog::Log(LOG_TAG, "On rewarded video receive reward", unit, reward, number);
    watchAdRemainCnt--;
    // Both are taken first, since the callback may show the next video, which sets them anew.
    const EVideoChannel channel = std::exchange(currentChannel, EVideoChannel::None);
    const auto callback = std::exchange(watchVideoCallback, {});
    if (callback) {
        SignalMgr::Raise<EGameEvent::WatchAdSuccess>();
        RunGuarded("video reward", [&] { callback(true); });
    }
    ReportPlayTime(channel);
    Report(EVideoActivity::VideoReward, channel);
    AdjustHelper::OnWatchVideo();
    FirebaseAnalyticsHelper::OnShowVideo();
}

void MoPubAdManager::OnHidden(const std::string& unit) {
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    GameLog::Log(LOG_TAG, "On rewarded video closed:", unit, "login day:", user ? user->loginDay : 0);
    if (state == State::Ready) state = State::Idle;
    Load();
    ReportPlayTime(currentChannel);
    if (user && user->loginDay == 1) AdjustHelper::OnActiviteAdCount();
    if (user && user->isAmerica) AdjustHelper::OnAmericaAreaWatchAdCount();
}

void MoPubAdManager::ReportPlayTime(EVideoChannel channel) {
    if (!videoShownAt) return;
    const double seconds = Clock::RealTime() - *videoShownAt;
    videoShownAt.reset();
    Report(EVideoActivity::VideoPlayTime, channel, seconds);
}

void MoPubAdManager::OnRevenuePaid(const VideoRevenue& revenue) {
    const std::string json = WriteJson(RevenueData{.AdUnitId = revenue.unit,
                                                   .Currency = Concat(revenue.amount),
                                                   .Country = VideoProvider::Instance().CountryCode(),
                                                   .NetworkName = revenue.networkName,
                                                   .NetworkPlacementId = revenue.networkPlacement,
                                                   .Placement = revenue.placement});
    LogInfo(json);
    AttributionService::Instance().TrackAdRevenue("rewarded_videos", json);
}

}
