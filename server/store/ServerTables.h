// All that the server reads from the package when it starts: design tables, levels and texts. It also offers
// these files to games, which then have the same prices and names.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/AllTables.h"
#include "common/tables/DataHub.h"
#include "common/tables/LevelConfig.h"
#include "common/tables/OperationData.h"
#include "engine/base/TextSheet.h"
#include "server/store/Tuning.h"

namespace game::server {

// A file that games download after the sign-in if they have another one.
struct OfferedFile {
    std::string name;                           // "Equipment.json"
    bool isTable;                               // false: texts, pictures and fonts
    std::string md5;                            // by which games know whether they have it
    std::shared_ptr<const std::string> content; // stays in memory, since an update may replace the file
};

class ServerTables : public DataHub {
public:
    // A missing or damaged file is a Fault.
    explicit ServerTables(const std::filesystem::path& package);

    const Tuning tuning;
    const OperationData operation;
    const GlobalConfigData& Global() const { return GetAllData<GlobalConfigData>().at(0); }
    // As GetData, but for ids that games send: when there is no such row, the log stays silent.
    template <class T> const T* Find(int id) const {
        const std::vector<int>& keys = GetKeyList<T>();
        return std::ranges::find(keys, id) == keys.end() ? nullptr : GetData<T>(id);
    }
    const LevelConfig* Level(int id) const { // null: there is none
        return id >= 0 && id < int(levels.size()) ? &levels[std::size_t(id)] : nullptr;
    }

    // One of the game's texts, by its key, for what the server itself writes. `language`: its name, as games
    // send it; an unknown one gives the first language.
    const std::string& Text(const std::string& term, std::string_view language) const;
    bool HasText(const std::string& term) const { return texts.Has(term); }
    // A language's place in the texts.
    std::size_t LanguageOf(std::string_view name) const { return texts.PlaceOf(name); }

    const std::vector<OfferedFile>& Files() const { return files; }
    const std::string& Version() const { return version; } // changes with any of the files

private:
    void ReadTables(const std::filesystem::path& package);
    void ReadTexts(const std::filesystem::path& package);
    void Offer(std::string name, bool isTable, const std::filesystem::path& path);
    void OfferFolder(const std::filesystem::path& package, const char* folder);

    std::vector<OfferedFile> files;
    std::vector<LevelConfig> levels;
    engine::TextSheet texts;
    std::string version;
};

// Whether a game shows other prices: it has stayed signed in while the server has got new tables.
inline bool HasOtherTables(const ServerTables& tables, const RequestPlayer& game) {
    return !game.configVersion.empty() && game.configVersion != tables.Version();
}

}
