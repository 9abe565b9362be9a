#pragma once
#include "common/tables/EquipmentTables.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/MatchTables.h"
#include "engine/assets/Assets.h"
#include "game/data/GameDataHub.h"

// Loads the tables that say how balls roll, as the package has them, whatever a server has brought since.
inline game::GameDataHub& LoadLaneTables() {
    const std::filesystem::path folder = engine::Assets::PackageFolder() / "Json";
    game::GameDataHub& hub = game::Module<game::GameDataHub>::Create();
    hub.LoadGameConfig<game::EquipmentData>(folder / "Equipment.json");
    hub.LoadGameConfig<game::GlobalConfigData>(folder / "GlobalConfig.json");
    hub.LoadGameConfig<game::SceneConfigData>(folder / "SceneConfig.json");
    return hub;
}
