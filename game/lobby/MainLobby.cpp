// The game's home: five pages (LobbyPage.cpp), a dock with their tabs (LobbyDock), and the top bar.
#include "engine/base/Clock.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/tween/Tween.h"
#include "game/api/ClubRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/api/InviteRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/lobby/LobbyDock.h"
#include "game/lobby/SeasonResult.h"
#include "game/lobby/signin/Answer.h"
#include "game/ui/cells/TopBar.h"
#include "game/ui/framework/StackPage.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/GuideOverlay.h"
#include "game/ui/openings/LadderTourWindowData.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "game/ui/openings/WheelWindowData.h"

using namespace engine;

namespace game {

namespace {

constexpr int kPages = int(std::size(kLobbyTabs));
constexpr double kSecondsBetweenFriends = 10; // until the list is asked for again after a failure

constexpr float kPageSeconds = 0.25f;
constexpr float kPageSlide = 140;                 // canvas units
constexpr Color kBehindPanels{0.42f, 0.4f, 0.5f}; // darkens the scene behind pages full of panels

class MainLobby final : public WindowBase, public IGuide {
public:
    static void FillSample() { Windows::FillSample(EWindow::MatchMode); }

    void OnCreate() override {
        for (int i = 0; i < kPages; i++) subWindows[i] = Windows::Load(kLobbyTabs[i].page, *pages);
        dock->Tabs().chosen.Connect(this, &MainLobby::OnSwitchPage);
        dock->Tabs().allows = [this](int index) { return BeforeSwitchPage(index); };
    }

    void OnUpdate() override {
        if (Clock::RealTime() < nextSecond) return;
        nextSecond = Clock::RealTime() + 1;
        KeepUpToDate();
        dock->UpdateShopDot();
        // A season may end while the player is here.
        if (TakesOffers() && !GuideManager::guiding() && UIManager::Instance().IsFree())
            UIManager::Instance().OpenUnasked([](UIManager&) { ShowSeasonResult(); });
    }

    void Destroy() override {
        for (auto& page : subWindows)
            if (page) page->Destroy();
        WindowBase::Destroy();
    }

    bool MayLeave() const override {
        using Guides = GuideManager;
        return !Guides::guidingTutorial && !Guides::guidingEquip && !Guides::guidingEquipPin &&
               !Guides::guidingChest && !IsGuideSeen();
    }

    void OnBack() override {
        if (current != int(ELobbyPage::LobbyPlay)) return SetCurrentPage(ELobbyPage::LobbyPlay, true);
        AskToQuit();
    }

    std::vector<EGuideProxyType> GetGuideType() override {
        return {EGuideProxyType::BallUpgrade, EGuideProxyType::FragmentCompound, EGuideProxyType::ClubOpened,
                EGuideProxyType::FriendOpened};
    }

    RectTransform* GetGuideItem(EGuideProxyType type, int step) override {
        if (step != 0) return nullptr;
        switch (type) {
        case EGuideProxyType::ClubOpened:
        case EGuideProxyType::FriendOpened:
            return &dock->Tab(ELobbyPage::Social);
        case EGuideProxyType::BallUpgrade:
        case EGuideProxyType::FragmentCompound:
            return &dock->Tab(ELobbyPage::Equip);
        default:
            return nullptr;
        }
    }

private:
    // ---- coming and going

    void OnEnterBegin(const std::any& data) override {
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
        dock->UpdateShopDot();
        dock->UpdateEquipDot();
        dock->UpdateSocialDot();
        topBar->UpdateMailDot();
        topBar->UpdateAchievementDot();
        CheckNeedGuide();
    }

    // Things may have changed while it appeared.
    void OnEnterEnd(const std::any&) override {
        dock->UpdateEquipDot();
        CheckNeedGuide();
    }

    void Listen() {
        dock->Listen();
        subscriptions.Clear();
        subscriptions.Add<EGameEvent::GoToShopCurrencyPage>(this, &MainLobby::OnGoToShopCurrencyPage);
        subscriptions.Add<EGameEvent::OnObtainMaterial>(this, &MainLobby::OnObtainMaterial);
        subscriptions.Add<EGameEvent::OnClickLink>(this, &MainLobby::OnClickLink);
        subscriptions.Add<EGameEvent::GuideShopChest>(this, &MainLobby::OnGuideShopChest);
        subscriptions.Add<EGameEvent::PackageAnimation>(this, &MainLobby::OnPackageShowUp);
        subscriptions.Add<EGameEvent::OnWndClose>(this, &MainLobby::OnWindowSwitch);
        subscriptions.Add<EGameEvent::OnWndOpen>(this, &MainLobby::OnWindowSwitch);
        subscriptions.Add<EGameEvent::ActivityRefresh>(this, &MainLobby::UpdateActivityData);
        subscriptions.Add<EGameEvent::OnChangeAvatar>(this, &MainLobby::OnOwnLookChanged);
        subscriptions.Add<EGameEvent::OnChangeNation>(this, &MainLobby::OnOwnLookChanged);
    }

