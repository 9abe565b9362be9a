// Videos that players watch for a reward.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

constexpr int kVideosADay = 30;
bool HasVideos(const Visit& visit); // whether players' games can show any
// Counts a video for which the caller wants a reward. False: it can't have been watched. That can't be
// proved, but videos take their time.
bool TakeVideo(Visit& visit);

}
