// The window of the season pass (TokenManager.h): a list of its levels with their rewards, and the chest at
// the end. Players take one reward by a tap on it, or all at once.
#include "common/records/AccountRecords.h"
#include "engine/canvas/ScrollView.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/api/AccountRoutes.h"
#include "game/api/SeasonPassRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/Offers.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/TokenManager.h"
#include "game/rewards/TokenAwardItem.h"
#include "game/ui/cells/ChestContents.h"
#include "game/ui/cells/TokenVialityItem.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/Unseen.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/ListView.h"
#include "game/ui/openings/ShopWindowData.h"

using namespace engine;

namespace game {

namespace {

const std::vector<PlacardData>& Levels() { return Tables().GetAllData<PlacardData>(); }

// Adds rewards to a list that has one entry for each thing.
void Merge(const std::vector<RewardItem>& from, std::vector<RewardItem>& into) {
    for (const RewardItem& item : from) {
        const auto same = std::ranges::find_if(into, [&](const RewardItem& each) {
            return each.type == item.type && each.itemId == item.itemId;
        });
        if (same == into.end()) {
            into.push_back(item);
            continue;
        }
        const int num = same->num + item.num;
        *same = item; // the later one says what the player has in the end, such as a ball's level
        same->num = num;
    }
}

bool IsBox(const TokenAwardData& award) { return award.awardType == int(TokenAwardType::Box); }

// The chest that a reward is: that at the end, or one that a level brings. 0: it is no chest.
int ChestOf(const TokenAwardData& award) {
    if (IsBox(award)) return award.id;
    const auto* level = FindRow<PlacardData>(award.id);
    if (!level) return 0;
    const bool isPaid = award.awardType == int(TokenAwardType::Buy);
    const ETokenItemType type = isPaid ? level->payRewardType : level->freeRewardType;
    if (type != ETokenItemType::Box) return 0;
    return isPaid ? level->payRewardId : level->freeRewardId;
}

// All rewards that can be taken: by level, and then the chest at the end.
std::vector<TokenAwardData> Waiting() {
    std::vector<TokenAwardData> awards = Pass().GetTokenData();
    if (Pass().IsCanAward(TokenAwardType::Box, TokenManager::BoxId()))
        awards.push_back({int(TokenAwardType::Box), TokenManager::BoxId()});
    return awards;
}

}

class TokenWnd final : public WindowBase {
public:
    static void FillSample() {
        TokenManager& pass = Pass();
        pass.SetTokenInfo({.tokenVitality = 550, .tokenSeasonTime = 12.25f * 24 * 3600, .tokenSeasonId = 1});
        pass.IsFirstResponse = true;
        pass.TokenBuy = CanBeHad(CostType::CP);
        pass.TokenAwards = {
            {int(TokenAwardType::Free), 1}, {int(TokenAwardType::Buy), 1}, {int(TokenAwardType::Free), 2}};
    }
    void OnCreate() override;
    void OnUpdate() override;

private:
    void OnEnterBegin(const std::any& data) override;
    void OnLeaveEnd() override { subscriptions.Clear(); }

    // ---- the list: a head, the levels from 1, and the chest
    enum Kind { Head, Level, Chest }; // in the order in which OnCreate adds them
    static int KindOf(int row);
    static int RowToBeginWith();

    static void FinishGuide();
    void Refresh() { RefreshView(ListView::Place::Kept); }
    void RefreshView(ListView::Place place);
    void OnReward(TokenAwardType type, int id, const Object& cell);
    void OnBoxClick(TokenBoxItem& row) { OnReward(TokenAwardType::Box, TokenManager::BoxId(), row.Owner()); }
    void OnAward();
    void Take(const std::vector<TokenAwardData>& awards);
    void OnAwardResponse(const std::vector<TokenSingleData>& taken);
    void OnBuy() { UIManager::Instance().ShowPopupWindow(EWindow::TokenBuyWnd); }
    void OnBoxJump();
    void OnScroll(Vec2 position) { btnBoxJump->SetInteractable(position.y > 0.01f); } // 0: at the end

