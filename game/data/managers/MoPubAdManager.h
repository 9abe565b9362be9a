// Videos that players watch for a reward. Windows ask here whether there is one, and show it. The next one is
// loaded ahead, and the server is told of every step. Without a VideoProvider, as on the desktop, there is
// never a video.
#pragma once
#include "common/records/Enums.h"
#include "engine/base/Event.h"
#include "engine/scene/Task.h"

#include <functional>
#include <string>

namespace game {

struct VideoRevenue;

class MoPubAdManager : public engine::Entity {
public:
    enum class AdIdType { TestId, OfficialTestId, Prod }; // the makers can choose; nothing heeds it
    static inline AdIdType adIdType = AdIdType::Prod;

    MoPubAdManager();
    void Initialize();

    // Whether a video can be shown at once. If not, `check` begins to load one, for the next time that
    // somebody asks.
    static bool IsVideoAvailable(bool check = false);
    // Calls back with true once the player has earned the reward, and with false if the video can't be shown.
    // When the player closes it early, nothing is called.
    static void ShowVideo(EVideoChannel channel, std::function<void(bool watched)> callback);
    static void RequestRewardVideo();         // begins to load one, unless one is ready or loading
    static engine::Task RequireRewardVideo(); // tries up to ten times, until one is ready

    // How many videos the player may still watch today.
    static void SetWatchAdRemainCount(int count);
    static bool AreVideosLeft();
    static void AddAdRemainCount(); // gives one back, after a video that shall not count

private:
    enum class State { Idle, Loading, Ready }; // of the next video, not of one that plays

    void Load();
    void OnLoaded(const std::string& unit);
    void OnLoadFailed(const std::string& unit, int error);
    void OnDisplayed(const std::string& unit);
    void OnDisplayFailed(const std::string& unit, int error);
    void OnRewarded(const std::string& unit, const std::string& reward, int number);
    void OnHidden(const std::string& unit);
    static void OnRevenuePaid(const VideoRevenue& revenue);
    void ReportPlayTime(EVideoChannel channel); // once for each video, when it is rewarded or closed

    State state = State::Idle;
    std::function<void(bool)> watchVideoCallback; // of the last video: its reward may come after its end
    EVideoChannel currentChannel = EVideoChannel::None;
    double loadBeganAt = 0;             // in real time
    std::optional<double> videoShownAt; // in real time; empty when no video plays
    int watchAdRemainCnt = 100;         // until the server tells the right number
    std::vector<engine::Connection> subscriptions;
};

}
