// The lobby's page to play from. In the middle is a carousel with a card for each way to play (ModeCard);
// beside it are buttons for the season pass, the wheel, gifts and whatever else waits for the player.
#include "common/records/AccountRecords.h"
#include "engine/base/Clock.h"
#include "game/api/AccountRoutes.h"
#include "game/api/PurchaseRoutes.h"
#include "game/api/SeasonPassRoutes.h"
#include "game/api/WheelRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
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
#include "game/lobby/ActivityCell.h"
#include "game/lobby/ModeCard.h"
#include "game/lobby/Races.h"
#include "game/play/ToturialPlay.h"
#include "game/ui/actions/LobbyOffers.h"
#include "game/ui/cells/TokenVialityItem.h"
#include "game/ui/cells/UICoinAnimation.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/transition/Transition.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "game/ui/framework/widgets/RedDotControl.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/openings/WheelWindowData.h"

using namespace engine;

namespace game {

namespace {

constexpr Mode kModes[] = {
    {EModeType::Solo, "mode_ladder", "Prefab/ModeLadder", "mode_season_ends", true},
    {EModeType::None, "mode_levels", "Prefab/ModeLevels", "mode_season_ends", true},
    {EModeType::Tournament, "mode_cup", "Prefab/ModeCup", "mode_season_ends", false},
    {EModeType::Activity, "mode_challenge", "Prefab/ModeChallenge", "mode_challenge_next", true},
    {EModeType::FunPlay, "mode_fun", "Prefab/ModeFun", "fun_next", true},
};
// The places of these cards. On days without a challenge, its card is missing.
constexpr int kLadder = 0, kCup = 2, kChallenge = 3;
static_assert(kModes[kLadder].type == EModeType::Solo && kModes[kCup].type == EModeType::Tournament &&
              kModes[kChallenge].type == EModeType::Activity);

class MatchModeWindow final : public WindowBase {
public:
    static void FillSample() {
        constexpr std::int64_t kDay = 24 * 3600;
        LuckyTreasureRefreshData treasure;
        treasure.timer = int(2 * kDay + 4 * 3600);
        treasure.enterIcon = "17";
        Treasures().RefreshData(ServerActivityData{.luckyData = treasure});
        for (EWindow beside : {EWindow::Bonus, EWindow::Wheel, EWindow::GiftBag, EWindow::PettyWnd,
                               EWindow::BowlingChallenge, EWindow::MailList, EWindow::FunPlayChooseMode})
            Windows::FillSample(beside);
    }

    void OnCreate() override {
        Object& row = modes->Owner().Need<ScrollView>().Content()->Owner();
        for (const Mode& mode : kModes) {
            if (mode.type == EModeType::Activity && !Challenge().Opended()) continue;
            Object& cell = NeedNew("Cell/ModeCard", row);
            const auto moveToMiddle = [this, card = int(cards.size())] { modes->ChangeTo(card); };
            cell.Need<Button>().clicked.Connect(this, moveToMiddle);
            cards.push_back(cell.Need<ModeCard>());
            cards.back()->Show(mode);
        }
        modes->changed.Connect(this, &Self::OnChooseMode);
    }

    void OnUpdate() override {
        Pass().Update();
        if (isUnlockDue) UnlockFeature();
        if (Clock::RealTime() < nextDots) return;
        nextDots = Clock::RealTime() + 1;
        UpdateWheelDot(); // spins and gifts come back by themselves
        UpdateBonusDot();
        cards.at(kCup)->Refresh(); // it counts down to a free entry, and its data may come late
    }

private:
    // ---- coming and going

