// The popup with all leagues side by side, and what they bring. After a season that has moved the player to
// another league, it leads from the old one to the new one.
#include "common/Find.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/ScrollView.h"
#include "engine/tween/Tween.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/social/LadderCoinItem.h"
#include "game/social/SeasonRewards.h"
#include "game/ui/cells/TopBar.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "game/ui/openings/LeaguesData.h"

using namespace engine;

namespace game {

namespace {

class LadderCoinWnd final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Rank;
    static LeaguesData Sample() { return {3}; }

private:
    void OnEnterBegin(const std::any& data) override {
        changeLanguage = SignalMgr::Subscribe<EGameEvent::ChangeLanguage>(this, &LadderCoinWnd::RefreshTexts);
        Fill();
        RefreshTexts();
        topBar->SetupPlayerInfo();
        topBar->UpdateAchievementDot();
        topBar->UpdateMailDot();
        const auto* given = OpenedWith<LeaguesData>(data);
        if (items.empty()) return;
        static constexpr LeaguesData kLowest;
        const LeaguesData& opened = given ? *given : kLowest;
        const int now = PageOf(opened.league);
        SetControl(!opened.former);
        if (!opened.former) return Show(now);
        const int before = PageOf(*opened.former);
        Show(before);
        change = StartTask(*this, Change(before, now));
    }
    int PageOf(int league) const { return std::clamp(league, 0, int(items.size()) - 1); }
    void OnLeaveBegin() override {
        change.Stop();
        changeLanguage.Reset();
    }

    void Fill() {
        Object& content = leagues->Owner().Need<ScrollView>().Content()->Owner();
        DestroyChildren(content);
        items.clear();
        const auto& rows = Tables().GetAllData<LadderRewardData>();
        for (int level = 1; const auto* row = FindBy(rows, level, &LadderRewardData::levelId); level++) {
            items.emplace_back(NeedNew("Cell/LeaguePage", content).Need<LadderCoinItem>());
            items.back()->SetData(*row);
        }
    }
    void RefreshTexts() {
        season->SetText(SeasonText(Player().eloSeason));
        for (auto& item : items) item->RefreshText();
    }

    void Show(int place) {
        leagues->ChangeTo(place, false);
        items[std::size_t(place)]->SetTipEnabled(true);
    }
    // The mark leaves the old league, and pops up on the new one.
    Task Change(int from, int to) {
        constexpr float kPopSeconds = 0.3f;
        co_await Seconds(1);
        items[std::size_t(from)]->SetTipEnabled(false);
        co_await Seconds(0.5);
        leagues->ChangeTo(to);
        co_await Seconds(2);
        LadderCoinItem& reached = *items[std::size_t(to)];
        reached.SetTipEnabled(true);
        reached.Tip().SetLocalScale({0, 0, 1});
        Tween::Scale(reached.Tip(), {1, 1, 1}, kPopSeconds).SetEase(Ease::OutBack);
        SetControl(true);
    }
    void SetControl(bool isOn) { CanvasGroup::Of(leagues->Owner()).interactable = isOn; }

    std::vector<Handle<LadderCoinItem>> items; // the pages, the lowest league first
    TaskHandle change;
    Connection changeLanguage;
    Part<Carousel> leagues{this, "leagues"};
    Part<TopBar> topBar{this, "topbar"};
    Part<Text> season{this, "season"};
};
REGISTER_WINDOW(LadderCoinWnd, LadderCoinWnd, Popup, "LadderCoinWnd", "天梯金币详情界面")

}

}
