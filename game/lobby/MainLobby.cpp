// The game's home: five pages behind a dock, and the player's belongings above them.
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
constexpr float kTabTime = 0.2f, kPageTime = 0.25f, kPageWay = 140;
constexpr Color kBehindPanels{0.42f, 0.4f, 0.5f};        // the scene stands back where it shows between them
constexpr float kChosenIcon = 1.05f, kOtherIcon = 0.84f; // of the dock
constexpr float kIconHeight = 108, kChosenHeight = 150;
constexpr double kFriendsPause = 10; // seconds before they are asked for again after a failure
constexpr float kBarTime = 0.3f, kBarHidden = -300;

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

    // ---- pages
    void SetCurrentPage(ELobbyPage page, bool animates);
    void GoToShop(ShopWindowData data);
    bool BeforeSwitchPage(int index);
    void OnSwitchPage(int index) { ShowPage(index, true); }
    void ShowPage(int index, bool animates);
    void SlideIn(WindowBase& page, int side);
    void ShowTabs(bool animates);
    void ShowScene(bool animates);
    StackPage& PlayPage() const { return static_cast<StackPage&>(*subWindows[int(ELobbyPage::LobbyPlay)]); }
    bool TakesOffers() const override { return IsOnPlayPage(); } // whoever has gone elsewhere has a plan
    bool IsOnPlayPage() const;                                   // and nothing lies above it
    RectTransform& Tab(ELobbyPage page) const { return *tabs->Owner().Children()[std::size_t(page)]->rect; }
    void HideBottom();
    void ShowBottom();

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
    void OnPackageShowUp(Handle<RectTransform> package);
    void UpdateActivityData();
    void OnOwnLookChanged() { NetworkManager::CheckClub(); } // whose lists show the player, too

    // ---- guides
    static bool IsGuideSeen() { return GuideOverlay::Current() && GuideOverlay::Current()->IsLighting(); }
    void CheckNeedGuide();
    void OnWindowSwitch();
    void OnGuideShopChest();

    Part<Image> background{this, "background"};
    Part<> pages{this, "pages"}, dock{this, "dock"}, plate{this, "plate"}, chest{this, "chest"};
    Part<TabBar> tabs{this, "tabs"};
    Part<TopBar> topBar{this, "topbar"};
    Handle<WindowBase> subWindows[kPages];
    int current = -1;
    std::optional<ShopWindowData> shopWindowData; // for the next visit to the shop
    int dots[kPages] = {};
    double nextSecond = 0, nextFriends = 0;
    bool bottomHide = false;
    bool isGuideDue = false; // once nothing else is open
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
    if (Clock::RealTime() >= nextFriends && Module<FriendDataKeeper>::Instance()->shouldRefreshFriendList()) {
        nextFriends = Clock::RealTime() + kFriendsPause;
        NetworkManager::FriendListRequest({});
        NetworkManager::InviteRefreshRequest({}); // and what they have sent
    }
    if (Module<ClubManager>::Instance()->clubKept.IsOver()) NetworkManager::CheckClub();
    Module<MailDataKeeper>::Instance()->CheckSyncMailList();
    UpdateShopDot();
    // Also of a season that has ended meanwhile.
    if (TakesOffers() && !GuideManager::guiding() && UIManager::Instance().IsFree())
        UIManager::Instance().OpenUnasked([](UIManager&) { ShowSeasonResult(); });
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
    const bool isClubFirst =
        features.MatchesToUnlock(Features::Club) < features.MatchesToUnlock(Features::Friends);
    UIManager::Instance().ShowTip(features.HowToUnlock(isClubFirst ? Features::Club : Features::Friends),
                                  true);
    return false;
}

void MainLobby::ShowPage(int index, bool animates) {
    GameLog::Log("Switch to page", NameOf(kLobbyTabs[index].page));
    GAHelper::DesignEvent(kLobbyTabs[index].event);
    if (ShopState::entered) Module<ShopDataKeeper>::Instance()->MarkAllPackageViewed();
    const int former = std::exchange(current, index);
    if (former >= 0) subWindows[former]->WindowLeave();

    const auto forShop = std::exchange(shopWindowData, {});
    WindowBase& page = *subWindows[index];
    page.Show(index == int(ELobbyPage::Shop) && forShop ? std::any(*forShop) : std::any());
    SlideIn(page, animates && former != index ? (index > former ? 1 : -1) : 0);
    topBar->ShowMenu(index == int(ELobbyPage::LobbyPlay));
    if (index == int(ELobbyPage::Social)) {
        ShowDot(ELobbyPage::Social, 0);
        GuideProxyManager::IsGuideSocialClub = GuideProxyManager::IsGuideSocialFriend = false;
    }
    if (bottomHide) ShowBottom();
    if (GuideManager::guidingChest) chest->SetActive(false);
    ShowTabs(animates);
    ShowScene(animates);
}

