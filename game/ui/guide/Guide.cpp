/*
 * Decides which guide a new player sees next, and moves it from step to step. GuideManager keeps
 * the flags and stages of the guides that windows lead, and passes what is to be seen on to
 * GuideOverlay::Current(). GuideProxyManager works from the table guideSteps: SetGuide picks a
 * guide that is due, and StartUpGuide finds the row for the window, shows it and marks it.
 * CurrentType lasts from window to window until the guide is whole; the isShown marks last until
 * Reset.
 */
#include "game/ui/guide/Guide.h"

#include "common/records/AccountRecords.h"
#include "game/api/AccountRoutes.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/AdjustHelper.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FragmentManager.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/guide/GuideOverlay.h"

namespace game {

namespace {

using Type = EGuideProxyType;

UserInfoKeeper* User() { return Module<UserInfoKeeper>::Instance(); } // null before the sign-in

void FinishOnServer(ETutorialType type) {
    if (User()) User()->FinishTutorial(type);
    NetworkManager::FinishTutorial(type);
}

// ---- the steps of the guides that run by themselves

enum class Role {
    Step,   // the spotlight stays on the control
    End,    // the same. A guide may have several ends: any of them ends it
    FreeEnd // an end without a spotlight
};

// StartUpGuide sets isShown and Reset clears it. The number counts anew in each window, so a row
// is found by type, window and step together.
struct GuideStep {
    Type type;
    EFrameType frame;
    EWindow window;
    int step; // in this window
    const char* description;
    Role role;
    bool isShown = false; // since the player signed in
};

// Those of one guide in one window follow each other: StepAfter relies on it.
GuideStep guideSteps[] = {
    {Type::BallUpgrade, EFrameType::Down, EWindow::MainPage, 0, "ball_guide_step_1", Role::Step},
    {Type::BallUpgrade, EFrameType::Down, EWindow::Equip, 0, "ball_guide_step_2", Role::Step},
    {Type::BallUpgrade, EFrameType::Down, EWindow::EquipBallPopup, 0, "ball_guide_step_3", Role::FreeEnd},
    {Type::BallUpgrade, EFrameType::Down, EWindow::EquipBallCompare, 0, "ball_guide_step_3", Role::FreeEnd},
    {Type::FragmentCompound, EFrameType::Down, EWindow::MainPage, 0, "equipment_pieces_can_merge",
     Role::Step},
    {Type::FragmentCompound, EFrameType::Up, EWindow::Equip, 0, "equipment_click_pieces_bar", Role::Step},
    {Type::FragmentCompound, EFrameType::Up, EWindow::Equip, 1, "euipment_", Role::End}, // its real key
    {Type::BallChangePos, EFrameType::Up, EWindow::Equip, 0, "tutorial_change_order_1", Role::Step},
    {Type::BallChangePos, EFrameType::Up, EWindow::Equip, 1, "tutorial_change_order_w", Role::End},
    {Type::ClubOpened, EFrameType::CustomCLub, EWindow::MainPage, 0, "guide_club", Role::Step},
    {Type::FriendOpened, EFrameType::CustomFriend, EWindow::MainPage, 0, "guide_friends", Role::Step},
};

GuideStep* FindStep(Type type, EWindow window, int number) {
    for (GuideStep& step : guideSteps)
        if (step.type == type && step.window == window && step.step == number) return &step;
    return nullptr;
}

// The next one of the same guide in the same window, or null.
const GuideStep* StepAfter(const GuideStep& step) {
    // This steps on in memory, so the argument has to be an element of guideSteps itself, not a
    // copy.
    const GuideStep* next = &step + 1;
    const bool isThere =
        next != std::end(guideSteps) && next->type == step.type && next->window == step.window;
    return isThere ? next : nullptr;
}

// Whether all steps but the ends fit, and one of the ends.
template <class F> bool IsWhole(Type type, F&& fits) {
    // For BallUpgrade the rows of MainPage and Equip both have to fit, and then either
    // EquipBallPopup or EquipBallCompare is enough. A guide without an end in the table, such as
    // ClubOpened, is never whole.
    bool hasEnd = false;
    for (const GuideStep& step : guideSteps) {
        if (step.type != type) continue;
        if (step.role == Role::Step && !fits(step)) return false;
        if (step.role != Role::Step && fits(step)) hasEnd = true;
    }
    return hasEnd;
}

// A guide whose windows don't take part yet would never end.
bool CanBeLed(Type type) {
    return IsWhole(type, [](const GuideStep& step) { return Windows::KindOf(step.window).isGuided; });
}

// The guide that the lobby is to begin. One that has begun leaves players free between its steps.
Type NextGuide() {
    using Proxy = GuideProxyManager;
    // The order is the priority: if BallUpgrade and ClubOpened are both due, BallUpgrade comes
    // first.
    const std::pair<Type, bool> guides[] = {{Type::BallUpgrade, Proxy::IsGuideUpgradeBall()},
                                            {Type::FragmentCompound, Proxy::IsGuideFragmentCompound()},
                                            {Type::ClubOpened, Proxy::IsGuideSocialClub},
                                            {Type::FriendOpened, Proxy::IsGuideSocialFriend}};
    for (const auto& [type, isDue] : guides) {
        const GuideStep* first = FindStep(type, EWindow::MainPage, 0); // where all of these begin
        // The mark stays after the guide is over, so each is offered once until Reset, even if its
        // condition still holds.
        const bool hasBegun = first && first->isShown;
        if (isDue && !hasBegun) return type;
    }
    return Type::None;
}

void NoteFinished(Type type) {
    if (type == Type::BallChangePos) FinishOnServer(ETutorialType::BallChange);
    if (type == Type::FragmentCompound) FinishOnServer(ETutorialType::FragmentCompound);
    if (type == Type::BallUpgrade) FinishOnServer(ETutorialType::EquipLevelup);
}

}

// A guide that is merely due counts as well, so this can be true before the lobby has shown its
// first step.
bool GuideManager::guiding() {
    const auto* overlay = GuideOverlay::Current();
    return guidingEquip || guidingOpenCard || guidingChest || guidingTutorial || guidingEquipPin ||
           (overlay && overlay->IsLighting()) || NextGuide() != EGuideProxyType::None;
}

// ---- guides that windows lead

void GuideManager::StartGuideEquip() {
    guidingEquip = true;
    guideEquipStage = GUIDE_EQUIP_TO_PAGE;
}
// The local record is marked in both cases; syncServer only decides whether the server is told.
void GuideManager::FinishGuideEquip(bool syncServer) {
    guidingEquip = false;
    if (User()) User()->FinishTutorial(ETutorialType::EquipLevelup);
    if (syncServer) NetworkManager::FinishTutorial(ETutorialType::EquipLevelup);
}

void GuideManager::FinishGuidePVP() {
    guidingTutorial = false;
    FinishOnServer(ETutorialType::PlayTutorial);
    AdjustHelper::OnFinishTutorial();
}

void GuideManager::FinishGuideOpenCard() {
    guidingOpenCard = false;
    if (User()) User()->FinishTutorial(ETutorialType::OpenCard);
}

void GuideManager::StartGuideEquipPin() {
    guidingEquipPin = true;
    guideEquipPinStage = GUIDE_EQUIP_PIN_START;
}
void GuideManager::FinishGuideEquipPin() {
    guidingEquipPin = false;
    FinishOnServer(ETutorialType::EquipPin);
}

// Clears what both classes share, so that the next player's guides start from their first rows. It
// also runs when the overlay is destroyed.
void GuideManager::Reset() {
    guidingEquip = guidingOpenCard = guidingChest = guidingTutorial = guidingEquipPin = false;
    guideEquipStage = guideOpenCardStage = guideTutorialStage = guideEquipPinStage = 0;
    GuideProxyManager::CurrentType = EGuideProxyType::None;
    GuideProxyManager::IsGuideSocialClub = GuideProxyManager::IsGuideSocialFriend = false;
    for (GuideStep& step : guideSteps) step.isShown = false;
    SetGuidePopToggle(false);
}

// ---- what is seen. Without an interface there is no overlay.

void GuideManager::GuideRect(engine::RectTransform* target, bool transparent) {
    auto* overlay = GuideOverlay::Current();
    if (overlay && target) overlay->Light(*target, transparent);
}
void GuideManager::MaskCenter() {
    if (auto* overlay = GuideOverlay::Current()) overlay->BlockTarget();
}
void GuideManager::HideGuide() {
    if (auto* overlay = GuideOverlay::Current()) overlay->End();
}

engine::Object* GuideManager::CopyTransform(engine::RectTransform& control) {
    GuideOverlay* overlay = GuideOverlay::Current();
    return overlay ? &overlay->Copy(control) : nullptr;
}

void GuideManager::SetGuidePop(EFrameType type, engine::RectTransform* target, const std::string& term,
                               const std::vector<std::string>& parameters) {
    auto* overlay = GuideOverlay::Current();
    if (!overlay || !target) return;
    // Term and parameters are captured by value, because Wording keeps the function and calls it
    // again after a change of the language. The parameter is itself a key and is looked up inside,
    // so it changes language too. Only the first one is used.
    overlay->Say(type, *target, [term, parameters] {
        if (parameters.empty()) return LocalizeKey::Get(term);
        return LocalizeKey::Format(term, LocalizeKey::Get(parameters[0]));
    });
}

void GuideManager::SetGuidePopToggle(bool on) {
    auto* overlay = GuideOverlay::Current();
    if (overlay && !on) overlay->Hide();
}

// ---- guides that run by themselves

void GuideProxyManager::SetGuide(WindowBase& window, int step) {
    // If nothing new is due, CurrentType stays as it is, and a guide that has begun can go on in a
    // later window. If something is due, it takes the place of the current one.
    const Type next = NextGuide();
    if (next == Type::None) return;
    CurrentType = next;
    StartUpGuide(window, step);
}

void GuideProxyManager::StartUpGuide(WindowBase& window, int number) {
    constexpr const char* kTag = "guide";
    if (CurrentType == Type::None) return GameLog::LogError(kTag, "no guide is running");
    auto* guided = dynamic_cast<IGuide*>(&window);
    if (!guided) return;
    GuideStep* step = FindStep(CurrentType, window.WindowId(), number);
    if (!step)
        return GameLog::LogError(
            kTag, engine::Concat("nothing to point at in ", window.Owner().name, ", step ", number));
    if (step->isShown) return;
    // Marked before the window is asked for its control, so a step that is skipped below counts as
    // shown too, and the guide can still become whole.
    step->isShown = true;

    GuideManager::SetGuidePopToggle(false); // the step before
    engine::RectTransform* item = guided->GetGuideItem(CurrentType, number);
    // For FragmentCompound in Equip, a null at step 0 leads on to step 1 in the same window. For
    // BallUpgrade in MainPage the next row belongs to Equip, so nothing more happens here and
    // CurrentType waits for that window. An end without a control doesn't return: GuideRect and
    // SetGuidePop do nothing for null, and the guide can finish.
    if (!item && step->role == Role::Step) { // nothing is left to do there
        const GuideStep* next = StepAfter(*step);
        if (next) StartUpGuide(window, next->step);
        return;
    }
    // HideGuide has to come before SetGuidePop, because it also drops what the bubble speaks of.
    if (step->role == Role::FreeEnd)
        GuideManager::HideGuide();
    else
        GuideManager::GuideRect(item);
    GuideManager::SetGuidePop(step->frame, item, step->description, guided->GetDescParams());
    if (!IsWhole(CurrentType, [](const GuideStep& each) { return each.isShown; })) return;
    // CurrentType is cleared before the finish is noted, so that whatever this sets off finds no
    // guide running; hence the copy.
    const Type finished = CurrentType;
    CurrentType = Type::None;
    NoteFinished(finished);
}

bool GuideProxyManager::IsGuideUpgradeBall() {
    return User() && User()->guideEquip && CanBeLed(Type::BallUpgrade) && GetBallUpgradeGuideItem();
}
bool GuideProxyManager::IsGuideFragmentCompound() {
    return User() && User()->guideFragmentCompound && CanBeLed(Type::FragmentCompound) &&
           Module<FragmentManager>::Instance()->IsShowRedDot() > 0; // there as long as User()
}
bool GuideProxyManager::IsGuideBallChangePos() { return User() && User()->guideChangeBallPos; }

// The first ball in the list's order that CanLevelUp accepts. Null also stands for equipment that
// isn't there yet.
const EquipItem* GuideProxyManager::GetBallUpgradeGuideItem() {
    const EquipDataKeeper* equipment = Module<EquipDataKeeper>::Instance();
    if (!equipment) return nullptr;
    const std::vector<EquipItem>& balls = equipment->GetOwnedBallList();
    const auto ready = std::ranges::find_if(balls, CanLevelUp);
    return ready == balls.end() ? nullptr : &*ready;
}

}
