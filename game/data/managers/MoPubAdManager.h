// Videos that players watch for a reward: one is kept ready, and the server hears of every step. Windows may
// ask at any time; while nobody provides videos, there is none.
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
    enum class AdIdType { TestId, OfficialTestId, Prod }; // whose videos are shown
    static inline AdIdType adIdType = AdIdType::Prod;

    MoPubAdManager();
    void Initialize();

    // With `check`, one is fetched when none is ready; the answer is for now.
    static bool IsVideoAvailable(bool check = false);
    // Answers once it is watched, or can't be shown. One that is closed early gets no answer.
    static void ShowVideo(EVideoChannel channel, std::function<void(bool watched)> callback);
    static void RequestRewardVideo();
    static engine::Task RequireRewardVideo(); // until one is ready, or ten have failed

    static void SetWatchAdRemainCount(int count); // today
    static bool AreVideosLeft();
    static void AddAdRemainCount(); // for one that shall not count

private:
    enum class State { Idle, Loading, Ready };

    void Request();
    void OnLoaded(const std::string& unit);
    void OnLoadFailed(const std::string& unit, int error);
    void OnDisplayed(const std::string& unit);
    void OnDisplayFailed(const std::string& unit, int error);
    void OnRewarded(const std::string& unit, const std::string& reward, int number);
    void OnHidden(const std::string& unit);
    static void OnRevenuePaid(const VideoRevenue& revenue);
    void ReportPlayTime(EVideoChannel channel);

    State state = State::Idle;
    std::function<void(bool)> watchVideoCallback;
    EVideoChannel currentChannel = EVideoChannel::None;
    double requestTimer = 0;            // when the last load began or ended
    std::optional<double> videoShownAt; // the one that plays
    int watchAdRemainCnt = 100;         // until the server tells
    std::vector<engine::Connection> subscriptions;
};

}
