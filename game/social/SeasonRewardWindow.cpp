// The popup that shows what the last season has brought; the server has given it already. Players in a
// league see their place and open a chest. All others see the pages of SeasonScoreView.
#include "common/rules/SeasonChests.h"
#include "common/tables/RewardTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/LayoutGroup.h"
#include "engine/canvas/ScrollView.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/social/SeasonRewards.h"
#include "game/social/SeasonScoreView.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/Unseen.h"
#include "game/ui/openings/LeaguesData.h"

using namespace engine;

namespace game {

namespace {

class SeasonRewardWindow final : public WindowBase {
public:
    static void FillSample() {
        auto& user = *Module<UserInfoKeeper>::Instance();
        user.tag = 1;
        user.seasonRewardInfo = SeasonRewardInfo{
            .seasonEloScore = 2412, // the most that a season brings
            .rewardCoin = 40000,
            .lastLevel = 4,
            .rankPos = 1,
            .level = 4,
            .rewardList = {{.type = ERewardItemType::Fragment, .itemId = 11, .num = 6},
                           {.type = ERewardItemType::Fragment, .itemId = 18, .num = 6},
                           {.type = ERewardItemType::Fragment, .itemId = 201, .num = 4},
                           {.type = ERewardItemType::Fragment, .itemId = 202, .num = 1},
                           {.type = ERewardItemType::Coin, .num = 19600},
                           {.type = ERewardItemType::Equip, .itemId = 11, .num = 1},
                           {.type = ERewardItemType::Equip, .itemId = 18, .num = 1},
                           {.type = ERewardItemType::Equip, .itemId = 38, .num = 1}},
        };
    }

    static constexpr bool kShowsGains = true;
    std::any Unseen() const override { // in a league, the chest opens however the window is left
        return isLeague || oldPanel->IsAtNewScore() ? std::any() : info;
    }

    void OnCreate() override {
        oldPanel->turned.Connect(this, &SeasonRewardWindow::OnTurned);
        oldPanel->closed.Connect(this, [this] { Close(); });
        cupPlace = cup->Owner().rect->AnchoredPosition();
    }

private:
    void OnEnterBegin(const std::any& opened) override {
        AudioManager::Instance().PlayEffect(AudioEnum::seasonRewardCup);
        const auto* unseen = OpenedWith<SeasonRewardInfo>(opened);
        info = unseen ? *unseen : Player().seasonRewardInfo.value_or(SeasonRewardInfo());
        changeLanguage =
            SignalMgr::Subscribe<EGameEvent::ChangeLanguage>(this, &SeasonRewardWindow::RefreshTexts);
        isLeague = Player().IsInLeague();
        newPanel->SetActive(isLeague);
        party->SetActive(isLeague && HasCup());
        oldPanel->Owner().SetActive(!isLeague);
        if (isLeague) {
            ShowLeague();
        } else {
            ApplyStyle(Owner(), "season-score");
            oldPanel->Show(info);
        }
        RefreshTexts();
    }
    void OnEnterEnd(const std::any&) override {
        if (!isLeague) oldPanel->RevealCards();
    }
    void OnLeaveBegin() override {
        changeLanguage.Reset();
        if (!isLeague || info.rewardList.empty()) return;
        UIManager::Instance().ShowBoxReward({{SeasonChest(info.rankPos), info.rewardList}});
        const auto leagues = LeaguesAfter(info);
        if (leagues.former) QueuePopup(EWindow::LadderCoinWnd, leagues);
    }
    void OnBack() override {
        if (isLeague)
            get->Click();
        else
            oldPanel->GoOn();
    }
    void OnTurned() {
        RefreshTexts();
        ApplyStyle(Owner(), "season-begins");
    }

    void RefreshTexts() {
        const char* outside = oldPanel->IsAtNewScore() ? "season_new" : "profile_last_season";
        if (!isLeague) return season->SetText(LocalizeKey::Get(outside));
        const int seasonBefore = std::max(1, Player().eloSeason - 1);
        season->SetText(SeasonText(info.season.value_or(seasonBefore))); // older servers don't tell it
        if (const auto* band = FindRow<EloData>(info.level - 1))
            league->SetText(LocalizeKey::Get(band->nameKey));
        const char* moved = "season_stay";
        if (info.level > info.lastLevel) moved = "season_up";
        if (info.level < info.lastLevel) moved = "season_down";
        way->SetText(LocalizeKey::Format(moved, info.rankPos));
    }

