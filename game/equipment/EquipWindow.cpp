// The window with all that the player owns: a page each for balls, pins, materials and shards, behind tabs.
// It also has what the guides (what shows players where to tap) point at: EquipGuide has the two older ones,
// and GuideProxyManager leads the others by itself, through the functions of IGuide.
#include "game/core/signal/SignalMgr.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/managers/FragmentManager.h"
#include "game/data/managers/GAHelper.h"
#include "game/equipment/EquipGuide.h"
#include "game/equipment/EquipPageView.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/PageView.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/openings/EquipWindowData.h"

using namespace engine;

namespace game {

class EquipWindow final : public WindowBase, public IGuide {
public:
    void OnCreate() override {
        pages->changing.Connect(this, &EquipWindow::OnPageChanged);
        for (auto* page : Owner().AllInChildren<EquipPageView>()) page->ballTab = *Tab(EEquipPage::BallPage);
    }

    std::vector<EGuideProxyType> GetGuideType() override {
        return {EGuideProxyType::BallUpgrade, EGuideProxyType::FragmentCompound,
                EGuideProxyType::BallChangePos};
    }
    RectTransform* GetGuideItem(EGuideProxyType type, int step) override;
    std::vector<std::string> GetDescParams() override;

private:
    void OnEnterBegin(const std::any& data) override;
    void OnEnterEnd(const std::any&) override {
        Bonus().CheckSyncSkyFallPackage();
        if (EquipGuide::IsAt(GuideManager::GUIDE_EQUIP_TO_PAGE)) GuideChooseBall();
        if (EquipGuide::IsAt(GuideManager::GUIDE_EQUIP_PIN_START)) OnGuidePinToggle();
    }
    void OnLeaveBegin() override {
        subscriptions.Clear();
        // At its first stage, a guide is still on its way to this window.
        if (!EquipGuide::IsAt(GuideManager::GUIDE_EQUIP_TO_PAGE)) EquipGuide::LeaveBall();
        if (!EquipGuide::IsAt(GuideManager::GUIDE_EQUIP_PIN_START)) EquipGuide::LeavePins();
    }
    void OnPageChanged(int page);
    void OnBallChangePos(int step);
    void GuideChooseBall();
    void OnGuidePinToggle();
    void GuideChooseNewPin();
    void RefreshView();
    void LeadToNews(); // scrolls to the first thing that isn't among KnownNews
    std::vector<int>& KnownNews() { return knownNews[pages->Current()]; }
    RectTransform* Tab(EEquipPage page) const { return tabs->Owner().Children().at(std::size_t(page))->rect; }
    EquipPageView& Page() const {
        return pages->Owner().Children().at(std::size_t(pages->Current()))->Need<EquipPageView>();
    }
    RectTransform* JumpTo(EEquipPage page, int id) { // turns to the page, and scrolls to a card there
        pages->ChangeTo(int(page), false);
        return Page().JumpTo(id);
    }