    void OnLeaveBegin() override {
        dock->StopListening();
        subscriptions.Clear();
        GuideManager::FinishGuideOpenChest(); // whatever was left of it
        SignalMgr::Raise<EGameEvent::LeaveMainLobby>();
    }

    // Asks the server anew for what others change.
    void KeepUpToDate() {
        if (Clock::RealTime() >= nextFriends && Friends().shouldRefreshFriendList()) {
            nextFriends = Clock::RealTime() + kSecondsBetweenFriends;
            NetworkManager::FriendListRequest({});
            NetworkManager::InviteRefreshRequest({}); // and the gifts that friends have sent
        }
        if (Clubs().clubKept.IsOver()) NetworkManager::CheckClub();
        Module<MailDataKeeper>::Instance()->CheckSyncMailList();
    }

    // ---- pages

    void SetCurrentPage(ELobbyPage page, bool animates) {
        dock->Tabs().Choose(int(page), false); // ShowPage follows here: nobody else has to hear of it
        ShowPage(int(page), animates);
    }

    void GoToShop(ShopWindowData data) {
        shopWindowData = data;
        SetCurrentPage(ELobbyPage::Shop, true);
    }

    // Whether the player may go there; if not, a tip says why.
    bool BeforeSwitchPage(int index) {
        if (index != int(ELobbyPage::Social) || LobbyDock::IsSocialOpen()) return true;
        const auto& features = UserFeatureManager::Instance();
        // The page opens with the first of both.
        const bool isClubFirst =
            features.MatchesToUnlock(Features::Club) < features.MatchesToUnlock(Features::Friends);
        UIManager::Instance().ShowTip(features.HowToUnlock(isClubFirst ? Features::Club : Features::Friends),
                                      true);
        return false;
    }

    void OnSwitchPage(int index) { ShowPage(index, true); }

    void ShowPage(int index, bool animates) {
        GameLog::Log("Switch to page", NameOf(kLobbyTabs[index].page));
        GAHelper::DesignEvent(kLobbyTabs[index].event);
        if (shopState.entered) // until the shop leaves, below: the player has seen them
            Shop().MarkAllPackageViewed();
        const int former = current;
        current = index;
        if (former >= 0) subWindows[former]->WindowLeave();

        WindowBase& page = *subWindows[index];
        page.Show(TakeDataFor(index));
        int side = 0;
        if (animates && former != index) side = index > former ? 1 : -1;
        SlideIn(page, side);

        topBar->ShowMenu(index == int(ELobbyPage::LobbyPlay));
        EndGuidesTo(ELobbyPage(index));
        dock->ShowChosen(ELobbyPage(index), animates);
        ShowScene(animates);
    }

    void EndGuidesTo(ELobbyPage page) {
        if (page == ELobbyPage::Social) {
            GuideProxyManager::IsGuideSocialClub = false;
            GuideProxyManager::IsGuideSocialFriend = false;
        }
        if (GuideManager::guidingChest) chest->SetActive(false); // it is on its way to a tab
    }

    // What was meant for the shop is forgotten when another page opens first.
    std::any TakeDataFor(int index) {
        const std::optional<ShopWindowData> forShop = shopWindowData;
        shopWindowData.reset();
        if (index != int(ELobbyPage::Shop) || !forShop) return {};
        return *forShop;
    }

    // From the left (-1) or the right (1), where its tab lies; 0: the page is there at once.
    void SlideIn(WindowBase& page, int side) {
        Object& object = page.Owner();
        CanvasGroup& group = CanvasGroup::Of(object);
        Tween::KillAll(object);
        object.rect->SetAnchoredPosition({kPageSlide * float(side), 0});
        group.alpha = side == 0 ? 1.f : 0.f;
        if (side == 0) return;
        Tween::Anchored(*object.rect, {}, kPageSeconds).SetEase(Ease::OutCubic);
        Tween::Fade(group, 1, kPageSeconds);
    }

    void ShowScene(bool animates) {
        const bool isFree = current == int(ELobbyPage::LobbyPlay);
        Tween::KillAll(background->Owner());
        Tween tint = Tween::Tint(*background, isFree ? Color() : kBehindPanels, kPageSeconds);
        if (!animates) tint.Complete();
    }

    StackPage& PlayPage() const { return dynamic_cast<StackPage&>(*subWindows[int(ELobbyPage::LobbyPlay)]); }
    bool TakesOffers() const override { return IsOnPlayPage(); } // whoever has gone elsewhere has a plan
    // The player sees that page's own window, with no other one above it.
    bool IsOnPlayPage() const {
        if (current != int(ELobbyPage::LobbyPlay)) return false;
        const WindowBase* top = PlayPage().windowController().GetTop();
        return !top || top->WindowId() == EWindow::MatchMode;
    }

    // ---- what others ask for

    void OnGoToShopCurrencyPage(CurrencyType currency) { GoToShop({EShopPage::Currency, currency}); }
    void OnObtainMaterial() { GoToShop({EShopPage::UpgradeMaterial}); }
    void OnOwnLookChanged() { NetworkManager::CheckClub(); } // whose lists show the player, too

