// The way up through the leagues, and how far the player has come.
#include "engine/canvas/Button.h"
#include "engine/canvas/ScrollView.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/api/RankRoutes.h"
#include "game/core/service/Module.h"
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

using namespace engine;

namespace game {

namespace {

constexpr float kAround = 40; // above and below the leagues

class LadderTourWindow final : public WindowBase {
public:
    void OnCreate() override {
        Instantiate("Cell/LadderEnd", &*leagues);
        const auto& rows = Tables().GetAllData<EloSeasonRewardData>();
        for (auto row = rows.rbegin(); row != rows.rend(); ++row) // the lowest is at the bottom
            if (Object* cell = Instantiate("Cell/LadderRow", &*leagues)) {
                items.insert(items.begin(), cell->Need<LadderTourItemView>());
                items.front()->SetData(*row);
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
        Arrange();

        ShowOwn();
        const auto* wanted = OpenedWith<LadderTourWindowData>(data);
        const int league = wanted ? wanted->eloId : OwnLeague();
        ShowLeague(std::clamp(Tables().GetEloDataIndexById(league), 0, Last()));
    }
    void ShowOwn() {
        const int mine = Tables().GetEloDataIndexById(OwnLeague());
        for (int i = 0; i <= Last(); i++) items[std::size_t(i)]->Select(i == mine);
        ShowScore(mine);
    }
    void OnLeaveBegin() override {
        subscriptions.Clear();
        Tween::KillAll(*score);
    }
    int Last() const { return int(items.size()) - 1; }

    void RefreshTexts() {
        for (auto& item : items) item->RefreshTexts();
    }

    // ---- the bar runs from the middle of the lowest league to that of the highest

    float Pitch() const {
        return Last() < 1 ? 0 : items[1]->Owner().LocalPosition().y - items[0]->Owner().LocalPosition().y;
    }
    void Arrange() {
        leagues->rect->Rebuild();
        way->rect->SetSize({way->rect->Size().x, leagues->rect->Size().y + 2 * kAround});
        list->Content()->Rebuild();
        const float half = items[0]->Owner().rect->Size().y / 2;
        bar->rect->SetAnchoredPosition({bar->rect->AnchoredPosition().x, kAround + half});
        bar->rect->SetSize({bar->rect->Size().x, Pitch() * float(Last())});
        DestroyChildren(*badges);
        const auto& rows = Tables().GetAllData<EloSeasonRewardData>();
        for (std::size_t i = 0; i < rows.size(); i++) {
            const auto* tier = FindRow<EloData>(rows[i].eloId);
            Object* badge = tier ? Instantiate("Cell/LadderBadge", &*badges) : nullptr;
            if (!badge) continue;
            badge->Need<Image>().SetSprite(GameResManager::GetEloIconById(tier->id));
            badge->GetInChildren<Text>()->SetText(std::to_string(tier->scoreMin));
            badge->rect->SetAnchoredPosition({0, Pitch() * float(i)});
        }
    }
    void ShowScore(int mine) {
        constexpr float kBob = 8, kSeconds = 0.7f, kEdge = 14;
        const auto& tiers = Tables().EloDataList();
        float place = float(Last());
        if (mine < std::min(int(tiers.size()) - 1, Last())) {
            const int from = tiers[std::size_t(mine)].scoreMin, to = tiers[std::size_t(mine) + 1].scoreMin;
            place = float(mine) + std::clamp(float(Player().eloScore - from) / float(to - from), 0.0f, 1.0f);
        }
        const float height = Pitch() * place;
        fill->rect->SetSize({fill->rect->Size().x, std::max(height - kEdge, 0.0f)});
        rating->SetText(std::to_string(Player().eloScore));
        Tween::KillAll(*score);
        constexpr float kTail = 64; // from the middle of the bubble to its tip
        score->rect->SetAnchoredPosition({0, height + kTail});
        Tween::Anchored(*score->rect, {0, height + kTail + kBob}, kSeconds)
            .SetCycles(Tween::kEndless, CycleMode::Yoyo);
    }
    void ShowLeague(int target) {
        const Object& item = items[std::size_t(target)]->Owner();
        const float seen = list->Owner().rect->Size().y, hidden = list->Content()->Size().y - seen;
        const float fromTop = kAround - item.LocalPosition().y; // its middle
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
        NetworkManager::GetSeasonInfo(
            [isOpen = ThisOpening(), this](EErrorCode code, std::int64_t, const std::string& text) {
                if (!isOpen()) return;
                if (code != EErrorCode::None)
                    return AnswerFailure(
                        {.isVital = false}, code,
                        [=, this] {
                            if (isOpen()) RequestSeasonInfo();
                        },
                        text);
                ShowTime();
            });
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
