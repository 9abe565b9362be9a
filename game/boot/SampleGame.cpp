#include "game/boot/SampleGame.h"

#include "common/GameConstDefine.h"
#include "common/rules/Limits.h"
#include "common/tables/GlobalConfigData.h"
#include "game/boot/RunningModules.h"
#include "game/boot/SampleState.h"
#include "game/boot/states/GameRunningState.h"
#include "game/core/service/Module.h"
#include "game/core/state/SceneManager.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/data/managers/UserFeatureManager.h"

namespace game {

namespace {

// The balls and pins that everybody begins with.
void FillNewEquipment() {
    const auto& config = RowOf<GlobalConfigData>(0);
    std::vector<EquipItem> owned;
    std::vector<std::string> loadout;
    for (int id : config.initBallId) {
        owned.push_back(NewSampleItem(id));
        if (int(loadout.size()) < kBallsInUse) loadout.push_back(owned.back().uuid);
    }
    owned.push_back(NewSampleItem(config.initPinId.at(0)));
    auto& equipment = *Module<EquipDataKeeper>::Instance();
    equipment.UpdateEquipmentInfo(std::move(loadout), owned.back().uuid);
    equipment.UpdateEquipmentList(owned);
}

// What our server says at the sign-in of somebody who has played for weeks.
void SignIn() {
    UserInfoKeeper& user = Player();
    user.tag = int(ETagType::Newtag);
    user.displayCompareToggle = user.isUnlockSystemWork = true;
    user.characterIds = {0, 1, 2, 3};
    for (int feature = int(Features::START); feature <= int(Features::END); feature++) {
        user.unlcokedInfo.push_back(feature);
        UserFeatureManager::Instance().MarkFeature(Features(feature), true); // else it would be news now
    }
}

}

SampleGame::Modules::Modules() {
    Module<SceneManager>::Create();
    Module<GameResManager>::Create();
    Module<MoPubAdManager>::Create();
    RunningModules::Create();
}

SampleGame::Modules::~Modules() {
    RunningModules::Destroy();
    Module<MoPubAdManager>::Destroy();
    Module<GameResManager>::Destroy();
    Module<SceneManager>::Destroy();
}

// Each step needs those before it.
SampleGame::SampleGame() {
    Module<GameDataHub>::Instance()->LoadGameData(int(ETagType::Newtag));
    SignIn();
    FillNewEquipment();
    Module<SceneManager>::Instance()->LoadSceneAsync(GameConstDefine::EQUIP_DISPLAY_SCENE,
                                                     engine::LoadMode::Additive,
                                                     GameRunningState::UseEquipDisplayScene);
    FillSampleState();
    Module<MatchInfoKeeper>::Instance()->InitialzieSingleLevel(
        0, Module<EquipDataKeeper>::Instance()->useEquipBallList);
}

}
