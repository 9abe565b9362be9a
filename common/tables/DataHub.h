// The design data: one table of typed rows for each row type, found by key. Rows don't change once loaded,
// and keep the order of their file.
#pragma once
#include "engine/base/Json.h"

#include <filesystem>
#include <memory>
#include <typeindex>
#include <unordered_map>
#include <vector>

namespace game {

// A row names its fields and has a key: what `Key()` answers, its `id`, or else its place.
template <class T>
concept IBaseData = engine::Record<T>;

// A table whose rows may be of any type.
class IDataMgr {
public:
    virtual ~IDataMgr() = default;
    // Takes the rows from JSON, once. The error names the row that is damaged, or whose key is taken.
    engine::JsonResult Init(std::string_view text);
    const std::vector<int>& GetKeyList() const { return keys; }

protected:
    std::optional<std::size_t> PlaceOf(int key, const std::type_info& rowType) const;

private:
    virtual engine::RecordRef Rows() = 0;
    virtual std::vector<int> KeysOfRows() const = 0;

    std::vector<int> keys;
    std::unordered_map<int, std::size_t> places;
};

template <IBaseData T> class DataManager final : public IDataMgr {
public:
    const T* GetData(int key) const {
        auto place = PlaceOf(key, typeid(T));
        return place ? &rows[*place] : nullptr;
    }
    const std::vector<T>& GetDataList() const { return rows; }

private:
    engine::RecordRef Rows() override { return engine::JsonRef(rows); }
    std::vector<int> KeysOfRows() const override {
        std::vector<int> found;
        for (const T& row : rows) {
            if constexpr (requires { row.Key(); })
                found.push_back(row.Key());
            else if constexpr (requires { row.id; })
                found.push_back(row.id);
            else
                found.push_back(int(found.size()));
        }
        return found;
    }

    std::vector<T> rows;
};

template <IBaseData T> std::unique_ptr<IDataMgr> NewTable(); // by DEFINE_TABLE

class DataHub {
public:
    // Null while no such table is loaded.
    template <class T> const DataManager<T>* GetDataManager() const {
        auto table = tables.find(typeid(T));
        return table == tables.end() ? nullptr : static_cast<const DataManager<T>*>(table->second.get());
    }
    // Null when there is no such row, which is logged, or no such table.
    template <class T> const T* GetData(int key) const {
        auto* table = GetDataManager<T>();
        return table ? table->GetData(key) : nullptr;
    }
    // All keys or rows in the order of the file; empty while the table isn't loaded.
    template <class T> const std::vector<int>& GetKeyList() const {
        static const std::vector<int> none;
        auto* table = GetDataManager<T>();
        return table ? table->GetKeyList() : none;
    }
    template <class T> const std::vector<T>& GetAllData() const {
        static const std::vector<T> none;
        auto* table = GetDataManager<T>();
        return table ? table->GetDataList() : none;
    }

protected:
    // From its file. An error names the file; an earlier table of the same rows then stays.
    engine::JsonResult ReadTable(const std::filesystem::path& path, std::type_index rowType,
                                 std::unique_ptr<IDataMgr> table);
    // Takes the place of an earlier table of the same rows.
    void AddDataManager(std::type_index rowType, std::unique_ptr<IDataMgr> table) {
        tables[rowType] = std::move(table);
    }

private:
    std::unordered_map<std::type_index, std::unique_ptr<IDataMgr>> tables;
};

}
