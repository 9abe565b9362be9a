#include "game/lobby/MapItemView.h"

#include "common/rules/LadderPoints.h"
#include "common/rules/LeagueBalls.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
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
constexpr Color kDark{0.38f, 0.32f, 0.5f, 1}; // of a hall that is locked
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
    ShowTab(0);
    RefreshView();
}

void MapItemView::RefreshView() {
    const UserInfoKeeper& user = *Module<UserInfoKeeper>::Instance();
    const auto reached = std::ranges::find(user.eloSceneList, sceneData->id, &EloScene::id);
    const EloScene scene = reached == user.eloSceneList.end() ? EloScene{} : *reached;
    const int rating = scene.isUnlock ? user.eloScore : std::max(user.eloScore, sceneData->unlock);
    const auto points =
        PointsOf(*sceneData, rating, Module<GameDataHub>::Instance()->GetAllData<SceneConfigData>());
    textWin->SetText(Concat("+", points.win));
    textLose->SetText(points.lose > 0 ? Concat("-", points.lose) : "0");
    textName->SetText(
        LocalizeKey::Format("lane_number", sceneData->id + 1, LocalizeKey::Get(sceneData->sceneNameKey)));
    const bool isAhead = reached != user.eloSceneList.end() && !scene.isUnlock;
    const int goal =
        std::max(isAhead ? sceneData->unlock : sceneData->getMax, 0); // opens this one, or the next
    const int score = std::clamp(isAhead ? user.eloScore : scene.score, 0, goal);
    percent->Set(goal > 0 ? float(score) / float(goal) : 0);
    textPercent->SetText(Concat(score, "/", goal));
    play->Owner().SetActive(scene.isUnlock);
    missing->SetActive(!scene.isUnlock);
    locked->SetActive(!scene.isUnlock);
    picture->color = scene.isUnlock ? Color{} : kDark;
    CanvasGroup::Of(*stage).light = scene.isUnlock ? 1 : 0.35f;
    textLock->SetText(
        LocalizeKey::Format("leaderboard_unlock_intro", std::max(sceneData->unlock - user.eloScore, 0)));
}

void MapItemView::ShowBalls() {
    constexpr std::size_t kMost = 4; // that have room
    DestroyChildren(*balls);
    const auto& rows = Module<GameDataHub>::Instance()->GetAllData<EquipmentData>();
    for (const EquipmentData* ball : BallsOfLeague(rows, sceneData->id) | std::views::take(kMost))
        if (Object* place = Instantiate("Cell/MapBall", &*balls))
            place->GetInChildren<EquipItemView>()->SetNewCommonEquipmentDisplay(*ball);
}

void MapItemView::ShowTab(int tab) {
    if (tab == 1 && pinRow->Children().empty())
        ScrollViewShape::SetPinShape(*pinRow, sceneData->id, "Cell/HallRack");
    balls->SetActive(tab == 0);
    pins->SetActive(tab == 1);
}

void MapItemView::OnPlayClicked() {
    if (Module<UserInfoKeeper>::Instance()->coin < sceneData->enterFee)
        return UIManager::Instance().ShowLackCoinPopup();
    SignalMgr::Raise<EGameEvent::OnMapClicked>(sceneData->id);
}

}