    using Self = TokenWnd;
    Part<ListView> list{this, "list"};
    Part<ScrollView> viewScroll{this, "list"};
    Part<TokenVialityItem> viewViality{this, "viality"};
    Part<CountdownLabel> countDown{this, "countDown"};
    Part<Button> btnAward{this, "award", &Self::OnAward}, btnBuy{this, "buy", &Self::OnBuy},
        btnBoxJump{this, "boxJump", &Self::OnBoxJump};
    Part<> shade{this, "shade"}; // behind "award" and "buy"
    Part<> boxDot{this, "boxDot"};
    Part<BubblePopupWindow> tipBubble{this, "about"};
    Subscriptions subscriptions;
};
REGISTER_WINDOW(TokenWnd, TokenWnd, Page, "TokenWnd", "令牌界面")

void TokenWnd::OnCreate() {
    list->AddKind<Object>("Cell/PassHead", [](Object& row, int) {
        NeedInside<Text>(row, true).SetText(LocalizeKey::Format("token_level_reward", Levels().size()));
    });
    list->AddKind<TokenAwardItem>(
        "Cell/PassLevel",
        [](TokenAwardItem& row, int place) { row.RefreshItem(Levels()[std::size_t(place - 1)]); },
        [this](TokenAwardItem&, TokenAwardType type, int level, const Object* cell) {
            OnReward(type, level, *cell);
        });
    list->AddKind<TokenBoxItem>(
        "Cell/PassChest", [](TokenBoxItem& row, int) { row.RefreshItem(TokenManager::BoxId()); },
        [this](TokenBoxItem& row) { OnBoxClick(row); });
    list->kindOf = &TokenWnd::KindOf;
    viewScroll->moved.Connect(this, &TokenWnd::OnScroll);
}

int TokenWnd::KindOf(int row) {
    if (row == 0) return Head;
    return row <= int(Levels().size()) ? Level : Chest;
}

void TokenWnd::OnEnterBegin(const std::any&) {
    subscriptions.Clear();
    subscriptions.Add<EGameEvent::TokenRefresh>(this, &Self::Refresh);
    FinishGuide();
    RefreshView(ListView::Place::Top);
    const int row = RowToBeginWith();
    list->JumpTo(row > 1 ? row : 0); // the first level comes with the head
}

// The first reward that can be taken or, without any, the level before the current one.
int TokenWnd::RowToBeginWith() {
    const std::vector<TokenAwardData> waiting = Waiting();
    if (waiting.empty()) return Pass().GetCurrentLevel() - 1;
    return IsBox(waiting.front()) ? int(Levels().size()) + 1 : waiting.front().id;
}

// The lobby has an arrow that leads new players here. It has done its work.
void TokenWnd::FinishGuide() {
    UserInfoKeeper& user = Player();
    if (!user.guideToken) return;
    user.FinishTutorial(ETutorialType::TokenAward);
    NetworkManager::FinishTutorial(ETutorialType::TokenAward);
    SignalMgr::Raise<EGameEvent::TokenGuide>();
}

void TokenWnd::RefreshView(ListView::Place place) {
    list->Show(int(Levels().size()) + 2, place);
    viewViality->RefreshItem(false);
    countDown->CountDown(Pass().SeasonTime);
    const bool isForSale = !Pass().TokenBuy && Pass().HasPaidHalf();
    ApplyStyle(Owner(), Pass().HasPaidHalf() ? "pass-with-halves" : "pass-for-all");
    const auto waiting = Waiting();
    const bool hasWaiting = !waiting.empty();
    boxDot->SetActive(hasWaiting && IsBox(waiting.back()));
    btnAward->Owner().SetActive(!isForSale && hasWaiting);
    btnBuy->Owner().SetActive(isForSale);
    shade->SetActive(isForSale || hasWaiting);
}

void TokenWnd::OnUpdate() { Pass().Update(); }

// ---- rewards

// Takes the reward, tells what is in a chest, or says why it can't be taken.
void TokenWnd::OnReward(TokenAwardType type, int id, const Object& cell) {
    const TokenAwardData award{int(type), id};
    if (Pass().IsCanAward(type, id)) return Take({award});
    const int chest = IsBox(award) ? 0 : ChestOf(award); // the row of that at the end says what is in it
    if (chest != 0) return TellOfChest(chest, cell, *tipBubble);
    if (Pass().IsGetAward(type, id)) return;
    const bool isReached = IsBox(award) ? Pass().IsMaxLevel() : Pass().IsReached(id);
    GameUtil::TipTrouble(isReached ? EErrorCode::TokenNotBuy : EErrorCode::LevelNotEnough);
}

void TokenWnd::OnAward() { Take(Waiting()); }

void TokenWnd::Take(const std::vector<TokenAwardData>& awards) {
    const auto renew = [] {
        NetworkManager::TokenRefreshRequest(
            [](EErrorCode, const std::string&) { SignalMgr::Raise<EGameEvent::TokenRefresh>(); });
    };
    Request([awards](auto reply) { return NetworkManager::TokenAwardRequest(awards, reply); },
            &TokenWnd::OnAwardResponse, {.answer = GameUtil::IfRefused(renew)});
}

void TokenWnd::OnAwardResponse(const std::vector<TokenSingleData>& taken) {
    std::vector<BoxItem> boxes;
    std::vector<RewardItem> rewards;
    for (const TokenSingleData& each : taken) {
        const int chest = ChestOf(each.data.value_or(TokenAwardData{}));
        if (chest != 0 && FindRow<BoxData>(chest))
            boxes.push_back({chest, each.awards});
        else
            Merge(each.awards, rewards);
    }
    // One chest after another, then all the rest.
    UIManager::Instance().ShowBoxReward(boxes);
    if (!rewards.empty())
        QueueGains([rewards] {
            if (rewards.size() == 1)
                UIManager::Instance().ShowReward(rewards.front());
            else
                UIManager::Instance().ShowRewards(rewards);
        });
    RaiseMoneyChanged();
    SignalMgr::Raise<EGameEvent::OnSyncData>();
    SignalMgr::Raise<EGameEvent::OnBallLevelUp>();
    Refresh();
}

// ---- to the chest at the end

void TokenWnd::OnBoxJump() {
    constexpr float kSecondsForAll = 0.5f; // from the top to the end
    viewScroll->StopMovement();
    Tween::KillAll(*viewScroll);
    Tween::Scroll(*viewScroll, {0, 0}, viewScroll->Position().y * kSecondsForAll);
}

}
