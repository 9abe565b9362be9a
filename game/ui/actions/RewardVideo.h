// A video that a player may watch for a reward.
//
//     void OnUpdate() override { RewardVideo::UpdateButton(*watch); }
//     void OnWatch() { RewardVideo::Watch(kChannel, this, &LuckyRewardPopup::OnWatched); }
//     void OnWatched() { Request(send, &LuckyRewardPopup::OnReward); }
#pragma once
#include "common/records/Enums.h"
#include "engine/canvas/Control.h"

#include <functional>

namespace game::RewardVideo {

void Offer(EVideoChannel channel); // when its button appears: loads a video, and tells the server
bool IsReady();
// Its button rests while there is none, and says so when it is touched. `isDue`: nothing else speaks against
// it.
void UpdateButton(engine::Control& watch, bool isDue = true);
bool AreThere(); // whether this device has videos at all; if not, their buttons are hidden
// `watched` is called once the reward is due. A player who was shown no video is told so.
void Play(EVideoChannel channel, std::function<void()> watched);

void ReportClick(EVideoChannel channel);
// At the click. When `owner` has gone, nothing is called.
template <class T, class F> void Watch(EVideoChannel channel, T* owner, F watched) {
    ReportClick(channel);
    Play(channel, engine::Guarded(owner, std::move(watched)));
}

}
