#include "game/rewards/WheelTableView.h"

#include "common/tables/GlobalConfigData.h"
#include "engine/base/Clock.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/api/WheelRoutes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/log/GameLog.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Random.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/keepers/WheelDataKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/rewards/WheelItemView.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/WheelWindowData.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(WheelTableView)
DEFINE_FIELDS(WheelTableView, rotateSpeed, rotateMaxSpeed, rotateAcceleration, spinDurationRange,
              spinSlowMinTime, clockwise, deaccelerateEase)

namespace {

constexpr int kPlaces = 10;
constexpr float kDegreesOfPlace = 360.f / kPlaces;
constexpr auto kWheelVideo = EVideoChannel::free_wheel_video;

const GlobalConfigData& Config() { return *Tables().GlobalConfig(); }

float Normalized(float degrees) { // 0 up to 360
    const float rest = std::fmod(degrees, 360.f);
    return rest < 0 ? rest + 360 : rest;
}

}

// ---- what can be won, and for what

void WheelTableView::SetWheelData(const WheelInfo& wheel) {
    if (IsInSpin()) return;
    info = wheel;
    MoPubAdManager::IsVideoAvailable(true); // begins to load one
    spinResultEffect->SetActive(false);
    ShowPrizes(wheel.wheelItemIdList);
    stage = Stage::Waiting;
    ShowPrice();
}

void WheelTableView::ShowPrizes(const std::vector<int>& ids) {
    const auto places = wheelTable->AllInChildren<WheelItemView>(true);
    if (ids.size() < places.size()) GameLog::LogErrorFormat("wheel item count error {0}", ids.size());
    for (std::size_t i = 0; i < std::min(ids.size(), places.size()); i++) {
        if (const auto* row = FindRow<WheelData>(ids[i]))
            places[i]->SetData(*row);
        else
            GameLog::LogErrorFormat("wheel config error id {0}", ids[i]);
    }
}

// Shows what the next spin costs: nothing, a video or cash. `info` must be there, also for ShowVideoPrice.
void WheelTableView::ShowPrice() {
    const EWheelSpinType type = info->spinType;
    const bool isPaid = type == EWheelSpinType::Cash;
    spin->Sell(isPaid ? Cost{.type = CostType::Cash, .num = Config().superWheelCost} : Cost(), "",
               [this, type] { OnSpin(type); });
    left->SetActive(type == EWheelSpinType::Ad && RewardVideo::AreThere());
    if (type == EWheelSpinType::Ad) {
        adRemainCntTxt->SetText(Concat(info->adRemainCnt, '/', Config().spinVideoTimes));
        RewardVideo::Offer(kWheelVideo);
        return ShowVideoPrice();
    }
    if (!isPaid) spin->SetPriceText(LocalizeKey::Get("free_spin"));
    spin->button->SetInteractable(true);
}

// There is a pause after each video, and a greatest number for each day. Where there are no videos, the
// next spin comes tomorrow.
void WheelTableView::ShowVideoPrice() {
    if (!RewardVideo::AreThere()) {
        price->SetActive(false);
        spinBtnTxt->SetKey("activity_availabel_tomorrow");
        return spin->button->SetInteractable(false);
    }
    const double secondsLeft = Module<WheelDataKeeper>::Instance()->GetWheelAdRemainTime(info->wheelType);
    const bool isPauseOver = secondsLeft <= 0;
    price->SetActive(isPauseOver);
    priceIcon->SetSprite("glyph-monitor-play");
    spinBtnTxt->SetText(isPauseOver ? LocalizeKey::Get("wheel_ad_spin")
                                    : GameUtil::GetDurationString(std::int64_t(std::ceil(secondsLeft))));
    RewardVideo::UpdateButton(*spin->button, isPauseOver && info->adRemainCnt > 0);
    // Without videos left, the pause lasts until the day ends: then the server has new ones.
    if (isPauseOver && info->adRemainCnt == 0) {
        info.reset();
        outdated.Raise();
    }
}

void WheelTableView::OnPreview() {
    if (info)
        UIManager::Instance().ShowPopupWindow(
            EWindow::WheelRewardPreview, ShowOption::Data(WheelRewardPreviewWindowData{info->wheelType}));
}

// ---- turning

void WheelTableView::OnUpdate() {
    if (info && info->spinType == EWheelSpinType::Ad && !IsInSpin()) ShowVideoPrice();
    if (stage == Stage::Waiting || stage == Stage::Asking) Turn(rotateSpeed);
    Tick();
}

float WheelTableView::Angle() const { return Normalized(wheelTable->LocalRotation().ToEuler().z); }
void WheelTableView::SetAngle(float degrees) { wheelTable->SetLocalRotation(Quat::Euler({0, 0, degrees})); }
void WheelTableView::Turn(float speed) {
    SetAngle(Angle() + Clock::FrameDelta() * (clockwise ? -speed : speed));
}

// Whenever the edge of a place passes the pointer, that is kicked aside with a sound.
void WheelTableView::Tick() {
    constexpr float kKickDegrees = 12, kSeconds = 0.12f;
    const int place = int(std::lround(Angle() / kDegreesOfPlace)) % kPlaces;
    if (place == lastPlace) return;
    lastPlace = place;
    AudioManager::Instance().PlayEffect(AudioEnum::wheelRing);
    Tween::KillAll(*pointer);
    pointer->SetLocalRotation(Quat::Euler({0, 0, clockwise ? kKickDegrees : -kKickDegrees}));
    Tween::Rotate(*pointer, {}, kSeconds).SetEase(Ease::OutQuad);
}

// ---- a spin

