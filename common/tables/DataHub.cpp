/*
 * Loads design tables from JSON files and finds their rows by key. ReadTable reads a file and has
 * Init fill the still empty table, check its numbers and index its keys. Only a table that passes
 * all of this gets into the hub, where it is kept by its row type.
 */
#include "common/tables/DataHub.h"

#include "common/records/ServerLine.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/TypeName.h"

namespace game {

namespace {

// Finds numbers that are too large for the formulas, which add and multiply what tables say.
class NumberCheck final : public engine::FieldVisitor {
public:
    using FieldVisitor::operator();
    void operator()(const char*, bool&) override {}
    void operator()(const char* name, std::int32_t& number) override { Check(name, double(number)); }
    void operator()(const char* name, std::int64_t& number) override { Check(name, double(number)); }
    void operator()(const char* name, float& number) override { Check(name, double(number)); }
    void operator()(const char* name, double& number) override { Check(name, number); }
    void operator()(const char*, std::string&) override {}

    std::string fault; // names the field; empty: all are small enough

private:
    // Exactly 1e8 still passes, on either side of zero. When several numbers are too large, the
    // last one visited is named.
    void Check(const char* name, double number) {
        constexpr double kMost = 1e8;
        if (std::abs(number) > kMost) fault = std::string(name ? name : "a number") + " is too large";
    }
    bool Enter(const char*) override { return true; }
    bool EnterList(const char*, std::size_t&) override { return true; }
    bool EnterMap(const char*, std::vector<std::string>&) override { return true; }
    void Leave() override {}
    bool Presence(const char*, bool&) override { return true; }
};

}

engine::JsonResult IDataMgr::Init(std::string_view text) {
    constexpr engine::JsonLimits kLimits{.text = kLongestLine}; // tables only hold keys and names
    engine::JsonResult result = engine::ReadJsonInto(Rows(), text, kLimits);
    if (!result) return result;
    NumberCheck check;
    const engine::RecordRef rows = Rows();
    rows.visit(rows.record, check);
    if (!check.fault.empty()) return {": " + check.fault};
    keys = KeysOfRows();
    for (std::size_t i = 0; i < keys.size(); i++) {
        // emplace leaves an earlier row with the same key in place, so the error names the later
        // of the two, counted from 0.
        const bool isNew = places.emplace(keys[i], i).second;
        if (!isNew) return {engine::Concat('[', i, "]: its key is taken")};
    }
    return {};
}

std::optional<std::size_t> IDataMgr::PlaceOf(int key) const {
    auto place = places.find(key);
    if (place != places.end()) return place->second;
    // GetData turns the missing place into a null pointer, so this line is what tells which key
    // was asked for.
    engine::LogError("[Config] There is no row of ", engine::TypeName(RowType()), " with the id ", key);
    return std::nullopt;
}

void DataHub::AddDataManager(std::unique_ptr<IDataMgr> table) {
    const std::type_index rowType = table->RowType();
    // An earlier table of this row type is destroyed here, and pointers to its rows end with it.
    tables[rowType] = std::move(table);
}

engine::JsonResult DataHub::ReadTable(const std::filesystem::path& path, std::unique_ptr<IDataMgr> table) {
    const std::optional<std::string> text = engine::ReadFile(path);
    // After an error, `table` is destroyed with whatever Init had filled in, and the hub isn't
    // touched.
    engine::JsonResult result = text ? table->Init(*text) : engine::JsonResult{"can't be read"};
    if (result) {
        AddDataManager(std::move(table));
        return result;
    }
    // An error that begins with the place of a row follows the file name directly; others need the
    // colon, as in "Shop.json: can't be read".
    const char* separator = result.error.starts_with('[') ? "" : ": "; // "Shop.json[3]: …"
    result.error = engine::Concat(path.filename().string(), separator, result.error);
    return result;
}

}
