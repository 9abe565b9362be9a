#include "game/social/LadderTourItemView.h"

#include "common/rules/LeagueBalls.h"
#include "engine/canvas/LayoutGroup.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/play/battle/ScrollViewShape.h"
#include "game/social/LadderCoinItem.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(LadderTourItemView)

void LadderTourItemView::SetData(const EloSeasonRewardData& config) {
    tier = FindRow<EloData>(config.eloId);
    lane = tier ? FindRow<SceneConfigData>(tier->sceneId) : nullptr;
    if (!lane) return;
    miniMap->SetSprite(GameResManager::GetMiniMapTexture(*lane));
    DestroyChildren(*shapes);
    ScrollViewShape::SetPinShape(*shapes, lane->id, "Cell/LadderRack");
    coins->SetText(GameUtil::GetCountString(config.seasonRewardCoin));
    ShowRewardPictures(*cards, SeasonRewardsOf(tier->id), "Cell/SeasonCard");
    ShowBalls();
    RefreshTexts();
}

void LadderTourItemView::RefreshTexts() {
    if (!lane) return;
    alley->SetText(LocalizeKey::Get(tier->nameKey));
    scene->SetText(LocalizeKey::Get(lane->sceneNameKey));
}

void LadderTourItemView::ShowBalls() {
    constexpr std::size_t kInOneRow = 4;
    DestroyChildren(*ballRow);
    const auto rows = BallsOfLeague(Module<GameDataHub>::Instance()->GetAllData<EquipmentData>(), tier->id);
    for (const EquipmentData* row : rows)
        if (Object* ball = Instantiate("Cell/LadderBall", &*ballRow))
            ball->Need<Image>().SetSprite(GameResManager::GetEquipSprite(row->id));
    const std::size_t count = rows.size();
    auto& grid = ballRow->Need<LayoutGroup>();
    grid.cellSize = count > kInOneRow ? Vec2{52, 52} : Vec2{78, 78};
    grid.spacing = count > kInOneRow ? Vec2{-7, 6} : Vec2{-12, 0};
    balls->SetActive(count > 0);
}

}
