#pragma once
#include "common/tables/EquipmentTables.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/MatchTables.h"
#include "engine/assets/Assets.h"
#include "game/data/GameDataHub.h"

// Loads the tables that say how balls roll, as the package has them. Once in a run: rows of an earlier call
// would be gone. Logs an error for each table that can't be read.
inline game::GameDataHub& LoadLaneTables() {
    const std::filesystem::path folder = engine::Assets::PackageFolder() / "Json";
    game::GameDataHub& hub = game::Module<game::GameDataHub>::Create();
    hub.LoadGameConfig<game::EquipmentData>(folder / "Equipment.json");
    hub.LoadGameConfig<game::GlobalConfigData>(folder / "GlobalConfig.json");
    hub.LoadGameConfig<game::SceneConfigData>(folder / "SceneConfig.json");
    return hub;
}
