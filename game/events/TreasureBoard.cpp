#include "game/events/TreasureBoard.h"

#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ActivityManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(LuckyOldView)
REGISTER_COMPONENT(LuckyNewView)
REGISTER_COMPONENT(LuckyFragmentView)
REGISTER_COMPONENT(LuckyTreasureView)

namespace {

bool HasCashOrTell(int cost) {
    if (Player().cash >= cost) return true;
    UIManager::Instance().ShowLackCashPopup();
    return false;
}

enum class BestPrize { OneOfFour, Ball, Shards, None };
BestPrize BestPrizeOf(const LuckyTreasureRefreshData& data) {
    if (data.luckyType == ELuckyTreasureType::Old) return BestPrize::OneOfFour;
    if (data.award && data.award->type == ERewardItemType::Equip) return BestPrize::Ball;
    if (data.award && data.award->type == ERewardItemType::Fragment) return BestPrize::Shards;
    return BestPrize::None;
}

}

// ---- the best prize

void LuckyOldView::RefreshView(const std::vector<int>& balls) {
    for (std::size_t i = 0; i < std::min(balls.size(), items->Children().size()); i++)
        if (const auto* row = FindRow<EquipmentData>(balls[i]))
            items->Children()[i]->Need<TreasureBall>().Show(*row, true);
}
void LuckyOldView::OnChange() { UIManager::Instance().ShowPopupWindow(EWindow::LuckTreasureChangeWnd); }

void LuckyNewView::RefreshView(const RewardItem& award) {
    const auto* row = FindRow<EquipmentData>(award.itemId);
    if (!row) return;
    ShowTreasureBall(*ball, row->id);
    txtLevel->SetText(row->baseLevel >= row->maxLevel ? LocalizeKey::Get("equip_top_level")
                                                      : GameUtil::GetLevelString(row->baseLevel));
    attributes->Show(GetEquipAttributeInfo(*row), AttributeBars::EShown::Now);
}

void LuckyFragmentView::RefreshView(const RewardItem& award) {
    imgIcon->SetSprite(GameResManager::GetFragmentSprite(award.itemId));
    const std::string number = GameUtil::GetCountString(award.num);
    const auto* row = FindRow<FragmentData>(award.itemId);
    txtNum->SetText(row ? LocalizeKey::Format("item_count", GameUtil::GetFragmentName(*row), number)
                        : number);
}

// ---- the board

void LuckyTreasureView::OnCreate() {
    for (auto& child : items->Children()) {
        auto& cell = child->Need<TreasureCell>();
        cell.tell = [this, place = int(cells.size())] { OnItemClick(place); };
        cells.push_back(&cell);
    }
}

void LuckyTreasureView::RefreshView() {
    const auto& data = Treasures().luckyData;
    if (!data) return;
    txtOpenPrice->SetText(GameUtil::FormatCurrency(data->lotteryCost));
    SetUpRefresh(*data);
    ShowBestPrize(*data);
    ShowChests(*data);
}

// The button that buys a new board. There is no use in that before a chest is open.
void LuckyTreasureView::SetUpRefresh(const LuckyTreasureRefreshData& data) {
    refresh->Sell({CostType::Cash, data.refreshCost}, LocalizeKey::Get("treasure_new_board"),
                  [this, cost = data.refreshCost] {
                      if (HasCashOrTell(cost)) refreshCall(cost);
                  });
    refresh->SetEnd(Treasures().LeftTime);
    refresh->button->SetInteractable(!data.items.empty());
}

void LuckyTreasureView::ShowBestPrize(const LuckyTreasureRefreshData& data) {
    const BestPrize best = BestPrizeOf(data);
    viewOld->Owner().SetActive(best == BestPrize::OneOfFour);
    viewNew->Owner().SetActive(best == BestPrize::Ball);
    viewFragment->Owner().SetActive(best == BestPrize::Shards);
    const auto id = ParseNumber<int>(data.enterIcon);
    featured->Owner().SetActive(best != BestPrize::Ball && id);
    if (id) ShowTreasureBall(*featured, *id);
    txtDesc->SetText(Describe(data));
    if (best == BestPrize::OneOfFour) return viewOld->RefreshView(data.balls);
    if (best == BestPrize::Ball) return viewNew->RefreshView(*data.award);
    if (best == BestPrize::Shards) viewFragment->RefreshView(*data.award);
}

std::string LuckyTreasureView::Describe(const LuckyTreasureRefreshData& data) {
    // Of the prizes on a board, only the best one is of class S.
    const bool isFound = std::ranges::count(data.items, int(EquipQuality::S), &TreasureItem::quality) > 0;
    if (isFound) return LocalizeKey::Get("activity_description_found");
    const BestPrize best = BestPrizeOf(data);
    if (best == BestPrize::OneOfFour) return LocalizeKey::Get("activity_description_oneof");
    const auto* ball = best == BestPrize::Ball ? FindRow<EquipmentData>(data.award->itemId) : nullptr;
    return ball ? LocalizeKey::Format("activity_grand_prize", LocalizeKey::Get(ball->name))
                : LocalizeKey::Get("activity_description_hidden");
}

void LuckyTreasureView::ShowChests(const LuckyTreasureRefreshData& data) {
    const char* picture = data.type == EActivityType::GhostTreasure ? "chest_ghost" : "chest_sunset";
    for (int place = 0; place < int(cells.size()); place++) {
        const auto opened = std::ranges::find(data.items, place, &TreasureItem::id);
        cells[std::size_t(place)]->Show(opened == data.items.end() ? nullptr : &*opened, picture);
    }
}

Task LuckyTreasureView::Open(int place) {
    if (place >= 0 && place < int(cells.size())) co_await cells[std::size_t(place)]->Open();
}

void LuckyTreasureView::OnItemClick(int place) {
    const auto& data = Treasures().luckyData;
    if (!data) return;
    const bool isOpen = std::ranges::count(data->items, place, &TreasureItem::id) > 0;
    const int cost = data->lotteryCost;
    if (isOpen || !HasCashOrTell(cost)) return;
    Spend({CostType::Cash, cost}, Guarded(this, [this, place] { itemCall(place); }), Treasures().LeftTime);
}

}
