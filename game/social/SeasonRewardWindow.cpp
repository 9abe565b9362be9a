// What the last season has brought. The server has given it already.
#include "common/rules/SeasonChests.h"
#include "common/tables/RewardTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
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
#include "game/social/LadderCoinItem.h"
#include "game/ui/cells/EquipItemView.h"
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
    std::any Unseen() const override { // in the league, its chest is opened in any case
        return IsLeague() || isAtNewScore ? std::any() : info;
    }

private:
    bool IsLeague() const { return Player().tag == 1; }

    void OnEnterBegin(const std::any& opened) override {
        AudioManager::Instance().PlayEffect(AudioEnum::seasonRewardCup);
        const auto* unseen = OpenedWith<SeasonRewardInfo>(opened);
        info = unseen ? *unseen : Player().seasonRewardInfo.value_or(SeasonRewardInfo());
        changeLanguage =
            SignalMgr::Subscribe<EGameEvent::ChangeLanguage>(this, &SeasonRewardWindow::RefreshTexts);
        isAtNewScore = false;
        newPanel->SetActive(IsLeague());
        party->SetActive(IsLeague() && HasCup());
        oldPanel->SetActive(!IsLeague());
        ApplyStyle(Owner(), IsLeague() ? "season-league" : "season-score");
        RefreshTexts();
        IsLeague() ? ShowLeague() : ShowScore();
    }
    void OnEnterEnd(const std::any&) override {
        if (!IsLeague()) RevealCards();
    }
    void OnLeaveBegin() override {
        changeLanguage.Reset();
        if (!IsLeague() || info.rewardList.empty()) return;
        UIManager::Instance().ShowBoxReward({{SeasonChest(info.rankPos), info.rewardList}});
        const auto leagues = LeaguesAfter(info);
        if (leagues.size() > 1) QueuePopup(EWindow::LadderCoinWnd, leagues);
    }
    void OnBack() override { (IsLeague() ? get : ok)->Click(); }

    void RefreshTexts() {
        // The league's chest names its season: the one before this, if the server doesn't tell.
        if (!IsLeague())
            return season->SetText(LocalizeKey::Get(isAtNewScore ? "season_new" : "profile_last_season"));
        season->SetText(SeasonText(info.season.value_or(std::max(1, Player().eloSeason - 1))));
        if (const auto* band = FindRow<EloData>(info.level - 1))
            league->SetText(LocalizeKey::Get(band->nameKey));
        const char* moved = info.level > info.lastLevel   ? "season_up"
                            : info.level < info.lastLevel ? "season_down"
                                                          : "season_stay";
        way->SetText(LocalizeKey::Format(moved, info.rankPos));
    }

    // ---- in the league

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
    // As many as a season brings are seen at once: the sheet grows with them, mostly down.
    void ShowLines() {
        constexpr std::size_t kUsual = 4, kMost = 8;
        constexpr float kHeight = 116, kNarrow = 88, kUp = 0.4f, kBelow = 20;
        Object& lines = rewards->Content()->Owner();
        const Vec2 room = rewards->Owner().rect->Size();
        const bool areMany = info.rewardList.size() > kUsual;
        ShowRewardLines(lines, info.rewardList, {room.x, areMany ? kNarrow : kHeight});
        const float gap = lines.Need<LayoutGroup>().spacing.y;
        const auto seen = float(std::min(lines.Children().size(), kMost));
        const float more = areMany ? std::max(seen * (kNarrow + gap) - gap - room.y, 0.f) : 0;
        rewards->Owner().rect->SetSize(room + Vec2{0, more});
        sheet->rect->SetSize(sheet->rect->Size() + Vec2{0, more + (areMany ? kBelow : 0)});
        sheet->rect->SetAnchoredPosition(sheet->rect->AnchoredPosition() - Vec2{0, more * (0.5f - kUp)});
    }
    // The cup drops, then the lines come one by one, and the chest can hardly wait.
    void Appear() {
        constexpr float kDrop = 0.4f, kHeight = 700, kLine = 0.12f, kShake = 6;
        Tween::KillAll(cup->Owner(), true);
        const Vec2 place = cup->Owner().rect->AnchoredPosition();
        cup->Owner().rect->SetAnchoredPosition(place + Vec2{0, kHeight});
        Tween::Anchored(*cup->Owner().rect, place, kDrop).SetEase(Ease::OutBounce);
        float delay = kDrop;
        for (auto& line : rewards->Content()->Owner().Children()) {
            line->SetLocalScale({0, 0, 1});
            Tween::Scale(*line, {1, 1, 1}, 2 * kLine).SetDelay(delay += kLine).SetEase(Ease::OutBack);
        }
        Tween::KillAll(chest->Owner());
        chest->Owner().SetLocalRotation(Quat::Euler({0, 0, -kShake}));
        Tween::Rotate(chest->Owner(), {0, 0, kShake}, 0.12f).SetCycles(Tween::kEndless, CycleMode::Yoyo);
    }
    // ---- outside it

    void ShowScore() {
        first->SetActive(true);
        second->SetActive(false);
        const int lastScore = info.seasonEloScore;
        const auto* band = FindRow<EloData>(Module<GameDataHub>::Instance()->GetEloDataId(lastScore));
        if (band) oldLeague->SetText(LocalizeKey::Get(band->nameKey));
        oldBadge->SetSprite(GameResManager::GetEloIcon(lastScore));
        before->SetSprite(GameResManager::GetEloIcon(lastScore));
        now->SetSprite(GameResManager::GetEloIcon(Player().eloScore));
        oldScore->SetText(GameUtil::GetEloScoreString(lastScore));
        score->SetText(GameUtil::GetEloScoreString(lastScore));
        coins->SetText(GameUtil::FormatCurrency(info.rewardCoin));
        Object& content = cards->Content()->Owner();
        DestroyChildren(content);
        for (const RewardItem& item : info.rewardList)
            if (Object* card = Instantiate("Cell/EquipItem", &content)) {
                card->Need<EquipItemView>().SetNewRewardItem(item);
                CanvasGroup::Of(*card).alpha = 0;
            }
    }
    void RevealCards() {
        constexpr float kEach = 0.1f, kFades = 0.3f;
        float delay = 0;
        for (auto& card : cards->Content()->Owner().Children()) {
            Tween::Fade(CanvasGroup::Of(*card), 1, kFades)
                .SetDelay(delay)
                .OnStart([] { AudioManager::Instance().PlayEffect(AudioEnum::seasonRewardItem); })
                .OnComplete([card = Handle(*card)] {
                    if (card) Instantiate("Prefab/UI/CardShine", &*card);
                });
            delay += kEach;
        }
    }
    void OnOk() {
        constexpr float kFades = 0.5f, kWaits = 2, kRolls = 3;
        if (isAtNewScore) return Close();
        isAtNewScore = true;
        RefreshTexts();
        ApplyStyle(Owner(), "season-begins");
        first->SetActive(false);
        second->SetActive(true);
        CanvasGroup& group = CanvasGroup::Of(*second);
        group.alpha = 0;
        Tween::Fade(group, 1, kFades);
        Tween::KillAll(*score);
        Tween::Scramble(*score, GameUtil::GetEloScoreString(Player().eloScore), kRolls).SetDelay(kWaits);
    }

    SeasonRewardInfo info;
    bool isAtNewScore = false;
    Connection changeLanguage;
    Part<> sheet{this, "sheet"}, newPanel{this, "newPanel"}, oldPanel{this, "oldPanel"}, party{this, "party"},
        first{this, "first"}, second{this, "second"};
    Part<Text> season{this, "season"}, league{this, "league"}, way{this, "way"}, oldLeague{this, "oldLeague"},
        oldScore{this, "oldScore"}, coins{this, "coins"}, score{this, "score"};
    Part<Image> cup{this, "cup"}, badge{this, "badge"}, chest{this, "chest"}, oldBadge{this, "oldBadge"},
        before{this, "before"}, now{this, "now"};
    Part<ScrollView> rewards{this, "rewards"}, cards{this, "cards"};
    Part<Button> get{this, "get", &SeasonRewardWindow::Close}, ok{this, "ok", &SeasonRewardWindow::OnOk};
};
REGISTER_WINDOW(SeasonReward, SeasonRewardWindow, Popup, "Popup/SeasonReward", "赛季奖励界面")

}

}
