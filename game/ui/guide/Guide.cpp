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

const UserInfoKeeper* User() { return Module<UserInfoKeeper>::Instance(); }

void Finish(ETutorialType type) {
    if (auto user = Module<UserInfoKeeper>::Instance()) user->FinishTutorial(type);
    NetworkManager::FinishTutorial(type);
}

}

// ---- guides that windows lead

void GuideManager::StartGuideEquip() {
    guidingEquip = true;
    guideEquipStage = GUIDE_EQUIP_TO_PAGE;
}
void GuideManager::FinishGuideEquip(bool syncServer) {
    guidingEquip = false;
    if (syncServer)
        Finish(ETutorialType::EquipLevelup);
    else
        Module<UserInfoKeeper>::Instance()->FinishTutorial(ETutorialType::EquipLevelup);
}

void GuideManager::FinishGuidePVP() {
    guidingTutorial = false;
    Finish(ETutorialType::PlayTutorial);
    AdjustHelper::OnFinishTutorial();
}

void GuideManager::FinishGuideOpenCard() {
    guidingOpenCard = false;
    Module<UserInfoKeeper>::Instance()->FinishTutorial(ETutorialType::OpenCard);
}

void GuideManager::StartGuideEquipPin() {
    guidingEquipPin = true;
    guideEquipPinStage = GUIDE_EQUIP_PIN_START;
}
void GuideManager::FinishGuideEquipPin() {
    guidingEquipPin = false;
    Finish(ETutorialType::EquipPin);
}

// ---- what is seen

void GuideManager::GuideRect(engine::RectTransform* target, bool transparent) {
    if (auto* overlay = GuideOverlay::Current(); overlay && target) overlay->Light(*target, transparent);
}
void GuideManager::MaskCenter() {
    if (auto* overlay = GuideOverlay::Current()) overlay->BlockTarget();
}
void GuideManager::HideGuide() {
    if (auto* overlay = GuideOverlay::Current()) overlay->End();
}

void GuideManager::SetGuidePop(EFrameType type, engine::RectTransform* target, const std::string& term,
                               const std::vector<std::string>& parameters) {
    auto* overlay = GuideOverlay::Current();
    if (!overlay || !target) return;
    const char* news = type == EFrameType::CustomCLub     ? "guide_club"
                       : type == EFrameType::CustomFriend ? "guide_friends"
                                                          : nullptr;
    overlay->Say(type, *target, [said = news ? std::string(news) : term, parameters] {
        return parameters.empty() ? LocalizeKey::Get(said)
                                  : LocalizeKey::Format(said, LocalizeKey::Get(parameters[0]));
    });
}

void GuideManager::SetGuidePopToggle(bool on) {
    if (auto* overlay = GuideOverlay::Current(); overlay && !on) overlay->Hide();
}

// ---- guides that run by themselves

namespace {

using Type = EGuideProxyType;

struct GuideProxy {
    Type type;
    EFrameType frame;
    EWindow window;
    int step;
    const char* description;
    bool isForced; // the spotlight stays
    bool isEnd;    // any of them ends the guide
};

constexpr GuideProxy kSteps[] = {
    {Type::BallUpgrade, EFrameType::Down, EWindow::MainPage, 0, "ball_guide_step_1", true, false},
    {Type::BallUpgrade, EFrameType::Down, EWindow::Equip, 0, "ball_guide_step_2", true, false},
    {Type::BallUpgrade, EFrameType::Down, EWindow::EquipBallPopup, 0, "ball_guide_step_3", false, true},
    {Type::BallUpgrade, EFrameType::Down, EWindow::EquipBallCompare, 0, "ball_guide_step_3", false, true},
    {Type::FragmentCompound, EFrameType::Down, EWindow::MainPage, 0, "equipment_pieces_can_merge", true,
     false},
    {Type::FragmentCompound, EFrameType::Up, EWindow::Equip, 0, "equipment_click_pieces_bar", true, false},
    {Type::FragmentCompound, EFrameType::Up, EWindow::Equip, 1, "euipment_", true, true},
    {Type::BallChangePos, EFrameType::Up, EWindow::Equip, 0, "tutorial_change_order_1", true, false},
    {Type::BallChangePos, EFrameType::Up, EWindow::Equip, 1, "tutorial_change_order_w", true, true},
    {Type::ClubOpened, EFrameType::CustomCLub, EWindow::MainPage, 0, "", true, false},
    {Type::FriendOpened, EFrameType::CustomFriend, EWindow::MainPage, 0, "", true, false},
};

// Since the player signed in.
bool shown[std::size(kSteps)] = {};

bool& IsShown(const GuideProxy& step) { return shown[&step - kSteps]; }

// The guide that the lobby is to begin. One that has begun leaves players free between its steps, and is no
// reason to wait.
Type NextGuide() {
    using Proxy = GuideProxyManager;
    const std::pair<Type, bool> guides[] = {{Type::BallUpgrade, Proxy::IsGuideUpgradeBall()},
                                            {Type::FragmentCompound, Proxy::IsGuideFragmentCompound()},
                                            {Type::ClubOpened, Proxy::IsGuideSocialClub},
                                            {Type::FriendOpened, Proxy::IsGuideSocialFriend}};
    for (auto [type, isDue] : guides)
        if (isDue && !IsShown(*std::ranges::find(kSteps, type, &GuideProxy::type))) return type;
    return Type::None;
}

// Whether all steps but the ends fit, and one of the ends.
template <class F> bool IsWhole(Type type, F&& fits) {
    bool hasEnd = false;
    for (const GuideProxy& step : kSteps) {
        if (step.type != type) continue;
        if (step.isEnd)
            hasEnd |= fits(step);
        else if (!fits(step))
            return false;
    }
    return hasEnd;
}

// A guide whose windows don't take part yet would never end.
bool CanBeLed(Type type) {
    return IsWhole(type, [](auto& step) { return Windows::KindOf(step.window).isGuided; });
}

void FinishChain(Type type) {
    if (type == Type::BallChangePos) Finish(ETutorialType::BallChange);
    if (type == Type::FragmentCompound) Finish(ETutorialType::FragmentCompound);
    if (type == Type::BallUpgrade) Finish(ETutorialType::EquipLevelup);
}

}

