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

// A receipt that the server has yet to check.
struct CacheResult {
    std::string skus; // the store's product
    std::string receipt, transactionId;
    PurchaseType purchaseType{};
    std::string productId, userId;
    FIELDS(skus, receipt, transactionId, purchaseType, productId, userId)
    bool operator==(const CacheResult&) const = default;
};

template <class T> class PurchaseCacher {
public:
    explicit PurchaseCacher(const std::string& name)
        : file(engine::Assets::WritableFolder() / ("cache_" + name)) {
        const std::optional<std::string> text = engine::ReadFile(file);
        if (!text) return;
        const engine::JsonResult result = engine::ReadJson(*text, records);
        if (result) return;
        GameLog::LogError("Load purchase cache error " + result.error);
        records.clear();
        std::error_code none; // somebody may still be able to read it
        std::filesystem::rename(file, file.string() + ".damaged", none);
    }

    void CachePurchaseResult(T record) {
        records.push_back(std::move(record));
        Save();
    }
    void UnCachePurchaseResult(const T& record) {
        const auto found = std::ranges::find(records, record);
        if (found == records.end()) return;
        records.erase(found);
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
    void Save() const {
        std::error_code none;
        if (records.empty())
            std::filesystem::remove(file, none);
        else if (!engine::WriteFile(file, engine::WriteJson(records)))
            GameLog::LogError("Write purchase cache error");
    }

    std::filesystem::path file;
    std::vector<T> records;
};

}
