// The lobby's page to play from: a card for each way to play, and what else waits for the player beside them.
#include "common/records/AccountRecords.h"
#include "engine/base/Clock.h"
#include "engine/scene/Layout.h"
#include "game/api/AccountRoutes.h"
#include "game/api/PurchaseRoutes.h"
#include "game/api/SeasonPassRoutes.h"
#include "game/api/WheelRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/keepers/WheelDataKeeper.h"
#include "game/data/managers/ActivityManager.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/PerttyManager.h"
#include "game/data/managers/TokenManager.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/lobby/ModeCard.h"
#include "game/play/ToturialPlay.h"
#include "game/ui/actions/LobbyOffers.h"
#include "game/ui/cells/TokenVialityItem.h"
#include "game/ui/cells/UICoinAnimation.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/transition/Transition.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "game/ui/framework/widgets/RedDotControl.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/openings/WheelWindowData.h"
#include "game/ui/showcase/ShowcaseView.h"

using namespace engine;

namespace game {

namespace {

constexpr Mode kModes[] = {
    {EModeType::Solo, "mode_ladder", "Prefab/ModeLadder", true},
    {EModeType::None, "mode_levels", "Prefab/ModeLevels", true},
    {EModeType::Tournament, "mode_cup", "Prefab/ModeCup", false},
    {EModeType::Activity, "mode_challenge", "Prefab/ModeChallenge", true}, // on days that have one
    {EModeType::FunPlay, "mode_fun", "Prefab/ModeFun", true},
};
constexpr int kLadder = 0, kCup = 2, kChallenge = 3;

class MatchModeWindow final : public WindowBase {
public:
    static void FillSample();
    void OnCreate() override;
    void OnUpdate() override;

private:
    void OnEnterBegin(const std::any& data) override;
    void OnEnterEnd(const std::any& data) override;
    void OnLeaveBegin() override { subscriptions.Clear(); }
    void Listen();
    void OnFinishSevenDayGuide();
    void GuidePVP();

    // ---- the cards
    void OnChooseMode(int card) {
        LetOneMove();
        SignalMgr::Raise<EGameEvent::ChooseMainMode>(kModes[card].type);
    }
    void LetOneMove() {
        for (int i = 0; i < int(cards.size()); i++) cards[std::size_t(i)]->StandStill(i != modes->Current());
    }
    void RefreshCards() {
        LetOneMove();
        for (auto& card : cards) {
            card->Refresh();
            card->CatchUp();
        }
    }
    void CheckScrollPosition();

    // ---- beside them
    void UpdateSeason();
    void ShowWaiting(RedDotControl& dot, MonoTransition& life, int count) const;
    void OnShowPopupMask(bool isCovered);
    void UpdateBonusDot();
    void UpdateWheelDot();
    void UpdateLimitBagDot();
    void OnActivityRefresh();
    Tween SwellName();
    void ShowUnlocked();
    void UnlockFeature();
    bool Reveal(Features feature);
    void OnSubscriptionRevealed();

    // ---- what others ask for
    void OnCloseBonus(bool sevenRewarded);
    void OfferAfterBonus(bool sevenRewarded);
    void OnSevenDayCardFly(Handle<RectTransform> flying);

    void OpenWheel(EWheelType type);
    void OnWheel();
    void OnBonus();
    void OnPetty();
    void OnPettyRefreshed() { UIManager::Instance().ShowPopupWindow(EWindow::PettyWnd); }
    void OnActivity() { UIManager::Instance().ShowPopupWindow(EWindow::ActivityWnd); }
    void OnSeason();
    void OpenSeason();