    void Listen() {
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

    void OnEnterBegin(const std::any&) override {
        Listen();
        isBehindPopup = UIManager::Instance().currentPopupWindowCount() > 0;
        RefreshCards();
        Achievements().CheckSyncAchievement();
        Module<MailDataKeeper>::Instance()->CheckSyncMailList();
        const auto onWheels = [isOpen = ThisOpening(), this](EErrorCode, const std::string&) {
            if (isOpen()) UpdateWheelDot();
        };
        NetworkManager::GetWheelData({EWheelType::FreeWheel, EWheelType::SuperWheel}, onWheels);
        ShowUnlocked();
        UpdateWheelDot();
        UpdateBonusDot();
        UpdateLimitBagDot();
        UpdateSeason();
        OnActivityRefresh();
        CheckScrollPosition();
    }

    void OnEnterEnd(const std::any&) override {
        if (!GuideManager::guidingTutorial) {
            modes->Owner().Need<ScrollView>().SetEnabled(true);
            if (!GuideManager::guidingChest) UnlockFeature();
        } else if (GuideManager::guideTutorialStage == GuideManager::GUIDE_TUTORIAL_CLICK_BALL) {
            UIManager::Instance().ShowSevenDayGuideBall(); // OnFinishSevenDayGuide follows
        } else if (GuideManager::guidingPVP()) {
            GuidePVP();
        }
    }

    void OnLeaveBegin() override { subscriptions.Clear(); }

    // The tutorial has shown the ball that players get after seven days, and leads on to the first match.
    void OnFinishSevenDayGuide() {
        if (!GuideManager::guidingTutorial) return;
        GuideManager::guideTutorialStage = GuideManager::GUIDE_TUTORIAL_PVP;
        ToturialPlay::NoteDone(ToturialPlay::EDone::Gift);
        GuidePVP();
    }

    void GuidePVP() {
        modes->ChangeTo(kLadder, false);
        modes->Owner().Need<ScrollView>().SetEnabled(false); // a finger on the button would drag the cards
        SignalMgr::Raise<EGameEvent::GuidePVP>();            // the ladder's card lights its button
    }

    // ---- the cards

    void OnChooseMode(int card) {
        MoveOnlyCurrentCard();
        SignalMgr::Raise<EGameEvent::ChooseMainMode>(cards.at(std::size_t(card))->Type());
    }

    void MoveOnlyCurrentCard() {
        for (int i = 0; i < int(cards.size()); i++) cards[std::size_t(i)]->StandStill(i != modes->Current());
    }

    void RefreshCards() {
        MoveOnlyCurrentCard();
        for (auto& card : cards) card->Refresh();
    }

    // Begins with the ladder, or with the challenge if the game has just led into it by itself. After the
    // day's fourth match on the ladder, players see the cup instead if they haven't played it yet. While all
    // ways to compete are locked, the cards stay where they were.
    void CheckScrollPosition() {
        constexpr int kLadderMatches = 4;
        if (Challenge().NeedShowEnter()) // its card, or that of the fun modes if the challenge has just ended
            return modes->ChangeTo(kChallenge, false);
        if (Preferences::MainLadderCount != kLadderMatches || Preferences::TournamentCount > 0)
            return modes->ChangeTo(kLadder, false);
        if (UserFeatureManager::Instance().IsUnlocked(kRaces)) modes->ChangeTo(kCup, false);
    }

    // ---- beside them

    void UpdateSeason() {
        pass->RefreshItem(false);
        seasonArrow->SetActive(season->Owner().IsActiveSelf() &&
                               (Player().guideToken || Pass().IsCanAward()));
    }

    // Shows how many things wait behind a button, which moves as long as there are any.
    void ShowCount(int count, RedDotControl& dot, MonoTransition& movement) const {
        dot.ShowCount(count);
        if (count <= 0)
            movement.Stop(true);
        else if (!movement.IsPlaying() && !isBehindPopup)
            movement.Play();
    }

    void OnShowPopupMask(bool isCovered) {
        isBehindPopup = isCovered;
        const auto setPaused = [isCovered](auto& movement) {
            if (isCovered)
                movement.Pause();
            else
                movement.Resume();
        };
        setPaused(*wheelMovement);
        setPaused(*bonusMovement);
        setPaused(*arrowMovement);
        activity->SetPaused(isCovered);
        UpdateWheelDot();
        UpdateBonusDot();
    }

    void UpdateBonusDot() {
        const BonusWheelDataKeeper& keeper = Bonus();
        const int giftsOfDay = keeper.IsSevenDayRewardAvailable() ? 1 : 0;
        ShowCount(keeper.GetFreeRewardDotCount() + giftsOfDay, *bonusDot, *bonusMovement);
    }

    void UpdateWheelDot() {
        ShowCount(Module<WheelDataKeeper>::Instance()->GetWheelDotCount(), *wheelDot, *wheelMovement);
    }

    void UpdateLimitBagDot() { pettyDot->ShowCount(Perks().LimitBagDotNumber()); }
    void OnActivityRefresh() { activity->Refresh(); }

    // ---- what opens as the player gets on

    void ShowUnlocked() {
        for (auto& [feature, entry] : entries)
            (*entry)->Owner().SetActive(UserFeatureManager::Instance().IsUnlocked(feature));
    }

    // At each visit, one thing opens that the player has come far enough for.
    void UnlockFeature() {
        isUnlockDue = false;
        if (GuideManager::guiding()) return;
        if (UIManager::Instance().InFront() != EFront::Page) {
            isUnlockDue = true;
            return;
        }
        for (auto& [feature, entry] : entries)
            if (Reveal(feature, (*entry)->Owner())) return;
        if (!UserFeatureManager::Instance().IsUnlocked(Features::ALL_MATCH)) UnlockRace();
    }

    void UnlockRace() {
        for (Features race : kRaces) {
            bool isFirst = false;
            if (!UserFeatureManager::Instance().TryToUnlock(race, &isFirst)) continue;
            if (!isFirst) return; // it was open before
            modes->ChangeTo(kCup);
            return SignalMgr::Raise<EGameEvent::UnlockBowlingRace>();
        }
    }

    // If the feature opens just now, its button slides in from the side. Returns whether it has.
    bool Reveal(Features feature, Object& entry) {
        constexpr float kFar = 1000, kSeconds = 1; // canvas units
        bool isFirst = false;
        UserFeatureManager::Instance().TryToUnlock(feature, &isFirst);
        if (!isFirst) return false;
        entry.SetActive(true);
        if (feature == Features::Token) UpdateSeason();
        entry.Parent()->rect->Rebuild();
        const Vec2 place = entry.rect->AnchoredPosition();
        Tween slide = Tween::Anchored(*entry.rect, {place.x - kFar, place.y}, kSeconds).SetFrom();
        slide.SetEase(Ease::OutBack);
        if (feature == Features::Subscription) slide.OnComplete(Guarded(this, &Self::OnSubscriptionRevealed));
        return true;
    }

    // A point flies to the season pass. It is only for show: the server gives none.
    void OnSubscriptionRevealed() {
        UICoinAnimation::Fly(Owner(), TokenVialityItem::GetVialitySprite(), Owner().Position(),
                             pass->GetTargetPos());
        NetworkManager::FinishTutorial(ETutorialType::TokenEffect);
    }

    // ---- after the window with gifts. `sevenRewarded`: the player has taken the gift of the day there.

    void OnCloseBonus(bool sevenRewarded) {
        auto offer = WhileShown(&Self::OfferAfterBonus);
        UIManager::Instance().OfferNext([offer, sevenRewarded](UIManager&) { offer(sevenRewarded); });
    }

    // On certain days, players are led to the cup or to the super wheel; on all others to an offer.
    void OfferAfterBonus(bool sevenRewarded) {
        constexpr int kCupDay = 2;   // the second day on which the player is here
        constexpr int kWheelDay = 3; // the fourth of the seven days with gifts: these count from 0
        const UserInfoKeeper& user = Player();
        const bool isGuiding = GuideManager::guiding();
        const auto& cup = Cups().tournamentInfo;
        const bool isCupFree = cup && cup->enterFree;
        if (!isGuiding && user.loginDay == kCupDay && !hasOfferedCup && isCupFree) {
            hasOfferedCup = true;
            return modes->ChangeTo(kCup);
        }
        const SevenDayInfo* days = Bonus().GetSevenDayInfo();
        const bool isWheelDay = days && days->currentIndex == kWheelDay;
        if (sevenRewarded && isWheelDay && !user.guideEquipPin && !isGuiding)
            return OpenWheel(EWheelType::SuperWheel);
        if (!CheckGiftBag()) CheckDisplayPackage(true);
    }

    void OnSevenDayCardFly(Handle<RectTransform> flying) {
        constexpr float kSeconds = 1.25f;
        if (flying)
            Tween::Move(flying->Owner(), bonus->Owner().Position(), kSeconds).SetEase(Ease::InOutSine);
    }

    // ---- buttons

    void OpenWheel(EWheelType type) {
        UIManager::Instance().ShowPopupWindow(EWindow::Wheel, ShowOption::Data(WheelWindowData{type}));
    }

    void OnWheel() {
        GAHelper::DesignEvent("click_wheel");
        if (Module<WheelDataKeeper>::Instance()->IsSubscriptionJump())
            return OpenWheel(EWheelType::SuperWheel);
        UIManager::Instance().ShowPopupWindow(EWindow::Wheel); // it chooses which of both to show
    }

    void OnBonus() {
        GAHelper::DesignEvent("click_bonus");
        UIManager::Instance().ShowPopupWindow(EWindow::Bonus);
    }

    void OnPetty() { Request(&NetworkManager::PrettyRefreshRequest, &Self::OnPettyRefreshed); }
    void OnPettyRefreshed() { UIManager::Instance().ShowPopupWindow(EWindow::PettyWnd); }

    void OnSeason() { Request(&NetworkManager::TokenRefreshRequest, &Self::OpenSeason); }

    void OpenSeason() {
        GAHelper::DesignEvent("click_token");
        UIManager::Instance().ShowWindow(EWindow::TokenWnd);
    }

    using Self = MatchModeWindow;
    Part<Carousel> modes{this, "modes"};
    Part<TokenVialityItem> pass{this, "token"};
    Part<> seasonArrow{this, "seasonArrow"};
    Part<MonoTransition> wheelMovement{this, "wheel/alive"}, bonusMovement{this, "bonus/alive"},
        arrowMovement{this, "seasonArrow"};
    Part<ActivityCell> activity{this, "activity"};
    Part<RedDotControl> wheelDot{this, "wheel/dot"}, bonusDot{this, "bonus/dot"}, pettyDot{this, "petty/dot"};
    Part<Button> wheel{this, "wheel", &Self::OnWheel}, bonus{this, "bonus", &Self::OnBonus},
        petty{this, "petty", &Self::OnPetty}, season{this, "token", &Self::OnSeason};

    // The buttons that are hidden until the player has come far enough, in the order in which they appear.
    const struct {
        Features feature;
        Part<Button>* entry;
    } entries[3] = {
        {Features::Token, &season}, {Features::Subscription, &petty}, {Features::SpinRoulette, &wheel}};

    std::vector<Handle<ModeCard>> cards; // there as long as the window
    bool isUnlockDue = false;            // UnlockFeature waits until no popup is open
    double nextDots = 0;                 // when to count anew what waits, on the real-time clock
    bool hasOfferedCup = false;
    bool isBehindPopup = false; // then nothing moves
    Subscriptions subscriptions;
};
REGISTER_WINDOW(MatchMode, MatchModeWindow, Page, "MatchMode", "匹配模式界面")

}

}
