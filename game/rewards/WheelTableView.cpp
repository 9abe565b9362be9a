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

constexpr float kPlace = 36; // degrees
constexpr int kPlaces = 10;
constexpr auto kWheelVideo = EVideoChannel::free_wheel_video;

const GlobalConfigData& Config() { return *Module<GameDataHub>::Instance()->GlobalConfig(); }

float Normalized(float degrees) {
    const float rest = std::fmod(degrees, 360.f);
    return rest < 0 ? rest + 360 : rest;
}

}

// ---- what can be won, and for what

void WheelTableView::SetWheelData(const WheelInfo& wheel) {
    if (isSpinning) return; // the window comes back to it
    info = wheel;
    MoPubAdManager::IsVideoAvailable(true);
    spinResultEffect->SetActive(false);
    const auto places = wheelTable->AllInChildren<WheelItemView>(true);
    const auto& ids = wheel.wheelItemIdList;
    if (ids.size() < places.size()) GameLog::LogErrorFormat("wheel item count error {0}", ids.size());
    for (std::size_t i = 0; i < std::min(ids.size(), places.size()); i++) {
        if (const auto* row = FindRow<WheelData>(ids[i]))
            places[i]->SetData(*row);
        else
            GameLog::LogErrorFormat("wheel config error id {0}", ids[i]);
    }
    wheelReady = true;
    ShowPrice();
}

void WheelTableView::ShowPrice() {
    const EWheelSpinType type = info->spinType;
    const bool isPaid = type == EWheelSpinType::Cash;
    spin->Sell(isPaid ? Cost{.type = CostType::Cash, .num = Config().superWheelCost} : Cost(), "",
               [this, type] { OnSpin(type); });
    left->SetActive(type == EWheelSpinType::Ad && RewardVideo::AreThere());
    if (type == EWheelSpinType::Ad) {
        adRemainCntTxt->SetText(Concat(info->adRemainCnt, '/', Config().spinVideoTimes));
        RewardVideo::Offer(kWheelVideo);
        return ShowWaiting();
    }
    if (!isPaid) spin->SetPriceText(LocalizeKey::Get("free_spin"));
    spin->button->SetInteractable(true);
}

