// The season pass: its levels and their rewards.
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

const std::vector<PlacardData>& Levels() {
    return Module<GameDataHub>::Instance()->GetAllData<PlacardData>();
}

// One entry for each kind of thing.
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
        *same = item; // as the player has it in the end
        same->num = num;
    }
}

bool IsBox(const TokenAwardData& award) { return award.awardType == int(TokenAwardType::Box); }

// All that can be taken, the chest at the end last.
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
    enum Row { Head, Level, Chest };
    void OnEnterBegin(const std::any& data) override;
    void OnLeaveEnd() override { subscriptions.Clear(); }

    static void FinishGuide();
    void Refresh() { RefreshView(ListView::Place::Kept); }
    void RefreshView(ListView::Place place);
    void OnReward(TokenAwardType type, int level, const Object& cell);
    void OnBoxClick();
    void OnAward();
    void Take(const std::vector<TokenAwardData>& awards);
    void OnAwardResponse(const std::vector<TokenSingleData>& taken);
    void OnBuy() { UIManager::Instance().ShowPopupWindow(EWindow::TokenBuyWnd); }
    void OnBoxJump();
    void OnScroll(Vec2 position) { btnBoxJump->SetInteractable(position.y > 0.01f); } // else it is there

    using Self = TokenWnd;
    Part<ListView> list{this, "list"};
    Part<ScrollView> viewScroll{this, "list"};
    Part<TokenVialityItem> viewViality{this, "viality"};
    Part<CountdownLabel> countDown{this, "countDown"};
    Part<Button> btnAward{this, "award", &Self::OnAward}, btnBuy{this, "buy", &Self::OnBuy},
        btnBoxJump{this, "boxJump", &Self::OnBoxJump};
    Part<> shade{this, "shade"}; // behind them
    Part<> boxDot{this, "boxDot"};
    Part<BubblePopupWindow> tipBubble{this, "about"};
    Subscriptions subscriptions;
};
REGISTER_WINDOW(TokenWnd, TokenWnd, Page, "TokenWnd", "令牌界面")

void TokenWnd::OnCreate() {
    list->AddKind<Object>("Cell/PassHead", [](Object& row, int) {
        row.GetInChildren<Text>(true)->SetText(LocalizeKey::Format("token_level_reward", Levels().size()));
    });
    list->AddKind<TokenAwardItem>(
        "Cell/PassLevel",
        [](TokenAwardItem& row, int place) { row.RefreshItem(Levels()[std::size_t(place - 1)]); },
        [this](TokenAwardItem&, TokenAwardType type, int level, const Object* cell) {
            OnReward(type, level, *cell);
        });
    list->AddKind<TokenBoxItem>(
        "Cell/PassChest", [](TokenBoxItem& row, int) { row.RefreshItem(TokenManager::BoxId()); },
        [this](TokenBoxItem&) { OnBoxClick(); });
    list->kindOf = [](int place) {
        return place == 0 ? Head : place <= int(Levels().size()) ? Level : Chest;
    };
    viewScroll->moved.Connect(this, &TokenWnd::OnScroll);
}

void TokenWnd::OnEnterBegin(const std::any&) {
    subscriptions.Clear();
    subscriptions.Add<EGameEvent::TokenRefresh>(this, &Self::Refresh);
    FinishGuide();
    RefreshView(ListView::Place::Top);
    const auto waiting = Waiting();
    const int level = waiting.empty()          ? Pass().GetCurrentLevel() - 1
                      : IsBox(waiting.front()) ? int(Levels().size()) + 1
                                               : waiting.front().id;
    list->JumpTo(level > 1 ? level : 0); // below the head
}

// Whoever has followed the lobby's arrow knows the way.
void TokenWnd::FinishGuide() {
    UserInfoKeeper& user = *Module<UserInfoKeeper>::Instance();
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

void TokenWnd::OnReward(TokenAwardType type, int level, const Object& cell) {
    if (Pass().IsCanAward(type, level)) return Take({{int(type), level}});
    const PlacardData& row = *FindRow<PlacardData>(level);
    const bool isPaid = type == TokenAwardType::Buy;
    if ((isPaid ? row.payRewardType : row.freeRewardType) == ETokenItemType::Box)
        return TellOfChest(isPaid ? row.payRewardId : row.freeRewardId, cell, *tipBubble);
    if (Pass().IsGetAward(type, level)) return;
    GameUtil::TipTrouble(Pass().IsReached(level) ? EErrorCode::TokenNotBuy : EErrorCode::LevelNotEnough);
}

void TokenWnd::OnBoxClick() {
    const int box = TokenManager::BoxId();
    if (Pass().IsCanAward(TokenAwardType::Box, box)) return Take({{int(TokenAwardType::Box), box}});
    GameUtil::TipTrouble(Pass().IsMaxLevel() ? EErrorCode::TokenNotBuy : EErrorCode::LevelNotEnough);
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
        const TokenAwardData award = each.data.value_or(TokenAwardData{});
        const auto type = TokenAwardType(award.awardType);
        const auto* level = type == TokenAwardType::Box ? nullptr : FindRow<PlacardData>(award.id);
        const bool isPaid = type == TokenAwardType::Buy;
        int box = type == TokenAwardType::Box ? award.id : 0;
        if (level && (isPaid ? level->payRewardType : level->freeRewardType) == ETokenItemType::Box)
            box = isPaid ? level->payRewardId : level->freeRewardId;
        if (box && FindRow<BoxData>(box))
            boxes.push_back({box, each.awards});
        else
            Merge(each.awards, rewards);
    }
    // One chest after another, then all the rest.
    UIManager::Instance().ShowBoxReward(boxes);
    if (!rewards.empty())
        QueueGains([rewards] {
            UIManager& ui = UIManager::Instance();
            rewards.size() == 1 ? ui.ShowReward(rewards.front()) : ui.ShowRewards(rewards);
        });
    RaiseMoneyChanged();
    SignalMgr::Raise<EGameEvent::OnSyncData>();
    SignalMgr::Raise<EGameEvent::OnBallLevelUp>();
    Refresh();
}

// ---- to the chest at the end

void TokenWnd::OnBoxJump() {
    constexpr float kSeconds = 0.5f; // for the whole way
    viewScroll->StopMovement();
    Tween::KillAll(*viewScroll);
    Tween::Scroll(*viewScroll, {0, 0}, viewScroll->Position().y * kSeconds);
}

}
