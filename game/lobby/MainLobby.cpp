// The game's home: five pages (LobbyPage.cpp), a dock with their tabs below them, and the player's
// belongings above.
#include "engine/base/Clock.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/tween/Tween.h"
#include "game/api/ClubRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/api/InviteRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/FragmentManager.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/InviteManager.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/lobby/SeasonResult.h"
#include "game/ui/cells/TopBar.h"
#include "game/ui/framework/StackPage.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/guide/GuideOverlay.h"
#include "game/ui/openings/LadderTourWindowData.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "game/ui/openings/WheelWindowData.h"

using namespace engine;

namespace game {

namespace {

constexpr int kPages = int(std::size(kLobbyTabs));
constexpr double kSecondsBetweenFriends = 10; // until the list is asked for again after a failure

// Lengths are canvas units.
constexpr float kTabSeconds = 0.2f, kPageSeconds = 0.25f, kDockSeconds = 0.3f;
constexpr float kPageSlide = 140;
constexpr float kDockHidden = -300;                        // its height then
constexpr float kChosenScale = 1.05f, kOtherScale = 0.84f; // of the icons in the dock
constexpr float kChosenHeight = 150, kOtherHeight = 108;   // where they lie
constexpr Color kBehindPanels{0.42f, 0.4f, 0.5f};          // darkens the scene behind pages full of panels

class MainLobby final : public WindowBase, public IGuide {
public:
    static void FillSample() { Windows::FillSample(EWindow::MatchMode); }
    void OnCreate() override;
    void OnUpdate() override;
    void Destroy() override;
    bool MayLeave() const override;
    void OnBack() override;

    std::vector<EGuideProxyType> GetGuideType() override {
        return {EGuideProxyType::BallUpgrade, EGuideProxyType::FragmentCompound, EGuideProxyType::ClubOpened,
                EGuideProxyType::FriendOpened};
    }
    RectTransform* GetGuideItem(EGuideProxyType type, int step) override;

private:
    void OnEnterBegin(const std::any& data) override;
    void OnEnterEnd(const std::any& data) override;
    void OnLeaveBegin() override;
    void Listen();
    void KeepUpToDate();

    // ---- pages
    void SetCurrentPage(ELobbyPage page, bool animates);
    void GoToShop(ShopWindowData data);
    bool BeforeSwitchPage(int index); // whether the player may go there; if not, a tip says why
    void OnSwitchPage(int index) { ShowPage(index, true); }
    void ShowPage(int index, bool animates);
    std::any TakeDataFor(int index);
    void SlideIn(WindowBase& page, int side);
    void ShowTabs(bool animates);
    void ShowScene(bool animates);
    // All pages behind tabs are StackPages.
    StackPage& PlayPage() const { return static_cast<StackPage&>(*subWindows[int(ELobbyPage::LobbyPlay)]); }
    bool TakesOffers() const override { return IsOnPlayPage(); } // whoever has gone elsewhere has a plan
    bool IsOnPlayPage() const; // and sees its own window, with no other one above it
    RectTransform& Tab(ELobbyPage page) const {
        return *tabs->Owner().Children().at(std::size_t(page))->rect;
    }
    void HideBottom();
    void ShowBottom();
    void MoveDock(float height);

    // ---- red dots
    void ShowDot(ELobbyPage page, int number);
    void UpdateShopDot();
    void UpdateEquipDot();
    void UpdateSocialDot();

    // ---- what others ask for
    void OnGoToShopCurrencyPage(CurrencyType currency);
    void OnObtainMaterial() { GoToShop({EShopPage::UpgradeMaterial}); }
    void OnClickLink(std::string id);
    void OpenFunPlay(FunPlayType type);
    void OpenLeague(std::string_view link);
    void OnPackageShowUp(Handle<RectTransform> package);
    void UpdateActivityData();
    void OnOwnLookChanged() { NetworkManager::CheckClub(); } // whose lists show the player, too

    // ---- guides
    static bool IsGuideSeen() { return GuideOverlay::Current() && GuideOverlay::Current()->IsLighting(); }
    void CheckNeedGuide();
    void OnWindowSwitch(); // begins a guide that is due, as soon as no other window is open
    void OnGuideShopChest();

