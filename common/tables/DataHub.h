// The design tables, as games and servers keep them: a table of rows for each row type, in which a row is
// found by its key. Rows keep the order of their file. Pointers to them hold until their table is loaded
// anew.
//
//     const ShopData* offer = hub.GetData<ShopData>(14);
#pragma once
#include "engine/base/Json.h"

#include <filesystem>
#include <memory>
#include <typeindex>
#include <unordered_map>
#include <vector>

namespace game {

template <class T>
concept IBaseData = engine::Record<T>;

// What all tables have in common.
class IDataMgr {
public:
    virtual ~IDataMgr() = default;
    // Takes the rows from JSON, once. An error names the row that is damaged, or whose key another row has.
    engine::JsonResult Init(std::string_view text);
    const std::vector<int>& GetKeyList() const { return keys; }
    virtual const std::type_info& RowType() const = 0;

protected:
    // Nothing, and an error in the log, when no row has this key.
    std::optional<std::size_t> PlaceOf(int key) const;

private:
    virtual engine::RecordRef Rows() = 0;
    virtual std::vector<int> KeysOfRows() const = 0;

    std::vector<int> keys;                       // of all rows, in their order
    std::unordered_map<int, std::size_t> places; // by key
};

template <IBaseData T> class DataManager final : public IDataMgr {
public:
    const T* GetData(int key) const {
        auto place = PlaceOf(key);
        return place ? &rows[*place] : nullptr;
    }
    const std::vector<T>& GetDataList() const { return rows; }
    const std::type_info& RowType() const override { return typeid(T); }

private:
    engine::RecordRef Rows() override { return engine::JsonRef(rows); }
    // A row's key is what its Key() returns, or else its `id`, or else its place.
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

template <IBaseData T> std::unique_ptr<IDataMgr> NewTable(); // see DefineTable.h

class DataHub {
public:
    // Null while the table isn't loaded.
    template <class T> const DataManager<T>* GetDataManager() const {
        auto table = tables.find(typeid(T));
        return table == tables.end() ? nullptr : static_cast<const DataManager<T>*>(table->second.get());
    }
    // Null while the table isn't loaded. Also null, and an error in the log, when no row has this key.
    template <class T> const T* GetData(int key) const {
        auto* table = GetDataManager<T>();
        return table ? table->GetData(key) : nullptr;
    }
    // All keys, and all rows. Empty while the table isn't loaded.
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
    // Reads `table`, which is still empty, from its file and adds it. After an error, which names the file,
    // all is as before.
    engine::JsonResult ReadTable(const std::filesystem::path& path, std::unique_ptr<IDataMgr> table);
    // The table takes the place of an earlier one with the same type of rows.
    void AddDataManager(std::unique_ptr<IDataMgr> table);

private:
    std::unordered_map<std::type_index, std::unique_ptr<IDataMgr>> tables; // by the type of their rows
};

}