    using Self = MatchModeWindow;
    Part<Carousel> modes{this, "modes"};
    Part<TokenVialityItem> pass{this, "token"};
    Part<> seasonArrow{this, "seasonArrow"};
    Part<MonoTransition> wheelLife{this, "wheel/alive"},
        bonusLife{this, "bonus/alive"}; // something waits there
    Part<MonoTransition> arrowLife{this, "seasonArrow"};
    Part<Text> activityName{this, "activity/label"};
    Part<Image> activityIcon{this, "activity/icon"};
    Part<ShowcaseView> activityBall{this, "activity/ball"};
    Part<CountdownLabel> activityTime{this, "activity/time"};
    Part<RedDotControl> wheelDot{this, "wheel/dot"}, bonusDot{this, "bonus/dot"}, pettyDot{this, "petty/dot"};
    Part<Button> wheel{this, "wheel", &Self::OnWheel}, bonus{this, "bonus", &Self::OnBonus},
        petty{this, "petty", &Self::OnPetty}, activity{this, "activity", &Self::OnActivity},
        season{this, "token", &Self::OnSeason};

    // What opens as the player gets on, in this order.
    const struct {
        Features feature;
        Part<Button>* entry;
    } entries[3] = {
        {Features::Token, &season}, {Features::Subscription, &petty}, {Features::SpinRoulette, &wheel}};

