#include "game/rewards/TokenAwardItem.h"

#include "common/tables/ShopTables.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/managers/TokenManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(TokenAwardItem)
REGISTER_COMPONENT(TokenBoxItem)

namespace {

// `Doing` is a reward that can be taken now.
TokenAwardState StateOf(TokenAwardType type, int id) {
    if (Pass().IsGetAward(type, id)) return TokenAwardState::Finish;
    return Pass().IsCanAward(type, id) ? TokenAwardState::Doing : TokenAwardState::Lock;
}

const char* ChestStyle(TokenAwardState state) {
    switch (state) {
    case TokenAwardState::Doing:
        return "pass-chest-ready";
    case TokenAwardState::Finish:
        return "pass-chest-taken";
    default:
        return "pass-chest-locked";
    }
}

}

void TokenAwardItem::OnCreate() {
    free->pressed.Connect(this, [this] { tell(TokenAwardType::Free, level, &free->Owner()); });
    paid->pressed.Connect(this, [this] { tell(TokenAwardType::Buy, level, &paid->Owner()); });
}

void TokenAwardItem::RefreshItem(const PlacardData& row) {
    level = row.id;
    const int current = Pass().GetCurrentLevel(); // the first unfinished one, or the last if all are finished
    const bool isReached = Pass().IsReached(level), isMax = Pass().IsMaxLevel(); // this one, all are finished
    ApplyStyle(Owner(), isReached ? "pass-reached" : "pass-ahead");
    ApplyStyle(Owner(), Pass().HasPaidHalf() ? "pass-halves" : "pass-whole");
    txtLevel->SetText(std::to_string(level));

    // A yellow line runs through the finished levels, and a line across marks where they end: between the
    // last of them and the current one.
    const bool isLastFinished = level + 1 == current && !isMax;
    objTopYellow->SetActive(isReached);
    objBottomYellow->SetActive(level < current && !isLastFinished);
    objTopLine->SetActive(!isMax && level > 1 && level == current);
    objBottomLine->SetActive(isLastFinished);

    free->txtName->Owner().SetActive(!Pass().HasPaidHalf()); // only then there is room for it
    free->SetItem(row.freeRewardType, row.freeRewardId, row.freeRewardNum);
    free->SetState(StateOf(TokenAwardType::Free, level));
    paid->SetItem(row.payRewardType, row.payRewardId, row.payRewardNum);
    paid->SetState(StateOf(TokenAwardType::Buy, level));
}

void TokenBoxItem::RefreshItem(int boxId) {
    if (const auto* box = FindRow<BoxData>(boxId)) {
        imgChest->SetSprite(GameResManager::GetChestIcon(box->resource));
        txtBoxDesc->SetKey(box->description);
    }
    const TokenAwardState state = StateOf(TokenAwardType::Box, boxId);
    btnAward->SetInteractable(state != TokenAwardState::Finish);
    ApplyStyle(Owner(), ChestStyle(state));
}

}
