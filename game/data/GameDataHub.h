// The game's design tables and level assets, and the questions that span rows.
#pragma once
#include "common/tables/DataHub.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "game/core/service/Module.h"

namespace game {

struct ClubConfigData;
struct EloData;
struct EquipmentUpgradeData;
struct GiftData;
struct GlobalConfigData;
struct LevelConfig;
struct PinSolution;
enum class EquipQuality;
enum class EquipType;

// Rows are in common/tables: who reads one includes its header.
class GameDataHub : public DataHub {
public:
    GameDataHub();
    ~GameDataHub();

    // Loads all tables, then the levels. LadderReward comes only for players of tag 1. A damaged table ends
    // the load and is named in the result; it can be tried again. A missing table is logged and left out.
    engine::JsonResult LoadGameData(int tag);

    // Loads one table anew, by its name or from any file.
    template <class T> engine::JsonResult LoadGameConfig(const std::string& table) {
        return LoadGameConfig<T>(TableFile(table));
    }
    template <class T> engine::JsonResult LoadGameConfig(const std::filesystem::path& path) {
        return LoadTable(path, typeid(T), NewTable<T>());
    }
    // Rows as a file that can be loaded again. False when it couldn't be written, which is logged.
    template <class T> static bool Save(const std::filesystem::path& path, const std::vector<T>& rows) {
        return engine::WriteFile(path, engine::WriteJson(rows));
    }

    // Row 0 of its table, or null.
    const GlobalConfigData* GlobalConfig() const;
    const ClubConfigData* ClubConfig() const;

    // Ladder bands, lowest first.
    const std::vector<EloData>& EloDataList() const { return bands; }
    int GetEloDataIndex(int eloScore) const; // the band of a score; -1 without bands
    int GetEloDataIndexById(int eloId) const;
    int GetEloDataId(int eloScore) const;

    const EquipmentUpgradeData* GetEquipUpgradeData(EquipQuality quality) const;
    EquipType GetPackageEquipType(const GiftData& gift) const;
    const std::vector<PinSolution>& PinSolutions() const {
        return layouts;
    } // from table PinLayout, in its order

    const LevelConfig* GetLevelConfig(int levelId) const;

private:
    static std::filesystem::path TableFile(const std::string& table);
    engine::JsonResult LoadTable(const std::filesystem::path& path, std::type_index rowType,
                                 std::unique_ptr<IDataMgr> table);
    void Setup();
    void LoadLevels();

    std::vector<EloData> bands;
    std::vector<PinSolution> layouts;
    std::vector<std::optional<LevelConfig>> levels; // a missing one leaves its place empty
};

// A row of the loaded tables; null when it, or they, aren't there.
template <class T> const T* FindRow(int id) {
    const GameDataHub* hub = Module<GameDataHub>::Instance();
    return hub ? hub->GetData<T>(id) : nullptr;
}

inline GameDataHub& Tables() { return *Module<GameDataHub>::Instance(); }

}