    Part<Image> background{this, "background"};
    Part<> pages{this, "pages"}, dock{this, "dock"}, plate{this, "plate"}, chest{this, "chest"};
    Part<TabBar> tabs{this, "tabs"};
    Part<TopBar> topBar{this, "topbar"};
    Handle<WindowBase> subWindows[kPages];        // the pages, which are there as long as the lobby
    int current = -1;                             // the page that is shown; -1: none yet
    std::optional<ShopWindowData> shopWindowData; // what the next page is opened with, if it is the shop
    int dots[kPages] = {};                        // the number in each tab's red dot; 0: it has none
    double nextSecond = 0, nextFriends = 0;       // when to look again, on the real-time clock
    bool isDockHidden = false;
    bool isGuideDue = false;
    Subscriptions subscriptions;
};

REGISTER_WINDOW(MainPage, MainLobby, Page, "MainLobby", "主界面")

// ---- coming and going

void MainLobby::OnCreate() {
    for (int i = 0; i < kPages; i++) subWindows[i] = Windows::Load(kLobbyTabs[i].page, *pages);
    tabs->chosen.Connect(this, &MainLobby::OnSwitchPage);
    tabs->allows = [this](int index) { return BeforeSwitchPage(index); };
}

void MainLobby::OnEnterBegin(const std::any& data) {
    UpdateActivityData();
    chest->SetActive(false);
    topBar->SetupPlayerInfo();
    Listen();
    SignalMgr::Raise<EGameEvent::EnterMainLobby>();
    if (auto* wanted = OpenedWith<MainLobbyWindowData>(data)) {
        shopWindowData = wanted->shopWindowData;
        SetCurrentPage(wanted->page, false);
    } else {
        SetCurrentPage(current < 0 ? ELobbyPage::LobbyPlay : ELobbyPage(current), false);
    }
    UpdateShopDot();
    UpdateEquipDot();
    UpdateSocialDot();
    topBar->UpdateMailDot();
    topBar->UpdateAchievementDot();
    CheckNeedGuide();
}

void MainLobby::OnEnterEnd(const std::any&) {
    UpdateEquipDot();
    CheckNeedGuide();
}

void MainLobby::Listen() {
    subscriptions.Clear();
    subscriptions.Add<EGameEvent::GoToShopCurrencyPage>(this, &MainLobby::OnGoToShopCurrencyPage);
    subscriptions.Add<EGameEvent::HideBottom>(this, &MainLobby::HideBottom);
    subscriptions.Add<EGameEvent::ShowBottom>(this, &MainLobby::ShowBottom);
    subscriptions.Add<EGameEvent::OnObtainMaterial>(this, &MainLobby::OnObtainMaterial);
    subscriptions.Add<EGameEvent::OnGetFriendList>(this, &MainLobby::UpdateSocialDot);
    subscriptions.Add<EGameEvent::FriendListRefresh>(this, &MainLobby::UpdateSocialDot);
    subscriptions.Add<EGameEvent::ClubDataRefresh>(this, &MainLobby::UpdateSocialDot);
    subscriptions.Add<EGameEvent::InviteRefresh>(this, &MainLobby::UpdateSocialDot);
    subscriptions.Add<EGameEvent::OnGetNewEquipment>(this, &MainLobby::UpdateEquipDot);
    subscriptions.Add<EGameEvent::OnBallLevelUp>(this, &MainLobby::UpdateEquipDot);
    subscriptions.Add<EGameEvent::EquipmentUpdate>(this, &MainLobby::UpdateEquipDot);
    subscriptions.Add<EGameEvent::OnNewEquipmentViewed>(this, &MainLobby::UpdateEquipDot);
    subscriptions.Add<EGameEvent::OnClickLink>(this, &MainLobby::OnClickLink);
    subscriptions.Add<EGameEvent::GuideShopChest>(this, &MainLobby::OnGuideShopChest);
    subscriptions.Add<EGameEvent::DisplayPackagePopup>(this, &MainLobby::UpdateShopDot);
    subscriptions.Add<EGameEvent::PackageAnimation>(this, &MainLobby::OnPackageShowUp);
    subscriptions.Add<EGameEvent::OnGetShopInfo>(this, &MainLobby::UpdateShopDot);
    subscriptions.Add<EGameEvent::ShopDotPackageChanged>(this, &MainLobby::UpdateShopDot);
    subscriptions.Add<EGameEvent::OnWndClose>(this, &MainLobby::OnWindowSwitch);
    subscriptions.Add<EGameEvent::OnWndOpen>(this, &MainLobby::OnWindowSwitch);
    subscriptions.Add<EGameEvent::ActivityRefresh>(this, &MainLobby::UpdateActivityData);
    subscriptions.Add<EGameEvent::OnChangeAvatar>(this, &MainLobby::OnOwnLookChanged);
    subscriptions.Add<EGameEvent::OnChangeNation>(this, &MainLobby::OnOwnLookChanged);
}

void MainLobby::OnLeaveBegin() {
    subscriptions.Clear();
    GuideManager::FinishGuideOpenChest(); // whatever was left of it
    SignalMgr::Raise<EGameEvent::LeaveMainLobby>();
}

void MainLobby::Destroy() {
    for (auto& page : subWindows)
        if (page) page->Destroy();
    WindowBase::Destroy();
}

void MainLobby::OnUpdate() {
    if (Clock::RealTime() < nextSecond) return;
    nextSecond = Clock::RealTime() + 1;
    KeepUpToDate();
    UpdateShopDot();
    // A season may end while the player is here.
    if (TakesOffers() && !GuideManager::guiding() && UIManager::Instance().IsFree())
        UIManager::Instance().OpenUnasked([](UIManager&) { ShowSeasonResult(); });
}

// Asks the server anew for what others change.
void MainLobby::KeepUpToDate() {
    if (Clock::RealTime() >= nextFriends && Module<FriendDataKeeper>::Instance()->shouldRefreshFriendList()) {
        nextFriends = Clock::RealTime() + kSecondsBetweenFriends;
        NetworkManager::FriendListRequest({});
        NetworkManager::InviteRefreshRequest({}); // and the gifts that friends have sent
    }
    if (Module<ClubManager>::Instance()->clubKept.IsOver()) NetworkManager::CheckClub();
    Module<MailDataKeeper>::Instance()->CheckSyncMailList();
}

bool MainLobby::MayLeave() const {
    using Guides = GuideManager;
    return !Guides::guidingTutorial && !Guides::guidingEquip && !Guides::guidingEquipPin &&
           !Guides::guidingChest && !IsGuideSeen();
}

void MainLobby::OnBack() {
    if (current != int(ELobbyPage::LobbyPlay)) return SetCurrentPage(ELobbyPage::LobbyPlay, true);
    UIManager::Instance().ShowCommonPopup("", LocalizeKey::quitGameTip(), LocalizeKey::no(),
                                          LocalizeKey::yes(), {}, GameFramework::QuitGame, [] {});
}

// ---- pages

void MainLobby::SetCurrentPage(ELobbyPage page, bool animates) {
    tabs->Choose(int(page), false);
    ShowPage(int(page), animates);
}

void MainLobby::GoToShop(ShopWindowData data) {
    shopWindowData = data;
    SetCurrentPage(ELobbyPage::Shop, true);
}

bool MainLobby::BeforeSwitchPage(int index) {
    const auto& features = UserFeatureManager::Instance();
    if (index != int(ELobbyPage::Social) || features.IsUnlocked({Features::Friends, Features::Club}))
        return true;
    // The page opens with the first of both.
    const bool isClubFirst =
        features.MatchesToUnlock(Features::Club) < features.MatchesToUnlock(Features::Friends);
    UIManager::Instance().ShowTip(features.HowToUnlock(isClubFirst ? Features::Club : Features::Friends),
                                  true);
    return false;
}

void MainLobby::ShowPage(int index, bool animates) {
    GameLog::Log("Switch to page", NameOf(kLobbyTabs[index].page));
    GAHelper::DesignEvent(kLobbyTabs[index].event);
    if (shopState.entered) Module<ShopDataKeeper>::Instance()->MarkAllPackageViewed();
    const int former = current;
    current = index;
    if (former >= 0) subWindows[former]->WindowLeave();

    WindowBase& page = *subWindows[index];
    page.Show(TakeDataFor(index));
    int side = 0;
    if (animates && former != index) side = index > former ? 1 : -1;
    SlideIn(page, side);

    topBar->ShowMenu(index == int(ELobbyPage::LobbyPlay));
    if (index == int(ELobbyPage::Social)) {
        ShowDot(ELobbyPage::Social, 0);
        GuideProxyManager::IsGuideSocialClub = GuideProxyManager::IsGuideSocialFriend = false;
    }
    if (isDockHidden) ShowBottom();
    if (GuideManager::guidingChest) chest->SetActive(false);
    ShowTabs(animates);
    ShowScene(animates);
}

// What was meant for the shop is forgotten when another page opens first.
std::any MainLobby::TakeDataFor(int index) {
    const std::optional<ShopWindowData> forShop = shopWindowData;
    shopWindowData.reset();
    if (index != int(ELobbyPage::Shop) || !forShop) return {};
    return *forShop;
}

// From the left (-1) or the right (1), where its tab lies; 0: the page is there at once.
void MainLobby::SlideIn(WindowBase& page, int side) {
    Object& object = page.Owner();
    CanvasGroup& group = CanvasGroup::Of(object);
    Tween::KillAll(object);
    object.rect->SetAnchoredPosition({kPageSlide * float(side), 0});
    group.alpha = side == 0 ? 1.f : 0.f;
    if (side == 0) return;
    Tween::Anchored(*object.rect, {}, kPageSeconds).SetEase(Ease::OutCubic);
    Tween::Fade(group, 1, kPageSeconds);
}

// The chosen tab's icon is larger and higher than the others, and has its name below it.
void MainLobby::ShowTabs(bool animates) {
    const float seconds = animates ? kTabSeconds : 0.f;
    auto move = [&](Tween tween) {
        tween.SetEase(Ease::OutBack);
        if (!animates) tween.Complete();
    };
    Tween::KillAll(*plate);
    move(Tween::Anchored(*plate->rect, {Tab(ELobbyPage(current)).Size().x * (float(current) + 0.5f), 0},
                         seconds));
    for (int i = 0; i < kPages; i++) {
        const bool isChosen = i == current;
        const Object& tab = Tab(ELobbyPage(i)).Owner();
        Object &icon = NeedChild(tab, "icon"), &label = NeedChild(tab, "label");
        const float scale = isChosen ? kChosenScale : kOtherScale;
        Tween::KillAll(icon);
        Tween::KillAll(label);
        move(Tween::Scale(icon, {scale, scale, 1}, seconds));
        move(Tween::Anchored(*icon.rect, {0, isChosen ? kChosenHeight : kOtherHeight}, seconds));
        label.SetActive(isChosen);
        if (!isChosen) continue;
        label.SetLocalScale({0.7f, 0.7f, 1});
        move(Tween::Scale(label, {1, 1, 1}, seconds));
    }
}

void MainLobby::ShowScene(bool animates) {
    const bool isFree = current == int(ELobbyPage::LobbyPlay);
    Tween::KillAll(background->Owner());
    Tween tint = Tween::Tint(*background, isFree ? Color() : kBehindPanels, kPageSeconds);
    if (!animates) tint.Complete();
}

bool MainLobby::IsOnPlayPage() const {
    if (current != int(ELobbyPage::LobbyPlay)) return false;
    const WindowBase* top = PlayPage().windowController().GetTop();
    return !top || top->WindowId() == EWindow::MatchMode;
}

void MainLobby::HideBottom() {
    isDockHidden = true;
    MoveDock(kDockHidden);
}
void MainLobby::ShowBottom() {
    isDockHidden = false;
    MoveDock(0);
}
void MainLobby::MoveDock(float height) {
    Tween::KillAll(*dock);
    Tween::Anchored(*dock->rect, {0, height}, kDockSeconds);
}

// ---- red dots

void MainLobby::ShowDot(ELobbyPage page, int number) {
    number = std::max(number, 0);
    int& shown = dots[int(page)];
    if (shown == number) return;
    shown = number;
    tabs->ShowCount(int(page), number);
}

void MainLobby::UpdateShopDot() {
    const ShopDataKeeper& shop = *Module<ShopDataKeeper>::Instance();
    const bool hasFreeBox = shop.WatchAdGetChestCount() > 0 && MoPubAdManager::IsVideoAvailable();
    ShowDot(ELobbyPage::Shop, shop.UnviewedPackageCount() + (hasFreeBox ? 1 : 0));
}

void MainLobby::UpdateEquipDot() {
    const int ballsToCompound = Module<FragmentManager>::Instance()->IsShowRedDot(); // out of shards
    ShowDot(ELobbyPage::Equip, CountBallsToSee() + Equipment().GetNewPinCount() + ballsToCompound);
}

void MainLobby::UpdateSocialDot() {
    const bool isOpen = UserFeatureManager::Instance().IsUnlocked({Features::Friends, Features::Club});
    const int news = int(Module<FriendDataKeeper>::Instance()->requestPlayerList.size()) +
                     Module<ClubManager>::Instance()->DotNumber() +
                     std::max(Module<InviteManager>::Instance()->data.num, 0) +
                     Module<InviteManager>::Instance()->WaitingGifts();
    ShowDot(ELobbyPage::Social, isOpen ? news : 0);
    CanvasGroup::Of(NeedChild(Tab(ELobbyPage::Social).Owner(), "icon")).alpha = isOpen ? 1.f : 0.45f;
}

// ---- what others ask for

void MainLobby::UpdateActivityData() {
    Module<UserInfoKeeper>::Instance()->UpdateBackgroundTexture();
    background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
}

void MainLobby::OnGoToShopCurrencyPage(CurrencyType currency) { GoToShop({EShopPage::Currency, currency}); }

// A package that the player has just been offered flies to the shop's tab.
void MainLobby::OnPackageShowUp(Handle<RectTransform> package) {
    if (package)
        Tween::Move(package->Owner(), Tab(ELobbyPage::Shop).Owner().Position(), 1).SetEase(Ease::OutCubic);
}

static void OpenWheelPopup(EWheelType type) {
    UIManager::Instance().ShowPopupWindow(EWindow::Wheel, ShowOption::Data(WheelWindowData{type}));
}

// The makers' letters have links to places in the game.
void MainLobby::OnClickLink(std::string id) {
    static const std::map<std::string_view, std::function<void(MainLobby&)>> kPlaces{
        {"strike", [](MainLobby& lobby) { lobby.OpenFunPlay(FunPlayType::strikeMaster); }},
        {"domino", [](MainLobby& lobby) { lobby.OpenFunPlay(FunPlayType::dominoBowling); }},
        {"drunk", [](MainLobby& lobby) { lobby.OpenFunPlay(FunPlayType::drunkBowling); }},
        {"tournament", [](MainLobby&) { UIManager::Instance().ShowWindow(EWindow::Tournament); }},
        {"activity", [](MainLobby&) { UIManager::Instance().ShowWindow(EWindow::FunPlayChooseMode); }},
        {"package", [](MainLobby& lobby) { lobby.GoToShop({EShopPage::Package}); }},
        {"chest", [](MainLobby& lobby) { lobby.GoToShop({EShopPage::Box}); }},
        {"coin", [](MainLobby&) { UIManager::Instance().GotoCoinShop(); }},
        {"cash", [](MainLobby&) { UIManager::Instance().GoToCashShop(); }},
        {"material", [](MainLobby& lobby) { lobby.GoToShop({EShopPage::UpgradeMaterial}); }},
        {"freeWheel", [](MainLobby&) { OpenWheelPopup(EWheelType::FreeWheel); }},
        {"superWheel", [](MainLobby&) { OpenWheelPopup(EWheelType::SuperWheel); }},
    };
    const auto place = kPlaces.find(id);
    if (place != kPlaces.end())
        place->second(*this);
    else if (id.starts_with("elo"))
        OpenLeague(id);
}

void MainLobby::OpenFunPlay(FunPlayType type) {
    const FunPlayInfo* info = Module<FunPlayDataKeeper>::Instance()->GetFunPlayInfo(type);
    UIManager& ui = UIManager::Instance();
    ui.ShowWindow(EWindow::FunPlayChooseMode); // the player comes back to it after the play
    if (info && info->isOpen && info->freePlayCnt > 0)
        ui.ShowWindow(EWindow::FunPlayStart, ShowOption::Data(*info));
}

// "elo" shows the player's own league, "elo:7" that one.
void MainLobby::OpenLeague(std::string_view link) {
    ShowOption option;
    const std::size_t colon = link.rfind(':');
    if (colon != link.npos)
        if (const auto league = ParseNumber<int>(link.substr(colon + 1)))
            option = ShowOption::Data(LadderTourWindowData{*league});
    UIManager::Instance().ShowWindow(EWindow::LadderTournament, std::move(option));
}

// ---- guides

// Opens friends and clubs to players who have come far enough: one of them at each visit, with a guide to
// it.
void MainLobby::CheckNeedGuide() {
    isGuideDue = false;
    const auto unlocksNow = [](Features feature) {
        bool isFirst = false;
        UserFeatureManager::Instance().TryToUnlock(feature, &isFirst);
        return isFirst;
    };
    if (unlocksNow(Features::Friends))
        GuideProxyManager::IsGuideSocialFriend = true;
    else if (unlocksNow(Features::Club))
        GuideProxyManager::IsGuideSocialClub = true;
    isGuideDue = GuideProxyManager::IsGuideUpgradeBall() || GuideProxyManager::IsGuideFragmentCompound() ||
                 GuideProxyManager::IsGuideSocialFriend || GuideProxyManager::IsGuideSocialClub;
    OnWindowSwitch();
}

void MainLobby::OnWindowSwitch() {
    if (!isGuideDue || IsGuideSeen() || !IsOnPlayPage() || UIManager::Instance().InFront() != EFront::Page)
        return;
    GuideProxyManager::SetGuide(*this, 0); // of those that are due, the first one
}

RectTransform* MainLobby::GetGuideItem(EGuideProxyType type, int step) {
    if (step != 0) return nullptr;
    switch (type) {
    case EGuideProxyType::ClubOpened:
    case EGuideProxyType::FriendOpened:
        return &Tab(ELobbyPage::Social);
    case EGuideProxyType::BallUpgrade:
    case EGuideProxyType::FragmentCompound:
        return &Tab(ELobbyPage::Equip);
    default:
        return nullptr;
    }
}

// A free chest appears in the middle and flies to the shop's tab.
void MainLobby::OnGuideShopChest() {
    constexpr float kGrowSeconds = 0.5f, kRestSeconds = 1.7f, kFlySeconds = 0.8f, kAllSeconds = 3.45f;
    GAHelper::TutorialLog("fte_27");
    GuideManager::StartGuideOpenChest();
    chest->SetActive(true);
    chest->rect->SetAnchoredPosition({});
    chest->SetLocalScale({0, 0, 1});
    Sequence flight = Sequence::Create(*chest);
    flight.Append(Tween::Scale(*chest, {1, 1, 1}, kGrowSeconds).SetEase(Ease::OutBack));
    flight.AppendInterval(kRestSeconds);
    flight.Append(
        Tween::Move(*chest, Tab(ELobbyPage::Shop).Owner().Position(), kFlySeconds).SetEase(Ease::InBack));
    flight.Join(Tween::Scale(*chest, {0.2f, 0.2f, 1}, kFlySeconds).SetEase(Ease::InCubic));
    flight.Append([this] { chest->SetActive(false); }); // it ends with the chest, a part of this window
    CallAfter(*this, kAllSeconds, [] { GuideManager::FinishGuideOpenChest(); });
}

}

}
