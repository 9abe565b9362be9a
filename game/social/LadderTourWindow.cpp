// The way up through the leagues of the ladder: a row for each, the lowest at the bottom, and beside them a
// bar that shows how far the player has come.
#include "engine/canvas/Button.h"
#include "engine/canvas/ScrollView.h"
#include "engine/tween/Tween.h"
#include "game/api/RankRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/Halls.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/social/LadderTourItemView.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/openings/LadderTourWindowData.h"

#include <ranges>

using namespace engine;

namespace game {

namespace {

constexpr float kMargin = 40; // above and below the leagues

class LadderTourWindow final : public WindowBase {
public:
    void OnCreate() override {
        NeedNew("Cell/LadderEnd", *leagues);
        for (const EloSeasonRewardData& row :
             Tables().GetAllData<EloSeasonRewardData>() | std::views::reverse) {
            items.insert(items.begin(), NeedNew("Cell/LadderRow", *leagues).Need<LadderTourItemView>());
            items.front()->SetData(row);
        }
        time->ended.Connect(this, &LadderTourWindow::RequestSeasonInfo);
    }

private:
    void OnEnterBegin(const std::any& data) override {
        subscriptions.Clear();
        subscriptions.Add<EGameEvent::ChangeLanguage>(this, &LadderTourWindow::RefreshTexts);
        subscriptions.Add<EGameEvent::OnSyncData>(this, &LadderTourWindow::ShowOwn);
        if (const auto* lane = FindRow<SceneConfigData>(Player().LadderSceneId()))
            background->SetSprite(lane->eloBackground);
        RefreshTexts();
        ShowTime();
        if (Player().seasonUpdateRemain.IsOver()) RequestSeasonInfo();
        if (items.empty()) return;
        PlaceBar();
        ShowOwn();
        const auto* wanted = OpenedWith<LadderTourWindowData>(data);
        const int league = wanted ? wanted->eloId : OwnLeague();
        ScrollTo(std::clamp(Tables().GetEloDataIndexById(league), 0, Last()));
    }
    void OnLeaveBegin() override {
        subscriptions.Clear();
        Tween::KillAll(*score);
    }

    // The tables have the same leagues in EloData and EloSeasonReward, the lowest first. So a place in one
    // of them is that in `items`, too. For an unknown league it is 0.
    void ShowOwn() {
        const int mine = Tables().GetEloDataIndexById(OwnLeague());
        for (int i = 0; i <= Last(); i++) items[std::size_t(i)]->Select(i == mine);
        ShowScore(mine);
    }
    int Last() const { return int(items.size()) - 1; }

    void RefreshTexts() {
        for (auto& item : items) item->RefreshTexts();
    }

    // ---- the bar runs from the middle of the lowest league to that of the highest

    float RowHeight() const { // with the gap to the next row
        return Last() < 1 ? 0 : items[1]->Owner().LocalPosition().y - items[0]->Owner().LocalPosition().y;
    }
    void PlaceBar() {
        leagues->rect->Rebuild();
        way->rect->SetSize({way->rect->Size().x, leagues->rect->Size().y + 2 * kMargin});
        list->Content()->Rebuild();
        const float half = items[0]->Owner().rect->Size().y / 2;
        bar->rect->SetAnchoredPosition({bar->rect->AnchoredPosition().x, kMargin + half});
        bar->rect->SetSize({bar->rect->Size().x, RowHeight() * float(Last())});
        PlaceBadges();
    }
    // A badge on the bar for each league, with the rating that it takes.
    void PlaceBadges() {
        DestroyChildren(*badges);
        const auto& rows = Tables().GetAllData<EloSeasonRewardData>();
        for (std::size_t i = 0; i < rows.size(); i++) {
            const auto* tier = FindRow<EloData>(rows[i].eloId);
            if (!tier) continue;
            Object& badge = NeedNew("Cell/LadderBadge", *badges);
            badge.Need<Image>().SetSprite(GameResManager::GetEloIconById(tier->id));
            NeedInside<Text>(badge).SetText(std::to_string(tier->scoreMin));
            badge.rect->SetAnchoredPosition({0, RowHeight() * float(i)});
        }
    }

    // Where the player is on the way: 2.5 is halfway from the third league to the fourth.
    float PlaceOnWay(int mine) const {
        const auto& tiers = Tables().EloDataList();
        const bool isAtTop = mine >= std::min(int(tiers.size()) - 1, Last());
        if (isAtTop) return float(Last());
        // scoreMin ascends, or the tables are refused.
        const int from = tiers[std::size_t(mine)].scoreMin, to = tiers[std::size_t(mine) + 1].scoreMin;
        return float(mine) + std::clamp(float(Player().eloScore - from) / float(to - from), 0.0f, 1.0f);
    }
    // Fills the bar that far. A bubble with the rating points at the place, and bobs up and down.
    void ShowScore(int mine) {
        constexpr float kBob = 8, kBobSeconds = 0.7f;
        constexpr float kEdge = 14; // of the bar
        constexpr float kTail = 64; // from the middle of the bubble to its tip
        const float height = RowHeight() * PlaceOnWay(mine);
        fill->rect->SetSize({fill->rect->Size().x, std::max(height - kEdge, 0.0f)});
        rating->SetText(std::to_string(Player().eloScore));
        Tween::KillAll(*score);
        score->rect->SetAnchoredPosition({0, height + kTail});
        Tween::Anchored(*score->rect, {0, height + kTail + kBob}, kBobSeconds)
            .SetCycles(Tween::kEndless, CycleMode::Yoyo);
    }

    // Brings a league to the middle of the screen, as far as the list reaches.
    void ScrollTo(int league) {
        const Object& item = items[std::size_t(league)]->Owner();
        const float seen = list->Owner().rect->Size().y, hidden = list->Content()->Size().y - seen;
        const float fromTop = kMargin - item.LocalPosition().y; // to the middle of its row
        if (hidden > 0) list->SetPosition({0, 1 - std::clamp((fromTop - seen / 2) / hidden, 0.0f, 1.0f)});
    }

    // ---- the season

    void ShowTime() {
        const Countdown left = Player().seasonUpdateRemain;
        timePanel->SetActive(!left.IsOver());
        if (!left.IsOver()) time->CountDown(left);
    }
    void RequestSeasonInfo() {
        timePanel->SetActive(false);
        NetworkManager::GetSeasonInfo(WhileShown(&LadderTourWindow::OnSeasonInfo));
    }
    void OnSeasonInfo(EErrorCode code, std::int64_t, const std::string& info) {
        if (code == EErrorCode::None) return ShowTime();
        AnswerFailure({.isVital = false}, code, WhileShown(&LadderTourWindow::RequestSeasonInfo), info);
    }
    void OnTip() { UIManager::Instance().ShowBubblePopupWindow(*tipBubble); }

    std::vector<Handle<LadderTourItemView>> items; // the lowest first
    Subscriptions subscriptions;
    Part<Image> background{this, "background"};
    Part<ScrollView> list{this, "list"};
    Part<> way{this, "way"}, leagues{this, "leagues"}, bar{this, "bar"}, fill{this, "fill"},
        badges{this, "badges"}, score{this, "score"}, timePanel{this, "timePanel"};
    Part<Text> rating{this, "rating"};
    Part<CountdownLabel> time{this, "time"};
    Part<Button> tip{this, "tip", &LadderTourWindow::OnTip};
    Part<BubblePopupWindow> tipBubble{this, "tipBubble"};
};
REGISTER_WINDOW(LadderTournament, LadderTourWindow, Page, "LadderTournament", "天梯详情界面")

}

}
