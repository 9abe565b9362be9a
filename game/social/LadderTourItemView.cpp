#include "game/social/LadderTourItemView.h"

#include "common/rules/LeagueBalls.h"
#include "engine/canvas/LayoutGroup.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/play/battle/ScrollViewShape.h"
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
    ShowCards(config);
    ShowBalls();
    RefreshTexts();
}

void LadderTourItemView::RefreshTexts() {
    if (!lane) return;
    alley->SetText(LocalizeKey::Get(tier->nameKey));
    scene->SetText(LocalizeKey::Get(lane->sceneNameKey));
}

void LadderTourItemView::ShowCards(const EloSeasonRewardData& config) {
    DestroyChildren(*cards);
    const bool areShards = GameUtil::GetSystemItemType(ESystemType::Season) != ESystemItemType::Ball;
    for (std::size_t i = 0; i < std::min(config.rewardQuality.size(), config.rewardNum.size()); i++) {
        Object* card = Instantiate("Cell/SeasonCard", &*cards);
        if (!card) return;
        const int quality = int(config.rewardQuality[i]);
        card->Find("icon")->Need<Image>().SetSprite(
            areShards ? GameResManager::GetCommonFragmentSprite(std::max(quality, int(EquipQuality::C)))
                      : GameResManager::GetItemSprite({.id = quality, .type = EItemType::Card}));
        card->Find("num")->Need<Text>().SetText(GameUtil::GetCountString(config.rewardNum[i]));
    }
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
    grid.cellSize = count > kInOneRow ? Vec2{62, 62} : Vec2{96, 96};
    grid.spacing = count > kInOneRow ? Vec2{-6, 0} : Vec2{-22, 0};
    balls->SetActive(count > 0);
}

}
