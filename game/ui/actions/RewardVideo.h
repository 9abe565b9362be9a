// A video that a player may watch for a reward.
//
//     void OnEnterBegin(const std::any&) override { RewardVideo::Offer(kChannel); }
//     void OnUpdate() override { RewardVideo::UpdateButton(*watch); }
//     void OnWatch() { RewardVideo::Watch(kChannel, this, &LuckyRewardPopup::OnWatched); }
//     void OnWatched() { Request(send, &LuckyRewardPopup::OnReward); }
#pragma once
#include "common/records/Enums.h"
#include "engine/canvas/Control.h"

#include <functional>

namespace game::RewardVideo {

bool AreThere(); // whether this device has videos at all; if not, their buttons are hidden
bool IsReady();  // whether one could be shown right now

// Call it when a button for a video appears: it loads a video, and reports to the server.
void Offer(EVideoChannel channel);
// Call it each frame: the button can be pressed while a video is ready, and else tells why not. Without
// `isDue`, there is no reward now: it rests in silence.
void UpdateButton(engine::Control& watch, bool isDue = true);

// Shows a video. `watched` is called once the reward is due; if no video can be shown, the player is told.
void Play(EVideoChannel channel, std::function<void()> watched);
void ReportClick(EVideoChannel channel);
// Both, for the click on the button. If `owner` has gone by the end of the video, nothing is called.
template <class T, class F> void Watch(EVideoChannel channel, T* owner, F watched) {
    ReportClick(channel);
    Play(channel, engine::Guarded(owner, std::move(watched)));
}

}