    // Despite its name, shows the background.
    void UpdateActivityData() {
        Player().UpdateBackgroundTexture();
        background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
    }

    // A package that the player has just been offered flies to the shop's tab.
    void OnPackageShowUp(Handle<RectTransform> package) {
        if (package)
            Tween::Move(package->Owner(), dock->Tab(ELobbyPage::Shop).Owner().Position(), 1)
                .SetEase(Ease::OutCubic);
    }

    static void OpenWheelPopup(EWheelType type) {
        UIManager::Instance().ShowPopupWindow(EWindow::Wheel, ShowOption::Data(WheelWindowData{type}));
    }

    // The makers' letters have links to places in the game.
    void OnClickLink(std::string id) {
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

    void OpenFunPlay(FunPlayType type) {
        const FunPlayInfo* info = FunPlays().GetFunPlayInfo(type);
        UIManager& ui = UIManager::Instance();
        ui.ShowWindow(EWindow::FunPlayChooseMode); // the player comes back to it after the play
        if (info && info->isOpen && info->freePlayCnt > 0)
            ui.ShowWindow(EWindow::FunPlayStart, ShowOption::Data(*info));
    }

    // "elo" shows the player's own league, "elo:7" that one.
    void OpenLeague(std::string_view link) {
        ShowOption option;
        const std::size_t colon = link.rfind(':');
        if (colon != link.npos)
            if (const auto league = ParseNumber<int>(link.substr(colon + 1)))
                option = ShowOption::Data(LadderTourWindowData{*league});
        UIManager::Instance().ShowWindow(EWindow::LadderTournament, std::move(option));
    }

    // ---- guides

    static bool IsGuideSeen() { return GuideOverlay::Current() && GuideOverlay::Current()->IsLighting(); }

    // Opens friends to players who have come far enough, or else clubs, with a guide.
    void CheckNeedGuide() {
        const auto unlocksNow = [](Features feature) {
            bool isFirst = false;
            UserFeatureManager::Instance().TryToUnlock(feature, &isFirst);
            return isFirst;
        };
        if (unlocksNow(Features::Friends))
            GuideProxyManager::IsGuideSocialFriend = true;
        else if (unlocksNow(Features::Club))
            GuideProxyManager::IsGuideSocialClub = true;
        isGuideDue = GuideProxyManager::IsGuideUpgradeBall() ||
                     GuideProxyManager::IsGuideFragmentCompound() || GuideProxyManager::IsGuideSocialFriend ||
                     GuideProxyManager::IsGuideSocialClub;
        OnWindowSwitch();
    }

    // Begins a guide that is due, as soon as no other window is open.
    void OnWindowSwitch() {
        if (!isGuideDue || IsGuideSeen() || !IsOnPlayPage() ||
            UIManager::Instance().InFront() != EFront::Page)
            return;
        GuideProxyManager::SetGuide(*this, 0); // of those that are due, the first one
    }

    // A free chest appears in the middle and flies to the shop's tab.
    void OnGuideShopChest() {
        constexpr float kGrowSeconds = 0.5f, kRestSeconds = 1.7f, kFlySeconds = 0.8f;
        constexpr float kGuideSeconds = 3.45f; // until the lobby reacts again
        static_assert(kGrowSeconds + kRestSeconds + kFlySeconds < kGuideSeconds);
        GAHelper::TutorialLog("fte_27");
        GuideManager::StartGuideOpenChest();
        chest->SetActive(true);
        chest->rect->SetAnchoredPosition({});
        chest->SetLocalScale({0, 0, 1});
        Sequence flight = Sequence::Create(*chest);
        flight.Append(Tween::Scale(*chest, {1, 1, 1}, kGrowSeconds).SetEase(Ease::OutBack));
        flight.AppendInterval(kRestSeconds);
        flight.Append(Tween::Move(*chest, dock->Tab(ELobbyPage::Shop).Owner().Position(), kFlySeconds)
                          .SetEase(Ease::InBack));
        flight.Join(Tween::Scale(*chest, {0.2f, 0.2f, 1}, kFlySeconds).SetEase(Ease::InCubic));
        flight.Append([this] { chest->SetActive(false); }); // it ends with the chest, a part of this window
        CallAfter(*this, kGuideSeconds, [] { GuideManager::FinishGuideOpenChest(); });
    }

    Part<Image> background{this, "background"};
    Part<> pages{this, "pages"}, chest{this, "chest"};
    Part<LobbyDock> dock{this, "dock"};
    Part<TopBar> topBar{this, "topbar"};
    Handle<WindowBase> subWindows[kPages];        // the pages, which are there as long as the lobby
    int current = -1;                             // the page that is shown; -1: none yet
    std::optional<ShopWindowData> shopWindowData; // what the next page is opened with, if it is the shop
    double nextSecond = 0, nextFriends = 0;       // when to look again, on the real-time clock
    bool isGuideDue = false;
    Subscriptions subscriptions;
};
REGISTER_WINDOW(MainPage, MainLobby, Page, "MainLobby", "主界面")

}

}