    std::vector<Handle<ModeCard>> cards;
    bool checksUnlocks = false; // as soon as no popup is open
    double nextDots = 0;
    bool hasOfferedCup = false;
    bool isBehindPopup = false; // where nothing moves
    Tween swelling;
    Subscriptions subscriptions;
};
REGISTER_WINDOW(MatchMode, MatchModeWindow, Page, "MatchMode", "匹配模式界面")

// What waits for the player.
void MatchModeWindow::FillSample() {
    constexpr std::int64_t kDay = 24 * 3600;
    LuckyTreasureRefreshData treasure;
    treasure.timer = int(2 * kDay + 4 * 3600);
    treasure.enterIcon = "17";
    Module<ActivityManager>::Instance()->RefreshData(ServerActivityData{.luckyData = treasure});
    for (EWindow beside : {EWindow::Bonus, EWindow::Wheel, EWindow::GiftBag, EWindow::PettyWnd,
                           EWindow::BowlingChallenge, EWindow::MailList, EWindow::FunPlayChooseMode})
        Windows::FillSample(beside);
}

// ---- coming and going

void MatchModeWindow::OnCreate() {
    Object& row = modes->Owner().Need<ScrollView>().Content()->Owner();
    for (const Mode& mode : kModes) {
        if (mode.type == EModeType::Activity && !Module<BowlingChallengeManager>::Instance()->Opended())
            continue;
        Object* cell = Instantiate("Cell/ModeCard", &row);
        if (!cell) continue;
        cell->Need<Button>().clicked.Connect(this,
                                             [this, card = int(cards.size())] { modes->ChangeTo(card); });
        cards.push_back(cell->Need<ModeCard>());
        cards.back()->Show(mode);
    }
    modes->changed.Connect(this, &MatchModeWindow::OnChooseMode);
    activityTime->ended.Connect(this, &MatchModeWindow::OnActivityRefresh);
}

void MatchModeWindow::Listen() {
    subscriptions.Clear();
    subscriptions.Add<EGameEvent::UpdateBonusDot>(this, &Self::UpdateBonusDot);
    subscriptions.Add<EGameEvent::DisplayPopupMask>(this, &Self::OnShowPopupMask);
    subscriptions.Add<EGameEvent::UpdateWheelDot>(this, &Self::UpdateWheelDot);
    subscriptions.Add<EGameEvent::RefreshLimitDot>(this, &Self::UpdateLimitBagDot);
    subscriptions.Add<EGameEvent::TokenRefresh>(this, &Self::UpdateSeason);
    subscriptions.Add<EGameEvent::TokenGuide>(this, &Self::UpdateSeason);
    subscriptions.Add<EGameEvent::ActivityRefresh>(this, &Self::OnActivityRefresh);
    subscriptions.Add<EGameEvent::ChangeLanguage>(this, &Self::RefreshCards);
    subscriptions.Add<EGameEvent::ChangeLanguage>(this, &Self::UpdateSeason);
    subscriptions.Add<EGameEvent::OnSyncData>(this, &Self::RefreshCards);
    subscriptions.Add<EGameEvent::OnCloseBonus>(this, &Self::OnCloseBonus);
    subscriptions.Add<EGameEvent::SevenDayCardAnimation>(this, &Self::OnSevenDayCardFly);
    subscriptions.Add<EGameEvent::OnTutorialSevenDayAnimFinish>(this, &Self::OnFinishSevenDayGuide);
}

void MatchModeWindow::OnEnterBegin(const std::any&) {
    Listen();
    isBehindPopup = UIManager::Instance().currentPopupWindowCount() > 0;
    RefreshCards();
    Module<AchievementDataKeeper>::Instance()->CheckSyncAchievement();
    Module<MailDataKeeper>::Instance()->CheckSyncMailList();
    NetworkManager::GetWheelData({EWheelType::FreeWheel, EWheelType::SuperWheel},
                                 [isOpen = ThisOpening(), this](EErrorCode, const std::string&) {
                                     if (isOpen()) UpdateWheelDot();
                                 });
    ShowUnlocked();
    UpdateWheelDot();
    UpdateBonusDot();
    UpdateLimitBagDot();
    UpdateSeason();
    OnActivityRefresh();
    CheckScrollPosition();
}

void MatchModeWindow::OnEnterEnd(const std::any&) {
    if (GuideManager::guidingTutorial) {
        if (GuideManager::guideTutorialStage == GuideManager::GUIDE_TUTORIAL_CLICK_BALL)
            UIManager::Instance().ShowSevenDayGuideBall();
        else if (GuideManager::guidingPVP())
            GuidePVP();
        return;
    }
    modes->Owner().Need<ScrollView>().SetEnabled(true);
    if (!GuideManager::guidingChest) UnlockFeature();
}

void MatchModeWindow::OnUpdate() {
    Module<TokenManager>::Instance()->Update();
    if (checksUnlocks) UnlockFeature();
    if (Clock::RealTime() < nextDots) return;
    nextDots = Clock::RealTime() + 1; // gifts and spins come back by themselves
    UpdateWheelDot();
    UpdateBonusDot();
    cards[kCup]->Refresh(); // its data may come late, and the way to its free entry is counted
}

// The ball that they can win has been shown: now to the first match.
void MatchModeWindow::OnFinishSevenDayGuide() {
    if (!GuideManager::guidingTutorial) return;
    GuideManager::guideTutorialStage = GuideManager::GUIDE_TUTORIAL_PVP;
    ToturialPlay::NoteDone(ToturialPlay::EDone::Gift);
    GuidePVP();
}

void MatchModeWindow::GuidePVP() {
    modes->ChangeTo(kLadder, false);
    modes->Owner().Need<ScrollView>().SetEnabled(false); // the button may be dragged too
    SignalMgr::Raise<EGameEvent::GuidePVP>();
}

// ---- the cards

// The ladder, unless a challenge has begun by itself. Who has played that for long today is shown the cup
// once; as long as that is locked, the cards stay where they were.
void MatchModeWindow::CheckScrollPosition() {
    constexpr int kLong = 4; // matches
    if (Module<BowlingChallengeManager>::Instance()->NeedShowEnter())
        return modes->ChangeTo(kChallenge, false);
    if (Preferences::MainLadderCount != kLong || Preferences::TournamentCount > 0)
        return modes->ChangeTo(kLadder, false);
    if (UserFeatureManager::Instance().IsUnlocked(
            {Features::MATCH_START, Features::SingleLevel, Features::Torments}))
        modes->ChangeTo(kCup, false);
}

// ---- beside them

void MatchModeWindow::UpdateSeason() {
    pass->RefreshItem(false);
    seasonArrow->SetActive(season->Owner().IsActiveSelf() &&
                           (Module<UserInfoKeeper>::Instance()->guideToken || Pass().IsCanAward()));
}

void MatchModeWindow::OnSeason() {
    Request(&NetworkManager::TokenRefreshRequest, &MatchModeWindow::OpenSeason);
}

void MatchModeWindow::OpenSeason() {
    GAHelper::DesignEvent("click_token");
    UIManager::Instance().ShowWindow(EWindow::TokenWnd);
}

void MatchModeWindow::ShowWaiting(RedDotControl& dot, MonoTransition& life, int count) const {
    dot.ShowCount(count);
    if (count <= 0)
        life.Stop(true);
    else if (!life.IsPlaying() && !isBehindPopup)
        life.Play();
}

void MatchModeWindow::OnShowPopupMask(bool isCovered) {
    isBehindPopup = isCovered;
    for (MonoTransition* moving : {wheelLife.Get(), bonusLife.Get(), arrowLife.Get()})
        isCovered ? moving->Pause() : moving->Resume();
    isCovered ? swelling.Pause() : swelling.Resume();
    UpdateWheelDot();
    UpdateBonusDot();
}

void MatchModeWindow::UpdateBonusDot() {
    const BonusWheelDataKeeper& keeper = *Module<BonusWheelDataKeeper>::Instance();
    ShowWaiting(*bonusDot, *bonusLife, keeper.GetFreeRewardDotCount() + keeper.IsSevenDayRewardAvailable());
}

void MatchModeWindow::UpdateWheelDot() {
    ShowWaiting(*wheelDot, *wheelLife, Module<WheelDataKeeper>::Instance()->GetWheelDotCount());
}

void MatchModeWindow::UpdateLimitBagDot() {
    pettyDot->ShowCount(Module<PerttyManager>::Instance()->LimitBagDotNumber());
}

void MatchModeWindow::OnActivityRefresh() {
    const ActivityManager& manager = *Module<ActivityManager>::Instance();
    const ActivityData* current = manager.CurrentActivityData();
    activity->Owner().SetActive(manager.HasActivitys() && !manager.LeftTime.IsOver());
    if (!current) return;
    const bool isHunt = current->type == EActivityType::FindTreasure;
    activityName->SetKey(isHunt ? "activity_search_treasure" : "activity_treasure");
    if (!swelling.IsAlive()) swelling = SwellName();
    activityTime->CountDown(manager.LeftTime);
    const auto ball = ParseNumber<int>(current->enterIcon);
    activityBall->Owner().SetActive(ball.has_value());
    activityIcon->Owner().SetActive(!ball);
    if (ball)
        activityBall->Show(
            [id = *ball](EquipDisplaySceneControl& scene) { scene.SetupCompareBowlingBall(id, true, 1); });
    else if (manager.luckyData && manager.luckyData->award)
        activityIcon->SetSprite(GameResManager::GetFragmentSprite(manager.luckyData->award->itemId));
}

Tween MatchModeWindow::SwellName() {
    constexpr float kUp = 0.5f, kDown = 0.3f, kRest = 1;
    Object& name = activityName->Owner();
    return Sequence::Create(activity->Owner())
        .Append(Tween::Scale(name, {1.2f, 1.2f, 1}, kUp))
        .Append(Tween::Scale(name, {1, 1, 1}, kDown))
        .AppendInterval(kRest)
        .SetCycles(Tween::kEndless);
}

// ---- what opens as the player gets on

void MatchModeWindow::ShowUnlocked() {
    for (auto& [feature, entry] : entries)
        (*entry)->Owner().SetActive(UserFeatureManager::Instance().IsUnlocked(feature));
}

// One at a time.
void MatchModeWindow::UnlockFeature() {
    checksUnlocks = false;
    if (GuideManager::guiding()) return;
    if (UIManager::Instance().InFront() != EFront::Page) {
        checksUnlocks = true;
        return;
    }
    for (auto& [feature, entry] : entries)
        if (Reveal(feature)) return;

    UserFeatureManager& features = UserFeatureManager::Instance();
    if (features.IsUnlocked(Features::ALL_MATCH)) return;
    for (Features feature : {Features::MATCH_START, Features::Torments, Features::SingleLevel}) {
        bool first = false;
        if (!features.TryToUnlock(feature, &first)) continue;
        if (!first) return;
        modes->ChangeTo(kCup);
        return SignalMgr::Raise<EGameEvent::UnlockBowlingRace>();
    }
}

// True when it has opened just now: it slides in from its side.
bool MatchModeWindow::Reveal(Features feature) {
    constexpr float kFar = 1000, kSeconds = 1;
    bool first = false;
    if (!UserFeatureManager::Instance().TryToUnlock(feature, &first) || !first) return false;
    Object& entry =
        (*std::ranges::find(entries, feature, [](auto& each) { return each.feature; })->entry)->Owner();
    entry.SetActive(true);
    if (feature == Features::Token) UpdateSeason();
    entry.Parent()->rect->Rebuild();
    const Vec2 place = entry.rect->AnchoredPosition();
    Tween slide = Tween::Anchored(*entry.rect, {place.x - kFar, place.y}, kSeconds).SetFrom();
    slide.SetEase(Ease::OutBack);
    if (feature == Features::Subscription)
        slide.OnComplete(Guarded(this, &MatchModeWindow::OnSubscriptionRevealed));
    return true;
}

// A point flies to the season pass, for the eye only: the server gives none.
void MatchModeWindow::OnSubscriptionRevealed() {
    UICoinAnimation::Fly(Owner(), TokenVialityItem::GetVialitySprite(), Owner().Position(),
                         pass->GetTargetPos());
    NetworkManager::FinishTutorial(ETutorialType::TokenEffect);
}

// ---- what others ask for

void MatchModeWindow::OnCloseBonus(bool sevenRewarded) {
    auto goOn = WhileShown(&MatchModeWindow::OfferAfterBonus);
    UIManager::Instance().OfferNext([goOn, sevenRewarded](UIManager&) { goOn(sevenRewarded); });
}

void MatchModeWindow::OfferAfterBonus(bool sevenRewarded) {
    const UserInfoKeeper& user = *Module<UserInfoKeeper>::Instance();
    const auto& tournament = Module<TournamentDataKeeper>::Instance()->tournamentInfo;
    const bool guiding = GuideManager::guiding();
    if (!guiding && user.loginDay == 2 && !hasOfferedCup && tournament && tournament->enterFree) {
        hasOfferedCup = true;
        return modes->ChangeTo(kCup);
    }
    constexpr int kWheelDay = 3; // shows players the super wheel
    const SevenDayInfo* days = Module<BonusWheelDataKeeper>::Instance()->GetSevenDayInfo();
    if (sevenRewarded && days && days->currentIndex == kWheelDay && !user.guideEquipPin && !guiding)
        return OpenWheel(EWheelType::SuperWheel);
    CheckGiftBag() || CheckDisplayPackage(true);
}

void MatchModeWindow::OnSevenDayCardFly(Handle<RectTransform> flying) {
    constexpr float kSeconds = 1.25f;
    if (flying) Tween::Move(flying->Owner(), bonus->Owner().Position(), kSeconds).SetEase(Ease::InOutSine);
}

void MatchModeWindow::OpenWheel(EWheelType type) {
    UIManager::Instance().ShowPopupWindow(EWindow::Wheel, ShowOption::Data(WheelWindowData{type}));
}

void MatchModeWindow::OnWheel() {
    GAHelper::DesignEvent("click_wheel");
    if (Module<WheelDataKeeper>::Instance()->IsSubscriptionJump()) return OpenWheel(EWheelType::SuperWheel);
    UIManager::Instance().ShowPopupWindow(EWindow::Wheel); // which chooses
}

void MatchModeWindow::OnBonus() {
    GAHelper::DesignEvent("click_bonus");
    UIManager::Instance().ShowPopupWindow(EWindow::Bonus);
}

void MatchModeWindow::OnPetty() {
    Request(&NetworkManager::PrettyRefreshRequest, &MatchModeWindow::OnPettyRefreshed);
}

}

}
