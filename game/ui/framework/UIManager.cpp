#include "game/ui/framework/UIManager.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Graphic.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/log/GameException.h"
#include "game/core/settings/Makers.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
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
    if (!instance) {
        Object* interface = Instantiate("Prefab/Interface", &Canvas::Main().Owner());
        instance = interface ? interface->Get<UIManager>() : nullptr;
        if (!instance) throw GameException("the layout Prefab/Interface is missing");
    }
    return *instance;
}

// Whoever signs in next has seen nothing yet.
static void ForgetVisits() {
    ShopState::entered = ShopState::openedChest = false;
    LobbyState::eloChanged = LobbyState::socialEntered = LobbyState::sevenDaysShown = false;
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

Object& UIManager::WindowRoot() { return *normalRoot; }

// ---- windows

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

void UIManager::GotoCoinShop() { GoToShop(CurrencyType::Coin); }
void UIManager::GoToCashShop() {
    if (CanBeHad(CostType::CP)) return GoToShop(CurrencyType::Cash);
    ShowPopupWindow(EWindow::Bonus, ShowOption::Data(BonusWindowData{EBonusPage::FreeReward}));
}

void UIManager::GoToShop(CurrencyType currency) {
    CloseAllPopupWindow();
    WindowBase* top = GetTop();
    if (top && top->WindowId() == EWindow::MainPage)
        SignalMgr::Raise<EGameEvent::GoToShopCurrencyPage>(currency);
    else
        BackToMainPage(ShowOption::Data(
            MainLobbyWindowData{ELobbyPage::Shop, ShopWindowData{EShopPage::Currency, currency}}));
}

WindowBase* UIManager::Take(EWindow id) {
    WindowBase* popup = GetPopupWindow(id);
    if (!popup) return StackWindowController::Take(id);
    Remove(popupWindows, *popup);
    PlacePopupMask();
    return popup;
}

// ---- what is in front

WindowBase* UIManager::Front() const { return popupWindows.empty() ? GetTop() : popupWindows.back().Get(); }

static EFront BehindWaiting(const BubbleLayer& bubbles, const RewardPanel& rewards, bool hasPopup,
                            bool hasPage) {
    const GuideOverlay* guide = GuideOverlay::Current();
    if (bubbles.IsOpen()) return EFront::Bubble;
    if (rewards.Owner().IsActiveSelf()) return EFront::Reward;
    if (guide && guide->IsSeen()) return EFront::Guide;
    if (hasPopup) return EFront::Popup;
    return hasPage ? EFront::Page : EFront::Nothing;
}

EFront UIManager::InFront() const {
    return loadingShow() ? EFront::Waiting
                         : BehindWaiting(*bubbles, *rewards, !popupWindows.empty(), GetTop());
}

void UIManager::OnBack() {
    if (!wait->MayLeave()) return;
    switch (BehindWaiting(*bubbles, *rewards, !popupWindows.empty(), GetTop())) {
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

bool UIManager::IsFree() const { return unasked->IsFree(); }
void UIManager::OfferInLobby(std::function<void(UIManager&)> offer) {
    unasked->Add(UnaskedPopups::When::AnyArrival, std::move(offer));
}
void UIManager::OfferNext(std::function<void(UIManager&)> next) {
    unasked->Add(UnaskedPopups::When::ThisArrival, std::move(next));
}
void UIManager::OpenUnasked(const std::function<void(UIManager&)>& open) { unasked->OpenNow(open); }

static CommonPopupWindowData openMessage; // its texts

std::shared_ptr<void> UIManager::PrepareStage() {
    const std::shared_ptr<void> held = wait->Hold(std::numeric_limits<double>::infinity());
    preparing = held;
    unasked->Drop();
    return held;
}

void UIManager::ClearStage() {
    asked = std::make_shared<int>();
    messages.clear();
    QueueGains(rewards->Clear());
    WindowList gone = popupWindows;
    if (WindowBase* message = GetPopupWindow(EWindow::CommonPopup); message && openMessage.comesFirst)
        Remove(gone, *message);
    LetLeave(gone);
    CloseBubblePopup();
    GuideManager::HideGuide();
}

bool UIManager::IsLaneInFront() const {
    const WindowBase* top = GetTop();
    return !preparing.expired() || (top && Windows::KindOf(top->WindowId()).isLane);
}

// By a player who rests there, or looks at it right now.
bool UIManager::IsAllSeen() const {
    const auto hidesMore = [](auto& popup) { return popup && popup->Unseen().has_value(); };
    if (IsLaneInFront() || std::ranges::any_of(popupWindows, hidesMore)) return false;
    const EFront front = InFront();
    if (front == EFront::Reward) return rewards->IsAllSeen();
    if (front == EFront::Popup) return Front() && Windows::KindOf(Front()->WindowId()).showsGains;
    return front == EFront::Page && GetTop()->IsInteractable();
}

// ---- popups

WindowBase* UIManager::GetPopupWindow(EWindow id) const { return Find(popupWindows, id); }

WindowBase* UIManager::ShowPopupWindow(EWindow id, ShowOption option) {
    const Windows::Kind& kind = Windows::KindOf(id);
    WindowBase* window = GetPopupWindow(id);
    if ((IsLaneInFront() && !kind.isForLane) || (window && kind.showsGains)) {
        QueuePopup(id, std::move(option.value));
        return nullptr;
    }
    if (!window) {
        if (WindowBase* stacked = GetWindow(id)) stacked->Close();
        window = Take(id);
        if (!window) return nullptr;
        popupWindows.push_back(*window);
    }
    UnaskedPopups::SetUnasked(*window, false);
    CloseBubblePopup(); // or what it offers could still be touched, above the popup
    window->Owner().SetParent(&*popupRoot, false);
    window->Owner().SetAsLastSibling();
    PlacePopupMask();
    AudioManager::Instance().PlayEffect(AudioEnum::popupWindow);
    Enter(*window, *popupRoot, std::move(option));
    return window;
}

void UIManager::OnWindowClose(WindowBase& window) {
    bool wasPopup = Remove(popupWindows, window);
    StackWindowController::OnWindowClose(window);
    if (wasPopup) PlacePopupMask();
}

void UIManager::CloseAllPopupWindow() { LetLeave(popupWindows); }

void UIManager::LetLeave(const WindowList& popups) {
    const WindowList leaving = popups;
    for (auto& window : leaving)
        if (window && Remove(popupWindows, *window)) {
            QueueRestOf(*window);
            cacheWindows.push_back(window);
        }
    for (auto& window : leaving) // one that closes unanswered may open others, also of these
        if (window && !GetPopupWindow(window->WindowId())) window->WindowLeave();
    PlacePopupMask();
}

// The lobby's windows lie inside it.
WindowBase* UIManager::ShowOnLobbyPage(EWindow id, const ShowOption& option) {
    const auto* tab = std::ranges::find(kLobbyTabs, id, &LobbyTab::home);
    if (tab == std::end(kLobbyTabs)) return nullptr;
    WindowBase* lobby =
        ShowWindow(EWindow::MainPage, {MainLobbyWindowData{ELobbyPage(tab - std::begin(kLobbyTabs))}});
    for (auto* stack : lobby->Owner().AllInChildren<StackWindowController>(false))
        if (WindowBase* window = stack->GetWindow(id)) {
            if (option.value.has_value()) window->Show(option.value);
            return window;
        }
    return nullptr;
}

WindowBase* UIManager::ShowSample(EWindow id) {
    const Windows::Kind& kind = Windows::KindOf(id);
    Windows::FillSample(id);
    ShowOption option{kind.sample ? kind.sample() : std::any()};
    if (WindowBase* onPage = ShowOnLobbyPage(id, option)) return onPage;
    return IsPopup(id) ? ShowPopupWindow(id, option) : ShowWindow(id, option);
}

void UIManager::ShowBehind(EWindow popup) {
    if (!IsPopup(popup)) return;
    const EWindow behind = Windows::KindOf(popup).behind.value_or(EWindow::MainPage);
    ShowBehind(behind);
    ShowSample(behind);
}

// To that alpha, while what it has left behind elsewhere goes. Below both, it darkens or brightens evenly.
static void Fade(Graphic& mask, Graphic& former, float to) {
    constexpr float kSeconds = 0.15f;
    const float all = 1 - (1 - mask.color.a) * (1 - former.color.a);
    const bool isHigher = mask.Owner().SiblingIndex() > former.Owner().SiblingIndex();
    Graphic &upper = isHigher ? mask : former, &lower = isHigher ? former : mask;
    const auto show = [&upper, &lower, all, to, from = upper.color.a, end = isHigher ? to : 0](float way) {
        upper.SetAlpha(Lerp(from, end, way));
        lower.SetAlpha(std::max(0.f, 1 - (1 - Lerp(all, to, way)) / (1 - upper.color.a)));
    };
    for (Graphic* each : {&mask, &former}) each->Owner().SetActive(true);
    Tween::KillAll(mask.Owner());
    Tween::Number(mask.Owner(), 0, 1, kSeconds, show).OnComplete([&mask, &former] {
        mask.Owner().SetActive(mask.touchable);
        former.Owner().SetActive(false);
    });
}

void UIManager::PlacePopupMask() {
    constexpr float kDark = 0.8f;
    const auto isAbove = [](const WindowBase& popup, const Object& other) {
        return popup.Owner().SiblingIndex() > other.SiblingIndex();
    };
    const WindowBase* top = nullptr;
    for (auto& popup : popupWindows)
        if (popup && (!top || isAbove(*popup, top->Owner()))) top = popup.Get();
    const auto isRightBehind = [&](const Object& place) {
        return std::ranges::all_of(popupWindows, [&](auto& popup) {
            return !popup || isAbove(*popup, place) == (popup.Get() == top);
        });
    };
    Graphic &mask = *popupMask->rect->graphic, &former = *formerMask->rect->graphic;
    const bool moves = top && !isRightBehind(*popupMask), changes = mask.touchable != bool(top);
    if (moves) { // maybe back to where it has just been
        const float left = isRightBehind(*formerMask) ? former.color.a : 0;
        former.SetAlpha(1 - (1 - mask.color.a) * (1 - former.color.a) / (1 - left));
        mask.SetAlpha(left);
        formerMask->SetSiblingIndex(popupMask->SiblingIndex());
        popupMask->SetAsLastSibling();
        popupMask->SetSiblingIndex(top->Owner().SiblingIndex());
    }
    mask.touchable = top;
    if (moves || changes) Fade(mask, former, top ? kDark : 0);
    if (changes) SignalMgr::Raise<EGameEvent::DisplayPopupMask>(bool(top));
}

void UIManager::ClearAll() {
    QueueGains(rewards->Clear());
    CloseAllPopupWindow();
    for (auto& message : std::exchange(messages, {}))
        if (PopupHandler unanswered = message.Unanswered()) RunGuarded("message", unanswered);
    messages.clear(); // of those who were asked
    StackWindowController::ClearAll();
    GuideManager::Reset();
    for (auto& popup : std::exchange(popupWindows, {})) // opened by those that were closed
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
    QueueGains(rewards->Clear()); // some show it when they are closed
    DropAllButGains();
    unasked->Forget();
    ForgetVisits();
}

// ---- messages

namespace {

bool IsHeard(const CommonPopupWindowData& message) {
    return message.okHandler || message.noHandler || message.closeHandler || message.overHandler;
}
bool LookAlike(const CommonPopupWindowData& one, const CommonPopupWindowData& other) {
    const auto look = [](const CommonPopupWindowData& data) {
        return std::tie(data.lackCoin, data.lackCash, data.title, data.content, data.okString, data.noString);
    };
    return look(one) == look(other);
}

}

// One that nobody's handler hears of isn't repeated while it is seen or waits.
void UIManager::ShowMessage(CommonPopupWindowData message) {
    const bool isOpen = GetPopupWindow(EWindow::CommonPopup);
    const auto isSame = [&](const CommonPopupWindowData& other) { return LookAlike(message, other); };
    if (!IsHeard(message) && ((isOpen && isSame(openMessage)) || std::ranges::any_of(messages, isSame)))
        return;
    if (isOpen && !message.comesFirst) return messages.push_back(std::move(message));
    openMessage = message;
    openMessage.okHandler = openMessage.noHandler = openMessage.closeHandler = openMessage.overHandler = {};
    openMessage.isOver = {};
    for (PopupHandler* handler :
         {&message.okHandler, &message.noHandler, &message.closeHandler, &message.overHandler})
        if (*handler && !message.comesFirst)
            *handler = [by = std::weak_ptr(asked), call = std::move(*handler)] {
                if (!by.expired()) call();
            };
    ShowPopupWindow(EWindow::CommonPopup, ShowOption::Data(std::move(message)));
}

void UIManager::ShowNext(CommonPopupWindowData message) { messages.push_front(std::move(message)); }

// Not at once: the answer to the last one may lead to another window or message.
void UIManager::OnUpdate() {
    CheckBubbleTouch();
    unasked->HearTouches();
    if (IsAllSeen()) ClearRecordIfAllSeen();
    if (InFront() == EFront::Page) ShowNextQueued();
    if (!bubbles->IsOpen()) unasked->OpenNext();
    if (messages.empty() || GetPopupWindow(EWindow::CommonPopup)) return;
    CommonPopupWindowData next = std::move(messages.front());
    messages.pop_front();
    if (!next.isOver || !next.isOver()) return ShowMessage(std::move(next));
    if (next.overHandler) next.overHandler();
}

void UIManager::ShowCommonPopup(std::string title, std::string content, std::string ok, std::string no,
                                PopupHandler okHandler, PopupHandler noHandler, PopupHandler closeHandler) {
    CommonPopupWindowData data;
    data.title = std::move(title);
    data.content = std::move(content);
    data.okString = std::move(ok);
    data.noString = std::move(no);
    data.okHandler = std::move(okHandler);
    data.noHandler = std::move(noHandler);
    data.closeHandler = std::move(closeHandler);
    ShowMessage(std::move(data));
}
void UIManager::ShowCommonPopupOK(std::string title, std::string content, std::string ok,
                                  PopupHandler okHandler, PopupHandler closeHandler) {
    ShowCommonPopup(std::move(title), std::move(content), std::move(ok), "", std::move(okHandler), {},
                    std::move(closeHandler));
}
void UIManager::Confirm(std::string question, std::string yes, std::string no, PopupHandler confirmed) {
    ShowMessage({.isFinal = true,
                 .content = std::move(question),
                 .okString = std::move(yes),
                 .noString = std::move(no),
                 .okHandler = std::move(confirmed)});
}
void UIManager::ShowLackCoinPopup() { ShowMessage({.lackCoin = true}); }
void UIManager::ShowLackCashPopup() { ShowMessage({.lackCash = true}); }

void UIManager::ShowTip(const std::string& text, bool instantShow) { tip->Show(text, instantShow); }

void UIManager::ShowBubblePopupWindow(BubblePopupWindow& bubble, const std::function<void()>& place) {
    bubbles->Show(bubble, place);
}
void UIManager::CloseBubblePopup() { bubbles->Close(); }
void UIManager::KeepBubble() { bubbles->keepsOpen = true; }

// ---- the throw control

void UIManager::LoadUserOperationUI() {
    if (operationUI) return;
    operationUI = Instantiate("Prefab/BowlingOperationUI", &Owner());
    if (operationUI) operationUI->SetSiblingIndex(0);
}

void UIManager::DestroyUserOperationUI() {
    if (operationUI) Destroy(*operationUI);
}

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

void UIManager::QuitGameUILog() {
    StackWindowController::QuitGameUILog();
    if (GameFramework::IsLoginSuccess && !popupWindows.empty() && popupWindows.back())
        NoteQuit(popupWindows.back()->WindowId(), QuitRecord::kPopup, true);
}

void TipTerm(const char* term, const std::string& value) {
    UIManager::Instance().ShowTip(LocalizeKey::Format(term, value), true);
}

}