// From the side on which its tab lies; 0: it is just there.
void MainLobby::SlideIn(WindowBase& page, int side) {
    Object& object = page.Owner();
    CanvasGroup& group = CanvasGroup::Of(object);
    Tween::KillAll(object);
    object.rect->SetAnchoredPosition({kPageWay * float(side), 0});
    group.alpha = side ? 0.f : 1.f;
    if (!side) return;
    Tween::Anchored(*object.rect, {}, kPageTime).SetEase(Ease::OutCubic);
    Tween::Fade(group, 1, kPageTime);
}

void MainLobby::ShowTabs(bool animates) {
    const float seconds = animates ? kTabTime : 0.f;
    auto move = [&](Tween tween) {
        tween.SetEase(Ease::OutBack);
        if (!animates) tween.Complete();
    };
    Tween::KillAll(*plate);
    move(Tween::Anchored(*plate->rect, {Tab(ELobbyPage(current)).Size().x * (float(current) + 0.5f), 0},
                         seconds));
    for (int i = 0; i < kPages; i++) {
        const bool chosen = i == current;
        const Object& tab = Tab(ELobbyPage(i)).Owner();
        Object &icon = *tab.Find("icon"), &label = *tab.Find("label");
        const float scale = chosen ? kChosenIcon : kOtherIcon;
        Tween::KillAll(icon);
        Tween::KillAll(label);
        move(Tween::Scale(icon, {scale, scale, 1}, seconds));
        move(Tween::Anchored(*icon.rect, {0, chosen ? kChosenHeight : kIconHeight}, seconds));
        label.SetActive(chosen);
        if (!chosen) continue;
        label.SetLocalScale({0.7f, 0.7f, 1});
        move(Tween::Scale(label, {1, 1, 1}, seconds));
    }
}

void MainLobby::ShowScene(bool animates) {
    const bool isFree = current == int(ELobbyPage::LobbyPlay);
    Tween::KillAll(background->Owner());
    Tween tint = Tween::Tint(*background, isFree ? Color() : kBehindPanels, kPageTime);
    if (!animates) tint.Complete();
}

bool MainLobby::IsOnPlayPage() const {
    if (current != int(ELobbyPage::LobbyPlay)) return false; // it may never have been opened
    const WindowBase* top = PlayPage().windowController().GetTop();
    return !top || top->WindowId() == EWindow::MatchMode;
}

void MainLobby::HideBottom() {
    bottomHide = true;
    Tween::KillAll(*dock);
    Tween::Anchored(*dock->rect, {0, kBarHidden}, kBarTime);
}
void MainLobby::ShowBottom() {
    bottomHide = false;
    Tween::KillAll(*dock);
    Tween::Anchored(*dock->rect, {}, kBarTime);
}

// ---- red dots

void MainLobby::ShowDot(ELobbyPage page, int number) {
    number = std::max(number, 0);
    if (std::exchange(dots[int(page)], number) == number) return;
    number ? tabs->ShowDot(int(page), number) : tabs->HideDot(int(page));
}

void MainLobby::UpdateShopDot() {
    const ShopDataKeeper& shop = *Module<ShopDataKeeper>::Instance();
    const bool hasFreeBox = shop.WatchAdGetChestCount() > 0 && MoPubAdManager::IsVideoAvailable();
    ShowDot(ELobbyPage::Shop, shop.UnviewedPackageCount() + hasFreeBox);
}

void MainLobby::UpdateEquipDot() {
    ShowDot(ELobbyPage::Equip, CountBallsToSee() + Equipment().GetNewPinCount() +
                                   Module<FragmentManager>::Instance()->IsShowRedDot());
}

