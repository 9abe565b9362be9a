#include "game/match/SearchAnimationControl.h"

#include "common/tables/RewardTables.h"
#include "engine/base/Clock.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/tween/Tween.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

#include <random>

using namespace engine;

namespace game {

REGISTER_COMPONENT(SearchAnimationControl)
DEFINE_FIELDS(SearchAnimationControl, interval, shrink)

namespace {
constexpr float kFacesPerSecond = 1 / 0.34f; // more than three flashes a second can harm
}

void SearchAnimationControl::OnCreate() {
    for (const AvatarIconData& avatar : Tables().GetAllData<AvatarIconData>()) avatars.push_back(avatar.id);
    std::ranges::shuffle(avatars, std::minstd_rand(std::random_device()()));
}

void SearchAnimationControl::ShowNextAvatar(int number) {
    if (next == avatars.size()) next = 0;
    NeedInside<Image>(Face(number)).SetSprite(GameResManager::GetAvatarSprite(avatars.at(next)));
    next++;
}

void SearchAnimationControl::Run() {
    Tween::KillAll(*this);
    for (int face = 0; face < kFaces; face++) ShowNextAvatar(face);
    passed = 0;
    isRunning = true;
    Place();
}

// The third face from now on is still out of sight: it becomes the opponent's.
float SearchAnimationControl::StopAt(const PlayerInfo& opponent) {
    constexpr float kFacesUntilStop = 3;
    isRunning = false;
    const float target = std::floor(passed) + kFacesUntilStop;
    ShowAvatar(opponent, NeedInside<Image>(Face(int(target))));
    const float seconds = kPi / 2 * (target - passed) / kFacesPerSecond; // OutSine begins pi/2 times as fast
    Tween::Number(*this, passed, target, seconds, [this](float now) {
        passed = now;
        Place();
    }).SetEase(Ease::OutSine);
    return seconds;
}

void SearchAnimationControl::OnUpdate() {
    if (!isRunning) return;
    const int before = int(passed);
    passed += kFacesPerSecond * Clock::FrameDelta();
    for (int middle = before; middle < int(passed); middle++)
        ShowNextAvatar(middle - 1 + kFaces); // the one before leaves, and comes again a round later
    Place();
}

void SearchAnimationControl::Place() {
    constexpr float kRound = kFaces;
    for (int face = 0; face < kFaces; face++) {
        const float place = std::remainder(float(face) - passed, kRound); // 0: the middle, 1: on the right
        const float away = std::abs(place);
        const float side = std::min(away, 1.f); // 1 from the neighbours on
        Object& object = Face(face);
        object.rect->SetAnchoredPosition({place * interval, 0});
        const float scale = Lerp(1, shrink, side);
        object.SetLocalScale({scale, scale, 1});
        CanvasGroup& group = CanvasGroup::Of(object);
        group.light = Lerp(1, 0.5f, side);
        group.alpha = Clamp01(2 - away);
    }
}

}
