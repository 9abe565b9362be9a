#include "game/ui/cells/RewardPanel.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Canvas.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/cells/ClosedChest.h"
#include "game/ui/cells/UICoinAnimation.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(RewardPanel)

namespace {
constexpr float kFlight = 3;         // of a ball to its place, in seconds
constexpr float kArrived = 0.2f;     // the size of a ball or package at the end of its flight
constexpr float kCardFlight = 1.25f; // which the lobby gives the card
}

void RewardPanel::OnCreate() {
    ballHome = ball->Owner().rect->AnchoredPosition();
    ballScale = ball->Owner().LocalScale();
    leaveTransition->onComplete.Connect(this, &RewardPanel::OnLeft);
}

void RewardPanel::Open(Mode newMode) {
    bool wasOpen = Owner().IsActiveSelf() && !leaving;
    mode = newMode;
    leaving = tapped = false;
    if (mode != Mode::Single) { // else ShowNext does
        shownAt = Clock::GameTime();
        inSight.clear();
    }
    Owner().SetActive(true);
    Canvas::ShowWhole();
    leaveTransition->Stop();
    item->Owner().SetActive(mode == Mode::Single);
    upgrade->SetActive(mode == Mode::Upgrade);
    ball->Owner().SetActive(mode == Mode::Ball || mode == Mode::Guide);
    guideTexts->SetActive(mode == Mode::Guide);
    batch->Owner().SetActive(mode == Mode::Batch);
    package->SetActive(mode == Mode::Package);
    hint->SetActive(mode != Mode::Package); // which goes by itself
    Tween::KillAll(*veil);
    veil->alpha = 1;
    if (mode != Mode::Single) purse->SetActive(false);
    Tween::KillAll(ball->Owner());
    ball->Owner().rect->SetAnchoredPosition(ballHome);
    ball->Owner().SetLocalScale(ballScale);
    if (!wasOpen) enterTransition->Play();
}

void RewardPanel::GoOn() {
    if (waiting.empty()) return Leave();
    Open(Mode::Single);
    ShowNext();
}

// On a way that others give it.
void RewardPanel::FlyAway(Object& what, float delay, float seconds) {
    Tween::Scale(what, what.LocalScale() * kArrived, seconds).SetDelay(delay);
    Unveil(delay, seconds);
}

void RewardPanel::Unveil(float delay, float seconds) {
    guideTexts->SetActive(false);
    hint->SetActive(false);
    Tween::Fade(*veil, 0, seconds).SetDelay(delay);
}

void RewardPanel::Leave() {
    if (std::exchange(leaving, true)) return;
    leaveTransition->Play();
}

void RewardPanel::OnLeft() {
    if (!std::exchange(leaving, false)) return;
    Owner().SetActive(false);
    if (auto call = leaveCall) call(); // it may set another one
}

std::vector<RewardItem> RewardPanel::Clear() {
    std::vector<RewardItem> unseen;
    if (Owner().IsActiveSelf() && !leaving && !MayBeTapped()) unseen = inSight;
    for (const Waiting& next : std::exchange(waiting, {})) unseen.push_back(next.reward);
    leaveCall = {};
    Owner().SetActive(false);
    return unseen;
}

// ---- one after another

void RewardPanel::ShowReward(const std::vector<RewardItem>& rewards, std::function<void()> done) {
    if (rewards.empty()) {
        if (done) done();
        return;
    }
    for (const RewardItem& reward : rewards) waiting.push_back({reward, {}});
    waiting.back().shown = std::move(done);
    const bool stays = Owner().IsActiveSelf() && !leaving && mode == Mode::Single && !HasBeenSeen();
    Open(Mode::Single);
    if (!stays) ShowNext();
}

bool RewardPanel::HasBeenSeen() const {
    constexpr double kEach = 1.8; // seconds of game time
    return Clock::GameTime() - shownAt > kEach;
}

void RewardPanel::ShowNext() {
    const auto [reward, shown] = std::move(waiting.front());
    waiting.pop_front();
    inSight = {reward};
    item->SetNewRewardItem(reward);
    if (auto* pop = item->Owner().Get<MonoTransition>()) pop->Play();
    AudioManager::Instance().PlayEffect(AudioEnum::commonReward);
    purse->SetActive(false);
    isCounted = reward.type != ERewardItemType::Coin && reward.type != ERewardItemType::Cash;
    FillPurse();
    shownAt = Clock::GameTime();
    if (shown) shown();
}

// The player has it already, and what still waits too.
void RewardPanel::FillPurse() {
    constexpr double kFlight = 1.2;
    const UserInfoKeeper* player = Module<UserInfoKeeper>::Instance();
    if (isCounted || !player || !player->isMoneyKnown) return;
    isCounted = true;
    const RewardItem& reward = inSight.front();
    purse->SetActive(true);
    const CurrencyType currency =
        reward.type == ERewardItemType::Cash ? CurrencyType::Cash : CurrencyType::Coin;
    std::int64_t now = SeenMoney(reward.type);
    for (const Waiting& next : waiting)
        if (next.reward.type == reward.type) now -= next.reward.num;
    purseIcon->SetSprite(GameResManager::GetCurrencySprite(currency));
    purseNumber->Change(std::max<std::int64_t>(0, now - reward.num), std::max<std::int64_t>(0, now), kFlight);
    UICoinAnimation::Fly(Owner(), currency, item->Owner().Position(), purseIcon->Owner().Position());
}

