#include "game/data/GameDataHub.h"

#include "common/Find.h"
#include "common/tables/AllTables.h"
#include "common/tables/LevelConfig.h"
#include "engine/assets/Assets.h"
#include "engine/scene/Async.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/StoreService.h"
#include "game/core/util/LoadResource.h"
#include "game/data/GameResManager.h"

namespace game {

namespace {

// What ReadTablesAhead has read. The next LoadGameData, of any hub, takes it and leaves nothing here: nobody
// changes files or loads single tables between the two.
struct TablesAhead {
    std::map<std::filesystem::path, std::unique_ptr<IDataMgr>> tables; // by their files
    std::vector<std::optional<LevelConfig>> levels;
};
TablesAhead ahead;

std::vector<std::optional<LevelConfig>> ReadLevels() {
    std::vector<std::optional<LevelConfig>> levels;
    for (int i = 0; i < kLevelCount; i++) levels.push_back(LoadResource<LevelConfig>(LevelConfigName(i)));
    return levels;
}

// On any thread. What can't be read is left out: LoadGameData tries it again, and tells why.
TablesAhead ReadAll() {
    TablesAhead all;
    VisitTables([&]<class Row>(Table<Row> table) {
        const auto path = GameResManager::FileInUse(engine::Concat("Json/", table.name, ".json"));
        const std::optional<std::string> text = engine::ReadFile(path);
        std::unique_ptr<IDataMgr> rows = NewTable<Row>();
        if (text && rows->Init(*text)) all.tables[path] = std::move(rows);
    });
    all.levels = ReadLevels();
    return all;
}

}

engine::Task ReadTablesAhead() {
    ahead = co_await engine::InBackground([] { return ReadAll(); });
}

// Here, where the types of the rows are known.
GameDataHub::GameDataHub() = default;
GameDataHub::~GameDataHub() = default;

// ---- loading

engine::JsonResult GameDataHub::LoadGameData(int tag) {
    engine::JsonResult result;
    VisitTables([&]<class Row>(Table<Row> table) {
        const bool isWanted = !std::is_same_v<Row, LadderRewardData> || tag == int(ETagType::Newtag);
        if (result && isWanted) result = LoadGameConfig<Row>(std::string(table.name));
    });
    if (result) {
        PrepareBands();
        PreparePinLayouts();
        OfferProducts();
        LoadLevels();
    }
    ahead = {};
    return result;
}

std::filesystem::path GameDataHub::TableFile(const std::string& table) {
    return GameResManager::FileInUse("Json/" + table + ".json");
}

engine::JsonResult GameDataHub::LoadTable(const std::filesystem::path& path,
                                          std::unique_ptr<IDataMgr> table) {
    std::error_code none;
    if (!std::filesystem::exists(path, none)) {
        GameLog::LogErrorFormat("Load game config error {0}", path.string());
        return {};
    }
    engine::JsonResult result;
    if (auto rows = ahead.tables.extract(path))
        AddDataManager(std::move(rows.mapped()));
    else
        result = ReadTable(path, std::move(table));
    if (result)
        GameLog::Log("Config", "load game config", path.string());
    else
        GameLog::LogErrorFormat("Read game config error {0}: {1}", path.string(), result.error);
    return result;
}

void GameDataHub::PrepareBands() {
    bands = GetAllData<EloData>();
    std::ranges::stable_sort(bands, {}, &EloData::scoreMin);
}

void GameDataHub::PreparePinLayouts() {
    layouts.clear();
    for (const PinLayoutData& row : GetAllData<PinLayoutData>()) {
        PinSolution& layout = layouts.emplace_back();
        layout.index = row.id;
        for (int spot : row.shape) layout.datas.push_back({spot});
    }
}

void GameDataHub::OfferProducts() const {
    std::vector<StoreProduct> products;
    for (const IdentifierData& row : GetAllData<IdentifierData>())
        products.push_back({row.cpAndroid, row.price, row.IsSubscription()});
    StoreService::Instance().Offer(products);
}

void GameDataHub::LoadLevels() {
    levels = std::move(ahead.levels);
    if (levels.empty()) levels = ReadLevels();
    for (int i = 0; i < kLevelCount; i++)
        if (!levels[std::size_t(i)]) GameLog::LogErrorFormat("Cannot get level config {0}", i);
}

// ---- questions

const GlobalConfigData* GameDataHub::GlobalConfig() const { return GetData<GlobalConfigData>(0); }
const ClubConfigData* GameDataHub::ClubConfig() const { return GetData<ClubConfigData>(0); }

int GameDataHub::GetEloDataIndex(int eloScore) const {
    if (bands.empty()) return -1;
    int index = 0; // also for a rating below the lowest band
    while (index + 1 < int(bands.size()) && bands[index + 1].scoreMin <= eloScore) index++;
    return index;
}

int GameDataHub::GetEloDataIndexById(int eloId) const {
    const auto band = std::ranges::find(bands, eloId, &EloData::id);
    return band == bands.end() ? 0 : int(band - bands.begin());
}

int GameDataHub::GetEloDataId(int eloScore) const {
    return bands.empty() ? 0 : bands[GetEloDataIndex(eloScore)].id;
}

const EquipmentUpgradeData* GameDataHub::GetEquipUpgradeData(EquipQuality quality) const {
    return FindBy(GetAllData<EquipmentUpgradeData>(), quality, &EquipmentUpgradeData::quality);
}

EquipType GameDataHub::GetPackageEquipType(const GiftData& gift) const {
    const EquipmentData* equipment = GetData<EquipmentData>(gift.toolId);
    return equipment ? equipment->equipType : EquipType::Ball;
}

const LevelConfig* GameDataHub::GetLevelConfig(int levelId) const {
    if (levelId >= 0 && levelId < int(levels.size()) && levels[levelId]) return &*levels[levelId];
    GameLog::LogErrorFormat("level {0} not exist", levelId);
    return nullptr;
}

}
