#include "game/ui/framework/UIManager.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/settings/Makers.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/Offers.h"
#include "game/data/managers/QuitRecord.h"
#include "game/ui/cells/RewardPanel.h"
#include "game/ui/framework/BubbleClicks.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/Draft.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/TipView.h"
#include "game/ui/framework/UnaskedPopups.h"
#include "game/ui/framework/Unseen.h"
#include "game/ui/framework/WaitPanel.h"
#include "game/ui/framework/widgets/UIHoldTrigger.h"
#include "game/ui/guide/GuideOverlay.h"
#include "game/ui/openings/BonusWindowData.h"
#include "game/ui/openings/MainLobbyWindowData.h"

#include <limits>

using namespace engine;

namespace game {

REGISTER_COMPONENT(UIManager)

UIManager::UIManager()
    : normalRoot(this, "windows"), popupRoot(this, "popups"), popupMask(this, "mask"),
      formerMask(this, "formerMask"), unasked(this, "popups"), bubbles(this, "bubbles"), tip(this, "tip"),
      wait(this, "wait"), rewards(this, "rewards"), logTrigger(this, "logTrigger", Optional) {}

UIManager& UIManager::Instance() {
    static Handle<UIManager> instance;
    if (!instance) instance = NeedNew("Prefab/Interface", Canvas::Main().Owner()).Need<UIManager>();
    return *instance;
}

// Whoever signs in next has seen nothing yet.
static void ForgetVisits() {
    shopState = {};
    lobbyState = {};
}

void UIManager::OnCreate() {
    ForgetVisits();
    ClearQueue();
    ForgetDrafts();
    CanvasInput::backPressed.Connect(this, &UIManager::OnBack);
    if (!logTrigger) return;
    logTrigger->onHold.Connect(this, &UIManager::OnClickLog);
    logTrigger->Owner().SetActive(Makers::areShown);
}

void UIManager::OnClickLog() {
    if (!GetPopupWindow(EWindow::Log)) ShowPopupWindow(EWindow::Log);
}

// What the player has got opens before offers do, and messages above both.
void UIManager::OnUpdate() {
    CheckBubbleTouch();
    unasked->HearTouches();
    if (HasPlayerSeenGains()) ClearRecordIfAllSeen();
    if (InFront() == EFront::Page) ShowNextQueued();
    if (!bubbles->IsOpen()) unasked->OpenNext();
    ShowNextMessage();
}

// ---- what is in front

WindowBase* UIManager::Front() const { return popupWindows.empty() ? GetTop() : popupWindows.back().Get(); }

EFront UIManager::InFront() const { return loadingShow() ? EFront::Waiting : FrontBehindWaiting(); }

EFront UIManager::FrontBehindWaiting() const {
    const GuideOverlay* guide = GuideOverlay::Current();
    if (bubbles->IsOpen()) return EFront::Bubble;
    if (rewards->Owner().IsActiveSelf()) return EFront::Reward;
    if (guide && guide->IsSeen()) return EFront::Guide;
    if (!popupWindows.empty()) return EFront::Popup;
    return GetTop() ? EFront::Page : EFront::Nothing;
}

void UIManager::OnBack() {
    if (!wait->MayLeave()) return;
    switch (FrontBehindWaiting()) {
    case EFront::Bubble:
        return bubbles->Close();
    case EFront::Reward:
        return rewards->Tap();
    case EFront::Popup:
    case EFront::Page:
        if (WindowBase* front = Front(); front && front->IsShown()) front->GoBack();
        return;
    case EFront::Guide: // as a tap beside what it shows
        return SignalMgr::Raise<EGameEvent::OnClickGuideMask>();
    case EFront::Waiting:
    case EFront::Nothing:
        return;
    }
}

bool UIManager::IsLaneInFront() const {
    const WindowBase* top = GetTop();
    return !preparing.expired() || (top && Windows::KindOf(top->WindowId()).isLane);
}

// Whether the player has seen all gains that were opened: nothing hides more of them, and the player rests on
// a page, or looks at the last ones.
bool UIManager::HasPlayerSeenGains() const {
    const auto hidesMore = [](auto& popup) { return popup && popup->Unseen().has_value(); };
    if (IsLaneInFront() || std::ranges::any_of(popupWindows, hidesMore)) return false;
    switch (InFront()) {
    case EFront::Reward:
        return rewards->IsAllSeen();
    case EFront::Popup:
        return Front() && Windows::KindOf(Front()->WindowId()).showsGains;
    case EFront::Page: // so there is one on top
        return GetTop()->IsInteractable();
    default:
        return false;
    }
}

// ---- what opens by itself

bool UIManager::IsFree() const { return unasked->IsFree(); }
void UIManager::OfferNext(Offer offer) { unasked->Add(UnaskedPopups::When::ThisArrival, std::move(offer)); }
void UIManager::OfferInLobby(Offer offer) { unasked->Add(UnaskedPopups::When::AnyArrival, std::move(offer)); }
void UIManager::OpenUnasked(const Offer& open) { unasked->OpenNow(open); }

// ---- plays

std::shared_ptr<void> UIManager::PrepareStage() {
    const std::shared_ptr<void> held = wait->Hold(std::numeric_limits<double>::infinity());
    preparing = held;
    unasked->Drop();
    return held;
}

void UIManager::ClearStage() {
    stage = std::make_shared<int>();
    messages.clear();
    QueueGains(rewards->Clear());
    WindowList leaving = popupWindows;
    WindowBase* message = GetPopupWindow(EWindow::CommonPopup);
    if (message && openMessage.comesFirst) Remove(leaving, *message); // the question about leaving
    LetLeave(leaving);
    CloseBubblePopup();
    GuideManager::HideGuide();
}

// ---- pages

Object& UIManager::WindowRoot() { return *normalRoot; }

WindowBase* UIManager::ShowWindow(EWindow id, ShowOption option) {
    if (id == EWindow::MainPage) { // where all ways back end: nothing lies below, and nobody plays
        GameUtil::EndBattle();
        if (!GetWindow(id)) ClearWindow();
    }
    WindowList above = popupWindows;
    std::erase_if(above, [id](auto& popup) {
        return !popup || popup->WindowId() == id || popup->WindowId() == EWindow::CommonPopup;
    });
    WindowBase* shown = StackWindowController::ShowWindow(id, std::move(option));
    if (shown) LetLeave(above);
    return shown;
}

void UIManager::BackToMainPage(ShowOption option) { ShowWindow(EWindow::MainPage, std::move(option)); }

static void GoToShop(UIManager& ui, CurrencyType currency) {
    ui.CloseAllPopupWindow();
    const WindowBase* top = ui.GetTop();
    if (top && top->WindowId() == EWindow::MainPage)
        SignalMgr::Raise<EGameEvent::GoToShopCurrencyPage>(currency);
    else
        ui.BackToMainPage(
            {MainLobbyWindowData{ELobbyPage::Shop, ShopWindowData{EShopPage::Currency, currency}}});
}
void UIManager::GotoCoinShop() { GoToShop(*this, CurrencyType::Coin); }
void UIManager::GoToCashShop() {
    if (CanBeHad(CostType::CP)) return GoToShop(*this, CurrencyType::Cash);
    GoToGifts();
}
void UIManager::GoToGifts() { ShowPopupWindow(EWindow::Bonus, {BonusWindowData{EBonusPage::FreeReward}}); }

// A window that is open as a popup becomes a page.
WindowBase* UIManager::Take(EWindow id) {
    WindowBase* popup = GetPopupWindow(id);
    if (!popup) return StackWindowController::Take(id);
    Remove(popupWindows, *popup);
    PlacePopupMask();
    return popup;
}

// ---- popups

WindowBase* UIManager::GetPopupWindow(EWindow id) const { return Find(popupWindows, id); }

// The one that is open, or one that is taken into the list; null when it can't be made.
WindowBase* UIManager::TakePopup(EWindow id) {
    if (WindowBase* open = GetPopupWindow(id)) return open;
    if (WindowBase* page = GetWindow(id)) page->Close();
    WindowBase* window = Take(id);
    if (window) popupWindows.push_back(*window);
    return window;
}

WindowBase* UIManager::ShowPopupWindow(EWindow id, ShowOption option) {
    const Windows::Kind& kind = Windows::KindOf(id);
    const bool waitsForLane = IsLaneInFront() && !kind.isForLane;
    const bool waitsForGains = kind.showsGains && GetPopupWindow(id);
    if (waitsForLane || waitsForGains) {
        QueuePopup(id, option.value);
        return nullptr;
    }
    WindowBase* window = TakePopup(id);
    if (!window) return nullptr;
    UnaskedPopups::SetUnasked(*window, false);
    CloseBubblePopup(); // or what it offers could still be touched, above the popup
    window->Owner().SetParent(&*popupRoot, false);
    window->Owner().SetAsLastSibling(); // before the mask, which lies right behind it
    PlacePopupMask();
    AudioManager::Instance().PlayEffect(AudioEnum::popupWindow);
    Enter(*window, *popupRoot, std::move(option));
    return window;
}

void UIManager::OnWindowClose(WindowBase& window) {
    const bool wasPopup = Remove(popupWindows, window);
    StackWindowController::OnWindowClose(window);
    if (wasPopup) PlacePopupMask();
}

void UIManager::CloseAllPopupWindow() { LetLeave(popupWindows); }

void UIManager::LetLeave(const WindowList& popups) {
    const WindowList leaving = popups; // a copy: it may be popupWindows itself
    for (auto& window : leaving)
        if (window && Remove(popupWindows, *window)) {
            QueueRestOf(*window);
            cacheWindows.push_back(window);
        }
    for (auto& window : leaving) { // one that closes unanswered may open others, also of these
        const bool isOpenAgain = window && GetPopupWindow(window->WindowId());
        if (window && !isOpenAgain) window->WindowLeave();
    }
    PlacePopupMask();
}

// ---- windows for developers

// Null for all windows but the lobby's own, which lie inside it.
static WindowBase* ShowOnLobbyPage(UIManager& ui, EWindow id, const ShowOption& option) {
    const auto* tab = std::ranges::find(kLobbyTabs, id, &LobbyTab::home);
    if (tab == std::end(kLobbyTabs)) return nullptr;
    const WindowBase* lobby = ui.ShowWindow(EWindow::MainPage, {MainLobbyWindowData{tab->tab}});
    if (!lobby) return nullptr;
    for (auto* stack : lobby->Owner().AllInChildren<StackWindowController>(false)) {
        WindowBase* window = stack->GetWindow(id);
        if (!window) continue;
        if (option.value.has_value()) window->Show(option.value);
        return window;
    }
    return nullptr;
}

WindowBase* UIManager::ShowSample(EWindow id) {
    const Windows::Kind& kind = Windows::KindOf(id);
    Windows::FillSample(id);
    const ShowOption option{kind.sample ? kind.sample() : std::any()};
    if (WindowBase* onPage = ShowOnLobbyPage(*this, id, option)) return onPage;
    return IsPopup(id) ? ShowPopupWindow(id, option) : ShowWindow(id, option);
}

void UIManager::ShowBehind(EWindow popup) {
    if (!IsPopup(popup)) return;
    const EWindow behind = Windows::KindOf(popup).behind.value_or(EWindow::MainPage);
    ShowBehind(behind);
    ShowSample(behind);
}

// ---- notices and bubbles

void UIManager::ShowTip(const std::string& text, bool instantShow) { tip->Show(text, instantShow); }

void Tip(const std::string& text) { UIManager::Instance().ShowTip(text, true); }
void TipTerm(const char* term, const std::string& value) { Tip(LocalizeKey::Format(term, value)); }

void UIManager::ShowBubblePopupWindow(BubblePopupWindow& bubble, const std::function<void()>& place) {
    bubbles->Show(bubble, place);
}
void UIManager::CloseBubblePopup() { bubbles->Close(); }
void UIManager::KeepBubble() { bubbles->KeepOpen(); }

// ---- waiting

void UIManager::WaitNetmessageLoading(IRequest* request) {
    if (request) wait->Add(*request);
}
void UIManager::TellOfWaiting(IRequest* request, const char* whatFor) {
    if (request) wait->Add(*request, false, whatFor);
}
std::shared_ptr<void> UIManager::ShowLoading(double spinnerAfter) { return wait->Hold(spinnerAfter); }
void UIManager::HideLoading() { wait->DropRequests(); }
bool UIManager::loadingShow() const { return wait->IsWaiting(); }

// ---- the control that throws the ball

void UIManager::LoadUserOperationUI() {
    if (operationUI) return;
    operationUI = Instantiate("Prefab/BowlingOperationUI", &Owner());
    if (operationUI) operationUI->SetSiblingIndex(0);
}

void UIManager::DestroyUserOperationUI() {
    if (operationUI) Destroy(*operationUI);
}

// ---- the end

// First goes what asks or shows something, then what has opened in answer to that.
void UIManager::ClearAll() {
    QueueGains(rewards->Clear());
    CloseAllPopupWindow();
    AnswerAllMessages();
    StackWindowController::ClearAll();
    GuideManager::Reset();
    const WindowList openedMeanwhile = std::move(popupWindows); // by what has closed
    popupWindows.clear();
    for (auto& popup : openedMeanwhile)
        if (popup) {
            QueueRestOf(*popup);
            popup->Destroy();
        }
    PlacePopupMask();
    Tween::KillAll(*popupMask, true);
    DestroyUserOperationUI();
    CloseBubblePopup();
    wait->Clear();
    tip->Clear();
    QueueGains(rewards->Clear()); // again: some windows show them when they are closed
    DropAllButGains();
    unasked->Forget();
    ForgetVisits();
}

void UIManager::QuitGameUILog() {
    StackWindowController::QuitGameUILog();
    if (GameFramework::IsLoginSuccess && !popupWindows.empty() && popupWindows.back())
        NoteQuit(popupWindows.back()->WindowId(), QuitRecord::kPopup, true);
}

}
