// What players have begun to pay for, on the disk until it is theirs: a crash, or a server that can't be
// reached, takes nothing from them.
#pragma once
#include "common/records/PurchaseRecords.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "game/core/log/GameLog.h"

namespace game {

enum class EConsumable { Nonconsumable, Consumable };

// An order placed with the store, which has yet to answer.
struct IndentResult {
    std::string identifier; // the store's product
    EConsumable consumable = EConsumable::Consumable;
    std::string transactionId;
    PurchaseType purchaseType{};
    std::string productId; // what it is in the game
    std::string userId;    // who buys it
    FIELDS(identifier, consumable, transactionId, purchaseType, productId, userId)
    bool operator==(const IndentResult&) const = default;
};

// What was paid: until the server has delivered it and the store has finished it.
struct CacheResult {
    std::string skus; // the store's product
    std::string receipt, transactionId;
    PurchaseType purchaseType{};
    std::string productId, userId;
    bool isAnswered = false; // by the server: delivered, or refused for ever
    bool isOpen = false;     // at the store, which may tell of it again
    FIELDS(skus, receipt, transactionId, purchaseType, productId, userId, isAnswered, isOpen)
    bool operator==(const CacheResult&) const = default;
};

template <class T> class PurchaseCacher {
public:
    explicit PurchaseCacher(const std::string& name)
        : file(engine::Assets::WritableFolder() / ("cache_" + name)) {
        Load();
    }

    bool CachePurchaseResult(T record) { // whether it is on the disk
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
    // A copy, as whoever goes through it takes records out.
    std::vector<T> CacheOf(const std::string& userId) const {
        std::vector<T> own;
        std::ranges::copy_if(records, std::back_inserter(own),
                             [&](const T& record) { return record.userId == userId; });
        return own;
    }

private:
    bool Load() { // false: it can't be read, and may be whole
        std::error_code fault;
        const std::optional<std::string> text = engine::ReadSavedFile(file, fault);
        isLoaded = !fault;
        if (fault) GameLog::LogError("Load purchase cache error " + fault.message());
        if (!text) return isLoaded;
        std::vector<T> kept;
        if (const engine::JsonResult result = engine::ReadJson(*text, kept); !result) {
            GameLog::LogError("Load purchase cache error " + result.error);
            std::error_code none; // somebody may still be able to read it
            std::filesystem::rename(file, file.string() + ".damaged", none);
            return true;
        }
        records.insert(records.begin(), kept.begin(), kept.end());
        return true;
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