    // ---- in a league

    static constexpr const char* kCups[] = {"cup_gold", "cup_silver", "cup_bronze"};
    bool HasCup() const { return info.rankPos >= 1 && info.rankPos <= int(std::size(kCups)); }

    void ShowLeague() {
        cup->Owner().SetActive(HasCup());
        if (HasCup()) cup->SetSprite(kCups[info.rankPos - 1]);
        if (const auto* band = FindRow<EloData>(info.level - 1))
            badge->SetSprite(GameResManager::GetEloIconById(band->id));
        if (const auto* box = FindRow<BoxData>(SeasonChest(info.rankPos)))
            chest->SetSprite(GameResManager::GetChestIcon(box->resource + "_large"));
        ShowLines();
        Appear();
    }

    // A line for each reward. The style has room for four. When there are more, the lines are narrower, and
    // the sheet grows, mostly down, until eight of them are seen.
    void ShowLines() {
        ApplyStyle(Owner(), "season-league"); // which also takes back what a former opening has added
        constexpr std::size_t kUsual = 4, kMostSeen = 8;
        constexpr float kHeight = 116, kNarrowHeight = 88;
        constexpr float kBelow = 20; // more space below many lines
        constexpr float kUp = 0.4f;  // this part of the growth goes up
        Object& lines = rewards->Content()->Owner();
        const Vec2 room = rewards->Owner().rect->Size();
        const bool areMany = info.rewardList.size() > kUsual;
        ShowRewardLines(lines, info.rewardList, {room.x, areMany ? kNarrowHeight : kHeight});
        const float gap = lines.Need<LayoutGroup>().spacing.y;
        const auto seen = float(std::min(lines.Children().size(), kMostSeen));
        const float more = areMany ? std::max(seen * (kNarrowHeight + gap) - gap - room.y, 0.f) : 0;
        rewards->Owner().rect->SetSize(room + Vec2{0, more});
        sheet->rect->SetSize(sheet->rect->Size() + Vec2{0, more + (areMany ? kBelow : 0)});
        sheet->rect->SetAnchoredPosition(sheet->rect->AnchoredPosition() - Vec2{0, more * (0.5f - kUp)});
    }

    // The cup drops, then the lines come one by one. The chest shakes all the time.
    void Appear() {
        constexpr float kDropSeconds = 0.4f, kDropHeight = 700;
        constexpr float kSecondsBetweenLines = 0.12f;
        constexpr float kShakeSeconds = 0.12f, kShakeAngle = 6; // degrees
        Tween::KillAll(cup->Owner());
        cup->Owner().rect->SetAnchoredPosition(cupPlace + Vec2{0, kDropHeight});
        Tween::Anchored(*cup->Owner().rect, cupPlace, kDropSeconds).SetEase(Ease::OutBounce);
        float delay = kDropSeconds;
        for (auto& line : rewards->Content()->Owner().Children()) {
            delay += kSecondsBetweenLines;
            line->SetLocalScale({0, 0, 1});
            Tween::Scale(*line, {1, 1, 1}, 2 * kSecondsBetweenLines).SetDelay(delay).SetEase(Ease::OutBack);
        }
        Tween::KillAll(chest->Owner());
        chest->Owner().SetLocalRotation(Quat::Euler({0, 0, -kShakeAngle}));
        Tween::Rotate(chest->Owner(), {0, 0, kShakeAngle}, kShakeSeconds)
            .SetCycles(Tween::kEndless, CycleMode::Yoyo);
    }

    SeasonRewardInfo info;
    bool isLeague = false; // the player is in a league
    Vec2 cupPlace;         // where the cup comes to rest
    Connection changeLanguage;
    Part<> sheet{this, "sheet"}, party{this, "party"}, newPanel{this, "newPanel"}; // for players in a league
    Part<SeasonScoreView> oldPanel{this, "oldPanel"};                              // for all others
    Part<Text> season{this, "season"}, league{this, "league"}, way{this, "way"};
    Part<Image> cup{this, "cup"}, badge{this, "badge"}, chest{this, "chest"};
    Part<ScrollView> rewards{this, "rewards"};
    Part<Button> get{this, "get", &SeasonRewardWindow::Close};
};
REGISTER_WINDOW(SeasonReward, SeasonRewardWindow, Popup, "Popup/SeasonReward", "赛季奖励界面")

}

}