void RewardPanel::OnUpdate() {
    if (mode == Mode::Single && !waiting.empty() && HasBeenSeen()) ShowNext();
    if (mode == Mode::Single) FillPurse();
}

// ---- in large

void RewardPanel::ShowBall(const RewardItem& reward, RectTransform& target) {
    Open(Mode::Ball);
    inSight = {reward};
    ball->SetNewEquipmentData(FindRow<EquipmentData>(reward.itemId));
    ball->SetNum(reward.num);
    ball->ShowTopInfo();
    ballTarget = target.Owner().ToWorld({target.LocalRect().Center().x, target.LocalRect().Center().y, 0});
    AudioManager::Instance().PlayEffect(AudioEnum::ballMoveUp);
}

void RewardPanel::ShowSevenDayGuideBall(int equipId) {
    Open(Mode::Guide);
    ball->SetNewEquipmentData(FindRow<EquipmentData>(equipId));
    AudioManager::Instance().PlayEffect(AudioEnum::ballMoveUp);
}

void RewardPanel::ShowUpgradeEquip(const EquipItem& upgraded) {
    const EquipmentData* row = FindRow<EquipmentData>(upgraded.id);
    if (!row) return LogError("equip item id error ", upgraded.id);
    Open(Mode::Upgrade);
    equipIcon->SetSprite(Assets::FindThing(row->iconAfter));
    newCard->SetSprite(GameResManager::GetQualityBackground(upgraded.quality));
    oldCard->SetSprite(GameResManager::GetQualityBackground(std::max(0, upgraded.quality - 1)));
    newClass->SetSprite(GameResManager::GetQualityBackgroundBar(upgraded.quality));
    newLetter->SetText(GameUtil::GetQualityLetter(upgraded.quality));
    equipName->SetText(LocalizeKey::Get(row->name));
    equipStars->SetLevel(upgraded.level);
    if (auto* change = upgrade->Get<MonoTransition>()) change->Play();
}

void RewardPanel::ShowRewards(const std::vector<RewardItem>& rewards, RectTransform* target) {
    Open(Mode::Batch);
    inSight = rewards;
    batch->ShowRewards(rewards, target);
}

void RewardPanel::ShowPackageAnim() {
    constexpr double kSeen = 1.2;
    if (mode == Mode::Package) flight.Stop();
    Open(Mode::Package);
    Tween::KillAll(*package); // it may still be on its way
    package->SetLocalPosition({});
    package->SetLocalScale(Vec3::One());
    AudioManager::Instance().PlayEffect(AudioEnum::commonReward);
    flight = CallAfter(*this, kSeen, [this] { OnPackageShowed(); });
}

void RewardPanel::OnPackageShowed() {
    constexpr float kFlight = 1; // which the lobby gives it
    if (mode != Mode::Package) return;
    tapped = true;
    SignalMgr::Raise<EGameEvent::PackageAnimation>(Handle<RectTransform>(package->rect));
    FlyAway(*package, 0, kFlight);
    flight = CallAfter(*this, kFlight, [this] {
        if (mode == Mode::Package) GoOn();
    });
}

void RewardPanel::EndGuide() {
    SignalMgr::Raise<EGameEvent::OnTutorialSevenDayAnimFinish>();
    if (mode == Mode::Guide) GoOn(); // else another reward has come
}

// ---- taps

bool RewardPanel::MayBeTapped() const {
    constexpr double kSeen = 0.5; // seconds
    return Clock::GameTime() - shownAt >= kSeen;
}

void RewardPanel::Tap() {
    constexpr float kRest = 0.5f;
    if (leaving || !MayBeTapped()) return;
    const bool isFlying = std::exchange(tapped, true);
    AudioManager& audio = AudioManager::Instance();
    switch (mode) {
    case Mode::Batch:
        if (!isFlying) audio.PlayEffect(AudioEnum::commonReward);
        return batch->OnPanelClick(Guarded(this, &RewardPanel::GoOn),
                                   Guarded(this, [this](float seconds) { Unveil(0, seconds); }));
    case Mode::Ball:
        if (isFlying) return Tween::KillAll(ball->Owner(), true);
        audio.PlayEffect(AudioEnum::commonReward);
        FlyAway(ball->Owner(), kRest, kFlight);
        Tween::Move(ball->Owner(), ballTarget, kFlight)
            .SetDelay(kRest)
            .OnComplete(Guarded(this, &RewardPanel::GoOn));
        return;
    case Mode::Guide:
        if (isFlying) {
            flight.Stop();
            return EndGuide();
        }
        audio.PlayEffect(AudioEnum::seasonRewardCup);
        GAHelper::TutorialLog("fte_16");
        SignalMgr::Raise<EGameEvent::SevenDayCardAnimation>(Handle<RectTransform>(ball->Owner().rect));
        FlyAway(ball->Owner(), 0, kCardFlight);
        flight = CallAfter(*this, kCardFlight, [this] { EndGuide(); });
        return;
    case Mode::Package:
        flight.Stop();
        return isFlying ? GoOn() : OnPackageShowed();
    default:
        GoOn();
        if (auto call = leaveCall) call();
    }
}

}