    Part<TabBar> tabs{this, "pageTabs"};
    Part<PageView> pages{this, "pages"};
    std::map<int, std::vector<int>> knownNews; // by page: the ids that the player was led to, or has passed
    Subscriptions subscriptions;
};

REGISTER_WINDOW(Equip, EquipWindow, Page, "Equip", "装备界面")

void EquipWindow::OnEnterBegin(const std::any& data) {
    const auto* wanted = OpenedWith<EquipWindowData>(data);
    if (wanted) pages->ChangeTo(int(wanted->page), false);
    RefreshView();
    LeadToNews();
    if (wanted && wanted->id >= 0) Page().JumpTo(wanted->id);
    // After a defeat, the player may have chosen to better this ball: it goes before what `data` wants.
    const auto ballToBetter = std::exchange(Equipment().CaCheBall, std::nullopt);
    if (ballToBetter) JumpTo(EEquipPage::BallPage, ballToBetter->id);

    subscriptions.Clear();
    using enum EGameEvent;
    subscriptions.Add<OnBuyPinDuration, OnNewEquipmentViewed, OnGetNewEquipment, OnSyncData, OnBallLevelUp,
                      EquipmentUpdate, SubscriptionSyncData, ChangeLanguage>(this, &EquipWindow::RefreshView);
    subscriptions.Add<OnBallChangePos>(this, &EquipWindow::OnBallChangePos);
    subscriptions.Add<GuidePinToggle>(this, &EquipWindow::OnGuidePinToggle);
}

void EquipWindow::RefreshView() {
    tabs->ShowCount(int(EEquipPage::BallPage), CountBallsToSee());
    tabs->ShowCount(int(EEquipPage::PinPage), Equipment().GetNewPinCount());
    tabs->ShowCount(int(EEquipPage::FragmentPage), Shards().IsShowRedDot());
    Page().RefreshView();
    // What is no news any more may become some again.
    const std::vector<int> news = Page().News();
    std::erase_if(KnownNews(), [&](int id) { return std::ranges::count(news, id) == 0; });
}

// Whoever doesn't look at it then wants something else here, and isn't led to it again.
void EquipWindow::LeadToNews() {
    std::vector<int> news = Page().News();
    std::vector<int>& known = KnownNews();
    const auto first = std::ranges::find_if(news, [&](int id) { return std::ranges::count(known, id) == 0; });
    if (first != news.end()) Page().JumpTo(*first);
    known = std::move(news);
}

void EquipWindow::OnPageChanged(int page) { // which is the current one by now
    Page().RefreshView();
    LeadToNews();
    if (page == int(EEquipPage::FragmentPage) &&
        GuideProxyManager::CurrentType == EGuideProxyType::FragmentCompound)
        GuideProxyManager::StartUpGuide(*this, 1);
    if (page == int(EEquipPage::PinPage) && EquipGuide::IsAt(GuideManager::GUIDE_EQUIP_PIN_TOGGLE))
        GuideChooseNewPin();
}

// ---- guides

void EquipWindow::OnBallChangePos(int step) {
    if (!GuideProxyManager::IsGuideBallChangePos()) return;
    GuideProxyManager::CurrentType = EGuideProxyType::BallChangePos;
    GuideProxyManager::StartUpGuide(*this, step);
}

// Leads to the first ball of the line-up, since the player knows it.
void EquipWindow::GuideChooseBall() {
    const EquipItem* ball = Equipment().currentBall();
    if (!ball) {
        GameLog::LogError("get current ball error, abort guide");
        return EquipGuide::EndBall();
    }
    RectTransform* card = JumpTo(EEquipPage::BallPage, ball->id);
    EquipGuide::GoOn(GuideManager::GUIDE_EQUIP_CHOOSE_BALL, card);
    GuideManager::SetGuidePop(EFrameType::Down, card, "guide_equip_tip_1");
}

void EquipWindow::OnGuidePinToggle() {
    if (!GuideManager::guidingEquipPin) return;
    pages->ChangeTo(int(EEquipPage::BallPage), false);
    EquipGuide::GoOn(GuideManager::GUIDE_EQUIP_PIN_TOGGLE, Tab(EEquipPage::PinPage));
    GuideManager::SetGuidePop(EFrameType::Up, Tab(EEquipPage::PinPage), "tutorial_pin_1");
}

void EquipWindow::GuideChooseNewPin() {
    GAHelper::TutorialLog("fte_44");
    for (const EquipItem& pin : Equipment().ownPinList()) {
        const auto* row = FindRow<EquipmentData>(pin.id);
        const bool isWorthIt = row && row->equipQuality > EquipQuality::D;
        if (isWorthIt && Equipment().IsNewEquipment(pin.uuid))
            return EquipGuide::GoOn(GuideManager::GUIDE_EQUIP_PIN_CHOOSE_PIN, Page().JumpTo(pin.id));
    }
    EquipGuide::LeavePins(); // there are none
}

// Also turns to the page where it is, and scrolls there.
RectTransform* EquipWindow::GetGuideItem(EGuideProxyType type, int step) {
    switch (type) {
    case EGuideProxyType::BallChangePos: {
        // First the ball whose menu was opened, then any other.
        const int chosen = Equipment().curSelectBallId;
        for (const EquipItem& ball : Equipment().useEquipBallList) {
            const bool isChosen = ball.id == chosen;
            if (isChosen == (step == 0)) return JumpTo(EEquipPage::BallPage, ball.id);
        }
        return nullptr;
    }
    case EGuideProxyType::FragmentCompound: {
        // First the tab, unless its page is open already, then the shards.
        const bool isOpen = pages->Current() == int(EEquipPage::FragmentPage);
        if (step == 0) return isOpen ? nullptr : Tab(EEquipPage::FragmentPage);
        const auto* ready = Shards().GetFragmentData();
        return ready ? JumpTo(EEquipPage::FragmentPage, ready->id) : nullptr;
    }
    case EGuideProxyType::BallUpgrade: {
        const EquipItem* ready = GuideProxyManager::GetBallUpgradeGuideItem();
        return ready ? JumpTo(EEquipPage::BallPage, ready->id) : nullptr;
    }
    default:
        return nullptr;
    }
}

// The guide to a better ball names it.
std::vector<std::string> EquipWindow::GetDescParams() {
    if (GuideProxyManager::CurrentType != EGuideProxyType::BallUpgrade) return {};
    const EquipItem* ready = GuideProxyManager::GetBallUpgradeGuideItem();
    const auto* row = ready ? FindRow<EquipmentData>(ready->id) : nullptr;
    if (!row) return {};
    return {row->name};
}

}
