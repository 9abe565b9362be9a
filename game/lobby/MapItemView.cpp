#include "game/lobby/MapItemView.h"

#include "common/Find.h"
#include "common/rules/LadderPoints.h"
#include "common/rules/LeagueBalls.h"
#include "engine/canvas/CanvasGroup.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/play/battle/ScrollViewShape.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

#include <ranges>

using namespace engine;

namespace game {

REGISTER_COMPONENT(MapItemView)

namespace {
constexpr Color kLockedTint{0.38f, 0.32f, 0.5f, 1};
constexpr float kLockedLight = 0.35f;
}

void MapItemView::OnCreate() { tabs->chosen.Connect(this, &MapItemView::ShowTab); }

void MapItemView::SetData(const SceneConfigData& row) {
    sceneData = &row;
    picture->SetSprite(GameResManager::GetMapTexture(row));
    icon->SetSprite(GameResManager::GetMapIconTexture(row));
    for (auto& tab : tabs->Owner().Children())
        tab->Need<Image>().SetSprite(GameResManager::GetMapToggleSprite(row));
    textCoin->SetText(GameUtil::GetCountString(PotOf(row)));
    textGetInFee->SetText(GameUtil::FormatCurrency(row.enterFee));
    ShowBalls();
    ShowTab(Balls);
    RefreshView();
}

void MapItemView::ShowBalls() {
    constexpr std::size_t kMost = 4; // there is no room for more
    DestroyChildren(*balls);
    const auto& rows = Tables().GetAllData<EquipmentData>();
    for (const EquipmentData* ball : BallsOfLeague(rows, sceneData->id) | std::views::take(kMost))
        NeedInside<EquipItemView>(NeedNew("Cell/MapBall", *balls)).SetNewCommonEquipmentDisplay(*ball);
}

void MapItemView::ShowTab(int tab) {
    if (tab == Pins && pinRow->Children().empty())
        ScrollViewShape::SetPinShape(*pinRow, sceneData->id, "Cell/HallRack");
    balls->SetActive(tab == Balls);
    pins->SetActive(tab == Pins);
}

// ---- how far the player is

void MapItemView::RefreshView() {
    const EloScene* listed = FindBy(Player().eloSceneList, sceneData->id, &EloScene::id);
    const EloScene hall = listed ? *listed : EloScene{}; // locked, without points: the server hasn't told yet
    textName->SetText(
        LocalizeKey::Format("lane_number", sceneData->id + 1, LocalizeKey::Get(sceneData->sceneNameKey)));
    ShowPoints(hall);
    ShowProgress(hall, listed && !hall.isUnlock);
    ShowLock(!hall.isUnlock);
}

// What a match there does to the player's rating. For a locked hall, that is as soon as it opens.
void MapItemView::ShowPoints(const EloScene& hall) {
    const int rating = hall.isUnlock ? Player().eloScore : std::max(Player().eloScore, sceneData->unlock);
    const LadderPoints points = PointsOf(*sceneData, rating, Tables().GetAllData<SceneConfigData>());
    textWin->SetText(Concat("+", points.win));
    textLose->SetText(points.lose > 0 ? Concat("-", points.lose) : "0");
}

// How far the player is on the way to the rating that opens this hall, if it lies ahead, or the next one.
void MapItemView::ShowProgress(const EloScene& hall, bool isAhead) {
    const int goal = std::max(isAhead ? sceneData->unlock : sceneData->getMax, 0);
    const int score = std::clamp(isAhead ? Player().eloScore : hall.score, 0, goal);
    percent->Set(goal > 0 ? float(score) / float(goal) : 0);
    textPercent->SetText(Concat(score, "/", goal));
}

void MapItemView::ShowLock(bool isLocked) {
    play->Owner().SetActive(!isLocked);
    missing->SetActive(isLocked);
    locked->SetActive(isLocked);
    picture->color = isLocked ? kLockedTint : Color{};
    CanvasGroup::Of(*stage).light = isLocked ? kLockedLight : 1;
    const int pointsMissing = std::max(sceneData->unlock - Player().eloScore, 0);
    textLock->SetText(LocalizeKey::Format("leaderboard_unlock_intro", pointsMissing));
}

// ---- the way in

void MapItemView::OnPlayClicked() {
    if (Player().coin < sceneData->enterFee) return UIManager::Instance().ShowLackCoinPopup();
    SignalMgr::Raise<EGameEvent::OnMapClicked>(sceneData->id); // ModeCard looks for an opponent
}

}
