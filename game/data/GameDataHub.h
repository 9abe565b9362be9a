// The loaded design tables and levels. FindRow<EquipmentData>(id) gives a row; the hub answers what takes
// more than one.
#pragma once
#include "common/tables/DataHub.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/scene/Task.h"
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

// The types of rows are in common/tables.
class GameDataHub : public DataHub {
public:
    GameDataHub();
    ~GameDataHub();

    // Loads all tables, then the levels. The table LadderReward is only for players whose `tag`, an ETagType,
    // lets them play in the league. A missing table is logged and left out. A damaged one ends the loading,
    // and the result says why.
    engine::JsonResult LoadGameData(int tag);

    // Loads one table anew: a string is its name, a path any file.
    template <class T> engine::JsonResult LoadGameConfig(const std::string& table) {
        return LoadGameConfig<T>(TableFile(table));
    }
    template <class T> engine::JsonResult LoadGameConfig(const std::filesystem::path& path) {
        return LoadTable(path, NewTable<T>());
    }
    // Writes rows to a file that LoadGameConfig can read. False when that fails, which is logged.
    template <class T> static bool Save(const std::filesystem::path& path, const std::vector<T>& rows) {
        return engine::WriteFile(path, engine::WriteJson(rows));
    }

    // Tables with a single row; null if it is missing.
    const GlobalConfigData* GlobalConfig() const;
    const ClubConfigData* ClubConfig() const;

    // The leagues, the lowest first, each for a band of ratings. An index is a place in this list.
    const std::vector<EloData>& EloDataList() const { return bands; }
    int GetEloDataIndex(int eloScore) const;  // for a rating; -1 without leagues
    int GetEloDataIndexById(int eloId) const; // 0 for an unknown one
    int GetEloDataId(int eloScore) const;     // for a rating; 0 without leagues

    // What it takes to raise a ball of this class to the next one; null if there is none.
    const EquipmentUpgradeData* GetEquipUpgradeData(EquipQuality quality) const;
    EquipType GetPackageEquipType(const GiftData& gift) const; // whether it has a ball or pins
    // The ways in which pins can stand: the table PinLayout, not PinSolution.
    const std::vector<PinSolution>& PinSolutions() const { return layouts; }
    const LevelConfig* GetLevelConfig(int levelId) const; // null, and logged, if there is none

private:
    static std::filesystem::path TableFile(const std::string& table);
    // Reads the file into `table`, which is still empty, unless ReadTablesAhead has read it.
    engine::JsonResult LoadTable(const std::filesystem::path& path, std::unique_ptr<IDataMgr> table);
    void PrepareBands();
    void PreparePinLayouts();
    void OfferProducts() const; // tells the store what is sold for real money; the tables loaded last count
    void LoadLevels();

    std::vector<EloData> bands; // see EloDataList
    std::vector<PinSolution> layouts;
    std::vector<std::optional<LevelConfig>> levels; // a missing one leaves its place empty
};

// Reads tables and levels on another thread, so that the next LoadGameData is short. That has to wait for it.
engine::Task ReadTablesAhead();

// A row of the loaded tables; null if there is none with this id, or no tables are loaded.
template <class T> const T* FindRow(int id) {
    const GameDataHub* hub = Module<GameDataHub>::Instance();
    return hub ? hub->GetData<T>(id) : nullptr;
}

// The same for a row that the game can't do without: throws a fault that names it if it is missing.
template <class T> const T& RowOf(int id) {
    const T* row = FindRow<T>(id);
    if (!row)
        throw engine::Fault(
            engine::Concat("The tables have no row ", id, " of ", engine::SimpleTypeName<T>()));
    return *row;
}

inline GameDataHub& Tables() { return *Module<GameDataHub>::Instance(); }

}
