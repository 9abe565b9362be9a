// Keeps on the disk what players have begun to pay for, until they have it. So neither a crash nor a server
// that can't be reached takes anything from them.
#pragma once
#include "common/records/PurchaseRecords.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "game/core/log/GameLog.h"

namespace game {

enum class EConsumable { Nonconsumable, Consumable };

// An order that was placed with the store, which hasn't answered yet.
struct IndentResult {
    std::string identifier; // the store's name for the product
    EConsumable consumable = EConsumable::Consumable;
    std::string transactionId;
    PurchaseType purchaseType{};
    std::string productId; // the product's id in the game
    std::string userId;    // who buys it
    FIELDS(identifier, consumable, transactionId, purchaseType, productId, userId)
    bool operator==(const IndentResult&) const = default;
};

// A purchase that was paid. It is kept until the server has delivered it, and the store has closed it.
struct CacheResult {
    std::string skus; // the store's name for the product
    std::string receipt, transactionId;
    PurchaseType purchaseType{};
    std::string productId, userId;
    bool isAnswered = false; // the server has delivered it, or will never do so
    bool isOpen = false;     // the store hasn't closed it yet, and may tell of it again
    FIELDS(skus, receipt, transactionId, purchaseType, productId, userId, isAnswered, isOpen)
    bool operator==(const CacheResult&) const = default;
};

// A list of such records, in a file of its own. Each change is written at once. If that fails, a record may
// be there again after a restart: the server delivers each transaction only once.
template <class T> class PurchaseCacher {
public:
    explicit PurchaseCacher(const std::string& name)
        : file(engine::Assets::WritableFolder() / ("cache_" + name)) {
        Load();
    }

    bool CachePurchaseResult(T record) { // false if it can't be written
        records.push_back(std::move(record));
        return Save();
    }
    void UnCachePurchaseResult(const T& record) {
        const auto found = std::ranges::find(records, record);
        if (found == records.end()) return;
        records.erase(found);
        Save();
    }
    void Replace(const T& record, T by) {
        const auto found = std::ranges::find(records, record);
        if (found == records.end()) return;
        *found = std::move(by);
        Save();
    }
    const std::vector<T>& GetAllCache() const { return records; }
    // A copy, since those who go through it change the list meanwhile.
    std::vector<T> CacheOf(const std::string& userId) const {
        std::vector<T> own;
        std::ranges::copy_if(records, std::back_inserter(own),
                             [&](const T& record) { return record.userId == userId; });
        return own;
    }

private:
    // Puts the file's records before those that have come since. False if the file can't be read now: it
    // must not be overwritten then, since nothing may be wrong with it.
    bool Load() {
        std::error_code fault;
        const std::optional<std::string> text = engine::ReadSavedFile(file, fault);
        isLoaded = !fault;
        if (fault) GameLog::LogError("Load purchase cache error " + fault.message());
        if (!text) return isLoaded;
        std::vector<T> kept;
        const engine::JsonResult result = engine::ReadJson(*text, kept);
        if (result)
            records.insert(records.begin(), kept.begin(), kept.end());
        else
            SetAsideDamaged(result.error);
        return true;
    }
    void SetAsideDamaged(const std::string& error) { // the makers may still be able to read it
        GameLog::LogError("Load purchase cache error " + error);
        std::error_code none;
        std::filesystem::rename(file, file.string() + ".damaged", none);
    }
    bool Save() {
        if (!isLoaded && !Load()) return false;
        std::error_code none;
        if (records.empty()) {
            std::filesystem::remove(file, none);
            return true;
        }
        const bool isSaved = engine::WriteFile(file, engine::WriteJson(records));
        if (!isSaved) GameLog::LogError("Write purchase cache error");
        return isSaved;
    }

    std::filesystem::path file;
    std::vector<T> records;
    bool isLoaded = false;
};

}