void MainLobby::UpdateSocialDot() {
    const bool isOpen = UserFeatureManager::Instance().IsUnlocked({Features::Friends, Features::Club});
    const int news = int(Module<FriendDataKeeper>::Instance()->requestPlayerList.size()) +
                     Module<ClubManager>::Instance()->DotNumber() +
                     std::max(Module<InviteManager>::Instance()->data.num, 0) +
                     Module<InviteManager>::Instance()->WaitingGifts();
    ShowDot(ELobbyPage::Social, isOpen ? news : 0);
    CanvasGroup::Of(*Tab(ELobbyPage::Social).Owner().Find("icon")).alpha = isOpen ? 1.f : 0.45f;
}

// ---- what others ask for

void MainLobby::UpdateActivityData() {
    Module<UserInfoKeeper>::Instance()->UpdateBackgroundTexture();
    background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
}

void MainLobby::OnGoToShopCurrencyPage(CurrencyType currency) { GoToShop({EShopPage::Currency, currency}); }

// A package flies into the shop.
void MainLobby::OnPackageShowUp(Handle<RectTransform> package) {
    if (package)
        Tween::Move(package->Owner(), Tab(ELobbyPage::Shop).Owner().Position(), 1).SetEase(Ease::OutCubic);
}

void MainLobby::OpenFunPlay(FunPlayType type) {
    const FunPlayInfo* info = Module<FunPlayDataKeeper>::Instance()->GetFunPlayInfo(type);
    UIManager& ui = UIManager::Instance();
    ui.ShowWindow(EWindow::FunPlayChooseMode); // where each play ends
    if (info && info->isOpen && info->freePlayCnt > 0)
        ui.ShowWindow(EWindow::FunPlayStart, ShowOption::Data(*info));
}

static void OpenWheel(EWheelType type) {
    UIManager::Instance().ShowPopupWindow(EWindow::Wheel, ShowOption::Data(WheelWindowData{type}));
}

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
        {"freeWheel", [](MainLobby&) { OpenWheel(EWheelType::FreeWheel); }},
        {"superWheel", [](MainLobby&) { OpenWheel(EWheelType::SuperWheel); }},
    };
    if (auto place = kPlaces.find(id); place != kPlaces.end()) return place->second(*this);
    if (!id.starts_with("elo")) return;
    // "elo:7" is a league.
    const auto league = ParseNumber<int>(id.substr(id.rfind(':') + 1));
    ShowOption option;
    if (id.find(':') != id.npos && league) option = ShowOption::Data(LadderTourWindowData{*league});
    UIManager::Instance().ShowWindow(EWindow::LadderTournament, std::move(option));
}

// ---- guides

void MainLobby::CheckNeedGuide() {
    isGuideDue = false;
    UserFeatureManager& features = UserFeatureManager::Instance();
    bool first = false;
    features.TryToUnlock(Features::Friends, &first);
    if (first)
        GuideProxyManager::IsGuideSocialFriend = true;
    else if (features.TryToUnlock(Features::Club, &first) && first)
        GuideProxyManager::IsGuideSocialClub = true;
    isGuideDue = GuideProxyManager::IsGuideUpgradeBall() || GuideProxyManager::IsGuideFragmentCompound() ||
                 GuideProxyManager::IsGuideSocialFriend || GuideProxyManager::IsGuideSocialClub;
    OnWindowSwitch();
}

void MainLobby::OnWindowSwitch() {
    if (!isGuideDue || IsGuideSeen() || !IsOnPlayPage() || UIManager::Instance().InFront() != EFront::Page)
        return;
    GuideProxyManager::SetGuide(*this, 0); // one after another, each once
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

// A free chest shows itself and flies into the shop.
void MainLobby::OnGuideShopChest() {
    constexpr float kGrows = 0.5f, kRests = 1.7f, kFlies = 0.8f, kEnds = 3.45f;
    GAHelper::TutorialLog("fte_27");
    GuideManager::StartGuideOpenChest();
    chest->SetActive(true);
    chest->rect->SetAnchoredPosition({});
    chest->SetLocalScale({0, 0, 1});
    Sequence flight = Sequence::Create(*chest);
    flight.Append(Tween::Scale(*chest, {1, 1, 1}, kGrows).SetEase(Ease::OutBack));
    flight.AppendInterval(kRests);
    flight.Append(
        Tween::Move(*chest, Tab(ELobbyPage::Shop).Owner().Position(), kFlies).SetEase(Ease::InBack));
    flight.Join(Tween::Scale(*chest, {0.2f, 0.2f, 1}, kFlies).SetEase(Ease::InCubic));
    flight.Append([this] { chest->SetActive(false); });
    CallAfter(*this, kEnds, [] { GuideManager::FinishGuideOpenChest(); });
}

}

}