bool GuideManager::guiding() {
    const auto* overlay = GuideOverlay::Current();
    return guidingEquip || guidingOpenCard || guidingChest || guidingTutorial || guidingEquipPin ||
           (overlay && overlay->IsLighting()) || NextGuide() != EGuideProxyType::None;
}

engine::Object* GuideManager::CopyTransform(engine::RectTransform& control) {
    GuideOverlay* overlay = GuideOverlay::Current();
    return overlay ? &overlay->Copy(control) : nullptr;
}

void GuideManager::Reset() {
    guidingEquip = guidingOpenCard = guidingChest = guidingTutorial = guidingEquipPin = false;
    guideEquipStage = guideOpenCardStage = guideTutorialStage = guideEquipPinStage = 0;
    GuideProxyManager::CurrentType = EGuideProxyType::None;
    GuideProxyManager::IsGuideSocialClub = GuideProxyManager::IsGuideSocialFriend = false;
    std::ranges::fill(shown, false);
    SetGuidePopToggle(false);
}

void GuideProxyManager::SetGuide(WindowBase& window, int step) {
    const Type next = NextGuide();
    if (next == Type::None) return;
    CurrentType = next;
    StartUpGuide(window, step);
}

void GuideProxyManager::StartUpGuide(WindowBase& window, int step) {
    constexpr const char* kTag = "guide";
    if (CurrentType == Type::None) return GameLog::LogError(kTag, "no guide is running");
    auto* guided = dynamic_cast<IGuide*>(&window);
    if (!guided) return;
    const auto proxy = std::ranges::find_if(kSteps, [&](const GuideProxy& each) {
        return each.type == CurrentType && each.window == window.WindowId() && each.step == step;
    });
    if (proxy == std::end(kSteps))
        return GameLog::LogError(
            kTag, engine::Concat("nothing to point at in ", window.Owner().name, ", step ", step));
    if (std::exchange(IsShown(*proxy), true)) return;

    GuideManager::SetGuidePopToggle(false);
    engine::RectTransform* item = guided->GetGuideItem(CurrentType, step);
    if (!item && !proxy->isEnd) { // nothing is left to do there
        const GuideProxy* next = proxy + 1;
        if (next != std::end(kSteps) && next->type == proxy->type && next->window == proxy->window)
            StartUpGuide(window, next->step);
        return;
    }
    proxy->isForced ? GuideManager::GuideRect(item) : GuideManager::HideGuide();
    GuideManager::SetGuidePop(proxy->frame, item, proxy->description, guided->GetDescParams());
    if (!IsWhole(CurrentType, IsShown)) return;
    FinishChain(std::exchange(CurrentType, Type::None));
}

const EquipItem* GuideProxyManager::GetBallUpgradeGuideItem() {
    const auto equipment = Module<EquipDataKeeper>::Instance();
    if (!equipment) return nullptr;
    const std::vector<EquipItem>& balls = equipment->GetOwnedBallList();
    const auto ready = std::ranges::find_if(balls, CanLevelUp);
    return ready == balls.end() ? nullptr : &*ready;
}

bool GuideProxyManager::IsGuideUpgradeBall() {
    return User() && User()->guideEquip && CanBeLed(Type::BallUpgrade) && GetBallUpgradeGuideItem();
}
bool GuideProxyManager::IsGuideFragmentCompound() {
    return User() && User()->guideFragmentCompound && CanBeLed(Type::FragmentCompound) &&
           Module<FragmentManager>::Instance()->IsShowRedDot() > 0;
}
bool GuideProxyManager::IsGuideBallChangePos() { return User() && User()->guideChangeBallPos; }

}
