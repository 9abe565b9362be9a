// The design tables and levels of the package itself, without the updates that a game has downloaded.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/AllTables.h"
#include "common/tables/DataHub.h"
#include "common/tables/LevelConfig.h"
#include "common/tables/OperationData.h"
#include "engine/base/TextSheet.h"
#include "server/store/Tuning.h"

namespace game::server {

// A file that clients update after signing in.
struct OfferedFile {
    std::string name; // "Equipment.json"
    bool isTable;     // the others are texts, atlases and fonts
    std::string md5;
    std::shared_ptr<const std::string> content; // as at the start, though an update replaces the files
};

class ServerTables : public DataHub {
public:
    // A missing or damaged table is a Fault: without prices there is no shop.
    explicit ServerTables(const std::filesystem::path& package);

    const Tuning tuning;
    const OperationData operation;
    const GlobalConfigData& Global() const { return GetAllData<GlobalConfigData>().at(0); }
    // For ids that clients send: null, without a line in the log, when there is no such row.
    template <class T> const T* Find(int id) const {
        const std::vector<int>& keys = GetKeyList<T>();
        return std::ranges::find(keys, id) == keys.end() ? nullptr : GetData<T>(id);
    }
    const LevelConfig* Level(int id) const {
        return id >= 0 && id < int(levels.size()) ? &levels[std::size_t(id)] : nullptr;
    }

    // Of the game's texts, for what the server itself writes. `language`: its name, as the client sends it;
    // all others read the first one.
    const std::string& Text(const std::string& term, std::string_view language) const;
    bool HasText(const std::string& term) const { return texts.Has(term); }
    std::size_t LanguageOf(std::string_view name) const { return texts.PlaceOf(name); }

    const std::vector<OfferedFile>& Files() const { return files; }
    const std::string& Version() const { return version; } // changes with any of the files

private:
    void Offer(std::string name, bool isTable, const std::filesystem::path& path);

    std::vector<OfferedFile> files;
    std::vector<LevelConfig> levels;
    engine::TextSheet texts;
    std::string version;
};

// A game that stays signed in while the server gets new tables still shows the former prices.
inline bool HasOtherTables(const ServerTables& tables, const RequestPlayer& game) {
    return !game.configVersion.empty() && game.configVersion != tables.Version();
}

}