void WheelTableView::OnSpin(EWheelSpinType seen) {
    if (!info) return outdated.Raise();
    if (info->spinType != seen) return;
    constexpr const char* wheels[] = {"freewheel", "superwheel"}; // by EWheelType
    constexpr const char* payments[] = {"free", "ad", "cash"};    // by EWheelSpinType
    static_assert(std::size(wheels) == std::size_t(EWheelType::SuperWheel) + 1 &&
                  std::size(payments) == std::size_t(EWheelSpinType::Cash) + 1);
    GAHelper::DesignEvent(
        Concat(wheels[std::size_t(info->wheelType)], '_', payments[std::size_t(info->spinType)]));
    if (info->spinType == EWheelSpinType::Ad)
        return RewardVideo::Watch(kWheelVideo, this, &WheelTableView::SpinRequest);
    if (info->spinType == EWheelSpinType::Cash && Player().cash < Config().superWheelCost)
        return UIManager::Instance().ShowLackCashPopup();
    SpinRequest();
}

void WheelTableView::SpinRequest() {
    if (!info) return;
    // Nothing of this is called once the wheel has gone.
    const auto isThere = [self = Handle<WheelTableView>(*this)] { return bool(self); };
    const auto send = [this, uuid = info->wheelUuid, type = info->spinType](auto reply) {
        stage = Stage::Asking;
        spin->button->SetInteractable(false);
        return NetworkManager::SpinWheel(uuid, type, reply);
    };
    SendWithRetry(isThere, send, Guarded(this, &WheelTableView::OnSpun),
                  {.answer = [this](EErrorCode code) { return OnRefused(code); }});
}

// Also when the line has failed. It is always false, since the player is still to be told.
bool WheelTableView::OnRefused(EErrorCode code) {
    stage = Stage::Waiting;
    if (info) ShowPrice();
    if (code == EErrorCode::SubscriptionEnd)
        SignalMgr::Raise<EGameEvent::WheelSpinFinish>();
    else if (!GameUtil::IsFailure(code))
        outdated.Raise();
    return false;
}

// Or the top bar would give the prize away. Purses read the account while they hear the signal, so it lacks
// the prize for that moment. ShowWon raises the next signal.
static void ShowMoneyWithout(const std::vector<RewardItem>& prize) {
    UserInfoKeeper& player = Player();
    const std::int64_t coin = player.coin, cash = player.cash;
    for (const RewardItem& reward : prize) {
        if (reward.type == ERewardItemType::Coin) player.coin -= reward.num;
        if (reward.type == ERewardItemType::Cash) player.cash -= reward.num;
    }
    RaiseMoneyChanged();
    player.coin = coin;
    player.cash = cash;
}

void WheelTableView::OnSpun(int place, const std::vector<RewardItem>& rewards) {
    ShowMoneyWithout(rewards);
    won = rewards;
    if (!IsActive()) return EndSpin();
    StartTask(*this, WheelSpinAnimation(place));
}

Task WheelTableView::WheelSpinAnimation(int place) {
    auto* window = Owner().GetInParents<WindowBase>(); // null where developers look at the wheel by itself
    const auto still = window ? window->StandStill() : nullptr; // it takes no touches
    GameLog::LogFormat("start spin, result {0}", place);
    stage = Stage::Spinning;
    lights->SetTrigger("rolling");
    float speed = rotateSpeed;
    while (speed < rotateMaxSpeed) {
        speed = std::min(speed + rotateAcceleration * Clock::FrameDelta(), rotateMaxSpeed);
        Turn(speed);
        co_await NextFrame();
    }
    co_await KeepSpeed(speed);
    co_await SlowDown(place, speed);

    lights->SetTrigger("default");
    spinResultEffect->SetActive(true);
    AudioManager::Instance().PlayEffect(AudioEnum::wheelStop);
    co_await Seconds(0.5);
    ShowWon();
    co_await Seconds(1);
    EndSpin();
}

// For a time that nobody can foresee.
Task WheelTableView::KeepSpeed(float speed) {
    const float part = float(RandomBelow(1001)) / 1000;
    const float seconds = spinDurationRange.x + part * (spinDurationRange.y - spinDurationRange.x);
    GameLog::LogFormat("spin for {0} seconds, cur speed {1}", seconds, speed);
    for (float time = 0; time < seconds; time += Clock::FrameDelta()) {
        Turn(speed);
        co_await NextFrame();
    }
}

// Evenly, so that it takes twice the time of full speed. As many whole turns are added as it takes to last
// long enough.
Task WheelTableView::SlowDown(int place, float speed) {
    const float start = Angle(), target = Normalized(float(place) * kDegreesOfPlace);
    float way = Normalized(clockwise ? start - target : target - start);
    while (2 * way / speed < spinSlowMinTime) way += 360;
    const float seconds = 2 * way / speed;
    GameLog::LogFormat("delta angle {0} cur rotate speed {1}", way, speed);
    for (float time = 0; time < seconds;) {
        time = std::min(time + Clock::FrameDelta(), seconds);
        const float gone = way * Apply(deaccelerateEase, time / seconds);
        SetAngle(clockwise ? start - gone : start + gone);
        if (time < seconds) co_await NextFrame();
    }
}

void WheelTableView::ShowWon() {
    if (won.empty()) return;
    const std::vector<RewardItem> prize = std::exchange(won, {});
    UIManager::Instance().ShowReward(prize, {});
    RaiseMoneyChanged();
}

void WheelTableView::EndSpin() {
    if (!IsInSpin()) return;
    stage = Stage::Still;
    ShowWon();
    if (!spinResultEffect) return; // the whole window is being destroyed
    spinResultEffect->SetActive(false);
    SignalMgr::Raise<EGameEvent::WheelSpinFinish>();
    Bonus().CheckSyncSkyFallPackage();
}

}
