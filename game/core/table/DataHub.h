// The design data: one table of typed rows for each row type, found by key. Rows don't change once loaded,
// and keep the order of their file.
#pragma once
#include "engine/base/Fields.h"

#include <memory>
#include <typeindex>
#include <unordered_map>
#include <vector>

namespace game {

// A row names its fields and has a key: its `id`, or what `Key()` answers. The key is read once, on loading.
template <class T>
concept IBaseData = engine::Record<T> &&(
    requires(T row) { row.Key(); } || requires(T row) { row.id; });

class IDataMgr {
public:
    virtual ~IDataMgr() = default;
};

namespace detail {
void LogMissingRow(const std::type_info& rowType, int key);
}

template <IBaseData T> class DataManager final : public IDataMgr {
public:
    // False when the row's key is taken already.
    bool AddData(T row) {
        int key = KeyOf(row);
        if (!places.emplace(key, rows.size()).second) return false;
        keys.push_back(key);
        rows.push_back(std::move(row));
        return true;
    }
    const T* GetData(int key) const {
        auto place = places.find(key);
        if (place != places.end()) return &rows[place->second];
        detail::LogMissingRow(typeid(T), key);
        return nullptr;
    }
    const std::vector<int>& GetKeyList() const { return keys; }
    const std::vector<T>& GetDataList() const { return rows; }

private:
    static int KeyOf(const T& row) {
        if constexpr (requires { row.Key(); }) {
            return row.Key();
        } else {
            return row.id;
        }
    }

    std::vector<T> rows;
    std::vector<int> keys;
    std::unordered_map<int, std::size_t> places;
};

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
    // Takes the place of an earlier table of the same rows.
    template <class T> void AddDataManager(std::unique_ptr<DataManager<T>> table) {
        tables[typeid(T)] = std::move(table);
    }

private:
    std::unordered_map<std::type_index, std::unique_ptr<IDataMgr>> tables;
};

}
