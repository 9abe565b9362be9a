#include "game/social/LadderTourItemView.h"

#include "common/rules/LeagueBalls.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/play/battle/ScrollViewShape.h"
#include "game/social/SeasonRewards.h"
#include "game/ui/framework/GameUtil.h"

#include <ranges>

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
    constexpr std::size_t kRoom = 4;
    DestroyChildren(*ballRow);
    const auto rows = BallsOfLeague(Tables().GetAllData<EquipmentData>(), tier->id);
    for (const EquipmentData* row : rows | std::views::take(kRoom))
        NeedNew("Cell/LadderBall", *ballRow).Need<Image>().SetSprite(GameResManager::GetEquipSprite(row->id));
    balls->SetActive(!rows.empty());
}

}
