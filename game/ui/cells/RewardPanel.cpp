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

void RewardPanel::OnCreate() {
    ballHome = ball->Owner().rect->AnchoredPosition();
    ballScale = ball->Owner().LocalScale();
    leaveTransition->onComplete.Connect(this, &RewardPanel::OnLeft);
}

void RewardPanel::OnUpdate() {
    if (mode == Mode::Single && !waiting.empty() && HasBeenSeen()) ShowNext();
    if (mode == Mode::Single) FillPurse(); // who hears of the next one may have shown something else
}

// ---- coming and going

void RewardPanel::Open(Mode newMode) {
    const bool wasOpen = IsOpen();
    mode = newMode;
    phase = Phase::Shown;
    if (mode != Mode::Single) { // else ShowNext does
        shownAt = Clock::GameTime();
        inSight.clear();
        purse->SetActive(false);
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

    // A flight may have left them elsewhere.
    Tween::KillAll(*veil);
    veil->alpha = 1;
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

void RewardPanel::Leave() {
    if (phase == Phase::Leaving) return;
    phase = Phase::Leaving;
    leaveTransition->Play();
}

void RewardPanel::OnLeft() {
    if (phase != Phase::Leaving) return;
    phase = Phase::Shown;
    Owner().SetActive(false);
    const auto call = leaveCall; // a copy, as it may set another one
    if (call) call();
}

std::vector<RewardItem> RewardPanel::Clear() {
    std::vector<RewardItem> unseen;
    const bool hasJustAppeared = IsOpen() && !MayBeTapped();
    if (hasJustAppeared) unseen = inSight;
    for (const Waiting& next : waiting) unseen.push_back(next.reward);
    waiting.clear();
    leaveCall = {};
    Tween::KillAll(ball->Owner()); // or its arrival would go on here
    Owner().SetActive(false);      // ends `flight` too
    return unseen;
}

// ---- taps

bool RewardPanel::MayBeTapped() const {
    constexpr double kSeconds = 0.5; // for which everything can be seen
    return Clock::GameTime() - shownAt >= kSeconds;
}

void RewardPanel::Tap() {
    if (phase == Phase::Leaving || !MayBeTapped()) return;
    const bool isFlying = phase == Phase::Flying;
    phase = Phase::Flying;
    switch (mode) {
    case Mode::Batch:
        if (!isFlying) AudioManager::Instance().PlayEffect(AudioEnum::commonReward);
        return batch->OnPanelClick(Guarded(this, &RewardPanel::GoOn),
                                   Guarded(this, [this](float seconds) { Unveil(0, seconds); }));
    case Mode::Ball:
        if (!isFlying) return SendBall();
        return Tween::KillAll(ball->Owner(), true); // it has arrived
    case Mode::Guide:
        if (!isFlying) return SendGuideBall();
        flight.Stop();
        return EndGuide();
    case Mode::Package:
        flight.Stop();
        if (!isFlying) return SendPackage();
        return GoOn();
    case Mode::Single:
    case Mode::Upgrade:
        GoOn();
        if (const auto call = leaveCall) call();
    }
}

// ---- single rewards

void RewardPanel::ShowReward(const std::vector<RewardItem>& rewards, std::function<void()> done) {
    if (rewards.empty()) {
        if (done) done();
        return;
    }
    for (const RewardItem& reward : rewards) waiting.push_back({reward, {}});
    waiting.back().shown = std::move(done);
    const bool isOneInSight = IsOpen() && mode == Mode::Single && !HasBeenSeen();
    Open(Mode::Single);
    if (!isOneInSight) ShowNext();
}

bool RewardPanel::HasBeenSeen() const {
    constexpr double kSeconds = 1.8; // for each
    return Clock::GameTime() - shownAt > kSeconds;
}

void RewardPanel::ShowNext() {
    const auto [reward, shown] = std::move(waiting.front());
    waiting.pop_front();
    inSight = {reward};
    item->SetNewRewardItem(reward);
    if (auto* pop = item->Owner().Get<MonoTransition>()) pop->Play();
    AudioManager::Instance().PlayEffect(AudioEnum::commonReward);
    purse->SetActive(false);
    isPurseDue = reward.type == ERewardItemType::Coin || reward.type == ERewardItemType::Cash;
    FillPurse();
    shownAt = Clock::GameTime();
    if (shown) shown();
}

// Lets the money in sight fly into a purse, as soon as the player's is known: it is in there already.
void RewardPanel::FillPurse() {
    constexpr double kSeconds = 1.2;
    const UserInfoKeeper* player = Module<UserInfoKeeper>::Instance();
    if (!isPurseDue || !player || !player->isMoneyKnown) return;
    isPurseDue = false;
    const RewardItem& reward = inSight.front(); // set by ShowNext
    const bool isCash = reward.type == ERewardItemType::Cash;
    const CurrencyType currency = isCash ? CurrencyType::Cash : CurrencyType::Coin;
    std::int64_t after = SeenMoney(reward.type);
    for (const Waiting& next : waiting)
        if (next.reward.type == reward.type) after -= next.reward.num;
    const std::int64_t before = after - reward.num;
    purse->SetActive(true);
    purseIcon->SetSprite(GameResManager::GetCurrencySprite(currency));
    purseNumber->Change(std::max<std::int64_t>(0, before), std::max<std::int64_t>(0, after), kSeconds);
    UICoinAnimation::Fly(Owner(), currency, item->Owner().Position(), purseIcon->Owner().Position());
}

// ---- several at once, and changes

void RewardPanel::ShowRewards(const std::vector<RewardItem>& rewards, RectTransform* target) {
    Open(Mode::Batch);
    inSight = rewards;
    batch->ShowRewards(rewards, target);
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

// ---- a ball that flies to its place

void RewardPanel::ShowBall(const RewardItem& reward, RectTransform& target) {
    Open(Mode::Ball);
    inSight = {reward};
    ball->SetNewEquipmentData(FindRow<EquipmentData>(reward.itemId));
    ball->SetNum(reward.num);
    ball->ShowTopInfo();
    const Vec2 middle = target.LocalRect().Center();
    ballTarget = target.Owner().ToWorld({middle.x, middle.y, 0});
    AudioManager::Instance().PlayEffect(AudioEnum::ballMoveUp);
}

void RewardPanel::SendBall() {
    constexpr float kRest = 0.5f, kFlight = 3; // seconds
    AudioManager::Instance().PlayEffect(AudioEnum::commonReward);
    ShrinkAway(ball->Owner(), kRest, kFlight);
    Tween::Move(ball->Owner(), ballTarget, kFlight)
        .SetDelay(kRest)
        .OnComplete(Guarded(this, &RewardPanel::GoOn));
}

// ---- the ball of the seventh day, which the lobby takes to its place

void RewardPanel::ShowSevenDayGuideBall(int equipId) {
    Open(Mode::Guide);
    ball->SetNewEquipmentData(FindRow<EquipmentData>(equipId));
    AudioManager::Instance().PlayEffect(AudioEnum::ballMoveUp);
}

void RewardPanel::SendGuideBall() {
    constexpr float kFlight = 1.25f; // seconds, which the lobby gives it
    AudioManager::Instance().PlayEffect(AudioEnum::seasonRewardCup);
    GAHelper::TutorialLog("fte_16");
    SignalMgr::Raise<EGameEvent::SevenDayCardAnimation>(Handle<RectTransform>(ball->Owner().rect));
    ShrinkAway(ball->Owner(), 0, kFlight);
    flight = CallAfter(*this, kFlight, [this] { EndGuide(); });
}

void RewardPanel::EndGuide() {
    SignalMgr::Raise<EGameEvent::OnTutorialSevenDayAnimFinish>();
    if (mode == Mode::Guide) GoOn(); // else another reward has come
}

// ---- a package, which the lobby takes into its shop

void RewardPanel::ShowPackageAnim() {
    constexpr double kSeconds = 1.2;          // until it flies by itself
    if (mode == Mode::Package) flight.Stop(); // a guide's ball still arrives
    Open(Mode::Package);
    Tween::KillAll(*package); // it may still be on its way
    package->SetLocalPosition({});
    package->SetLocalScale(Vec3::One());
    AudioManager::Instance().PlayEffect(AudioEnum::commonReward);
    flight = CallAfter(*this, kSeconds, [this] { SendPackage(); });
}

void RewardPanel::SendPackage() {
    constexpr float kFlight = 1; // seconds, which the lobby gives it
    if (mode != Mode::Package || phase == Phase::Leaving) return;
    phase = Phase::Flying;
    SignalMgr::Raise<EGameEvent::PackageAnimation>(Handle<RectTransform>(package->rect));
    ShrinkAway(*package, 0, kFlight);
    flight = CallAfter(*this, kFlight, [this] {
        if (mode == Mode::Package) GoOn();
    });
}

// ---- all flights

// The caller moves the prize.
void RewardPanel::ShrinkAway(Object& prize, float delay, float seconds) {
    constexpr float kSizeAtEnd = 0.2f;
    Tween::Scale(prize, prize.LocalScale() * kSizeAtEnd, seconds).SetDelay(delay);
    Unveil(delay, seconds);
}

// Shows what lies behind the panel, and so where the prize flies to.
void RewardPanel::Unveil(float delay, float seconds) {
    guideTexts->SetActive(false);
    hint->SetActive(false);
    Tween::Fade(*veil, 0, seconds).SetDelay(delay);
}

}