// For a video, or until there is one again.
void WheelTableView::ShowWaiting() {
    if (!RewardVideo::AreThere()) {
        price->SetActive(false);
        spinBtnTxt->SetKey("activity_availabel_tomorrow");
        return spin->button->SetInteractable(false);
    }
    const double wait = Module<WheelDataKeeper>::Instance()->GetWheelAdRemainTime(info->wheelType);
    price->SetActive(wait <= 0);
    priceIcon->SetSprite("glyph-monitor-play");
    spinBtnTxt->SetText(wait <= 0 ? LocalizeKey::Get("wheel_ad_spin")
                                  : GameUtil::GetDurationString(std::int64_t(std::ceil(wait))));
    RewardVideo::UpdateButton(*spin->button, wait <= 0 && info->adRemainCnt > 0);
    if (wait <= 0 && info->adRemainCnt == 0) {
        info.reset(); // another day has begun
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
    if (info && info->spinType == EWheelSpinType::Ad && !isSpinning) ShowWaiting();
    if (wheelReady) Turn(rotateSpeed);
    Tick();
}

float WheelTableView::Angle() const { return Normalized(wheelTable->LocalRotation().ToEuler().z); }
void WheelTableView::SetAngle(float degrees) { wheelTable->SetLocalRotation(Quat::Euler({0, 0, degrees})); }
void WheelTableView::Turn(float speed) {
    SetAngle(Angle() + Clock::FrameDelta() * (clockwise ? -speed : speed));
}

// The edge of a place passes the pointer.
void WheelTableView::Tick() {
    const int place = int(std::lround(Angle() / kPlace)) % kPlaces;
    if (std::exchange(lastPlace, place) == place) return;
    constexpr float kKick = 12, kSeconds = 0.12f;
    AudioManager::Instance().PlayEffect(AudioEnum::wheelRing);
    Tween::KillAll(*pointer);
    pointer->SetLocalRotation(Quat::Euler({0, 0, clockwise ? kKick : -kKick}));
    Tween::Rotate(*pointer, {}, kSeconds).SetEase(Ease::OutQuad);
}

// ---- a spin

void WheelTableView::OnSpin(EWheelSpinType seen) {
    if (!info) { // its prizes are on the way
        outdated.Raise();
        return;
    }
    if (info->spinType != seen) return;
    constexpr const char* wheels[] = {"freewheel", "superwheel"};
    constexpr const char* payments[] = {"free", "ad", "cash"};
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
    coinBefore = Player().coin;
    cashBefore = Player().cash - (info->spinType == EWheelSpinType::Cash ? Config().superWheelCost : 0);
    SendWithRetry([self = Handle<WheelTableView>(*this)] { return bool(self); },
                  [this, uuid = info->wheelUuid, type = info->spinType](auto reply) {
                      isSpinning = true;
                      spin->button->SetInteractable(false);
                      return NetworkManager::SpinWheel(uuid, type, reply);
                  },
                  Guarded(this, &WheelTableView::OnSpun),
                  {.answer = [this](EErrorCode code) { return OnRefused(code); }});
}

bool WheelTableView::OnRefused(EErrorCode code) {
    isSpinning = false;
    if (info) ShowPrice();
    if (code == EErrorCode::SubscriptionEnd)
        SignalMgr::Raise<EGameEvent::WheelSpinFinish>();
    else if (!GameUtil::IsFailure(code))
        outdated.Raise();
    return false;
}

void WheelTableView::OnSpun(int place, const std::vector<RewardItem>& rewards) {
    // The top bar follows the price now, and the prize once it is seen.
    UserInfoKeeper& player = Player();
    const std::int64_t coin = player.coin, cash = player.cash;
    player.coin = coinBefore;
    player.cash = cashBefore;
    RaiseMoneyChanged();
    player.coin = coin;
    player.cash = cash;
    won = rewards;
    if (!IsActive()) return EndSpin();
    StartTask(*this, WheelSpinAnimation(place));
}

void WheelTableView::ShowWon() {
    if (won.empty()) return;
    UIManager::Instance().ShowReward(std::exchange(won, {}), {});
    RaiseMoneyChanged();
}

void WheelTableView::EndSpin() {
    if (!std::exchange(isSpinning, false)) return;
    ShowWon();
    if (!spinResultEffect) return; // it goes with all around it
    spinResultEffect->SetActive(false);
    SignalMgr::Raise<EGameEvent::WheelSpinFinish>();
    Module<BonusWheelDataKeeper>::Instance()->CheckSyncSkyFallPackage();
}

Task WheelTableView::WheelSpinAnimation(int place) {
    const auto still = Owner().GetInParents<WindowBase>()->StandStill();
    GameLog::LogFormat("start spin, result {0}", place);
    wheelReady = false;
    lights->SetTrigger("rolling");
    float speed = rotateSpeed;
    while (speed < rotateMaxSpeed) {
        speed = std::min(speed + rotateAcceleration * Clock::FrameDelta(), rotateMaxSpeed);
        Turn(speed);
        co_await NextFrame();
    }
    const float part = float(RandomBelow(1001)) / 1000;
    const float seconds = spinDurationRange.x + part * (spinDurationRange.y - spinDurationRange.x);
    GameLog::LogFormat("spin for {0} seconds, cur speed {1}", seconds, speed);
    for (float time = 0; time < seconds; time += Clock::FrameDelta()) {
        Turn(speed);
        co_await NextFrame();
    }
    co_await SlowDown(place, speed);

    lights->SetTrigger("default");
    spinResultEffect->SetActive(true);
    AudioManager::Instance().PlayEffect(AudioEnum::wheelStop);
    co_await Seconds(0.5);
    ShowWon();
    co_await Seconds(1);
    EndSpin();
}

// An even slow-down, with as many whole turns as it takes to last long enough.
Task WheelTableView::SlowDown(int place, float speed) {
    const float start = Angle(), target = Normalized(float(place) * kPlace);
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

}
