#include "server/rules/Chests.h"

#include "common/rules/ItemList.h"
#include "engine/base/Log.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"

namespace game::server {

namespace {

constexpr int kMaterials = 3; // in one draw
constexpr int kClasses = int(EquipQuality::S) + 1;

// Chests since the last one with a ball of the class that they promise.
struct ChestLuck {
    static constexpr const char* kTopic = "chest luck";
    std::map<std::string, int> without; // by their row
    FIELDS(without)
};

int At(const std::vector<int>& list, int quality) {
    return std::size_t(quality) < list.size() ? std::max(list[std::size_t(quality)], 0) : 0;
}

class Drawing {
public:
    Drawing(Visit& visit, const BoxData& chest, bool holdsNewBall)
        : visit(visit), chest(chest), holdsNewBall(holdsNewBall) {}

    void Open() {
        const bool isCash = chest.cashRatio > 0;
        const auto& range = isCash ? chest.cashRange : chest.coinRange;
        if (range.size() == 2 && range[1] > 0)
            Add(isCash ? EItemType::Cash : EItemType::Coin, 0, Between(range[0], range[1]));

        hasLuck = false;
        const bool isDue = IsLuckDue();
        if (chest.type == BoxType::FixedBox)
            for (int quality = 0; quality < kClasses; quality++)
                for (int i = At(chest.ballNum, quality); i > 0; i--) DrawBall(quality);
        else
            for (int left = std::max(chest.times, 1); left > 0; left--)
                if (left == 1 && isDue && !hasLuck)
                    DrawBall(chest.lucky);
                else
                    DrawAny();
        if (hasLuck && chest.luckyMax > 0) Without() = 0;
    }

    std::vector<RewardItem> Give() const {
        std::vector<RewardItem> rewards;
        for (const Item& item : items) server::Give(visit, item, rewards);
        return rewards;
    }

private:
    struct Choice {
        int odds;
        EItemType type;
        std::vector<int> ids;
        int num;
    };

    int& Without() { return visit.Mine<ChestLuck>().without[std::to_string(chest.id)]; }
    bool IsLuckDue() { return chest.luckyMax > 0 && ++Without() >= chest.luckyMax; }

    int Between(int least, int most) {
        return least + int(visit.store.random() % std::uint64_t(std::max(most - least, 0) + 1));
    }
    void Add(EItemType type, int id, int num) { AddTo(items, {id, type, num}); }
    void Take(const Choice& choice) {
        const int id = choice.ids[std::size_t(Between(0, int(choice.ids.size()) - 1))];
        const auto* row = visit.tables.Find<EquipmentData>(id);
        if (choice.type == EItemType::Equip && row->equipType == EquipType::Ball &&
            int(row->equipQuality) >= chest.lucky)
            hasLuck = true;
        Add(choice.type, id, choice.num);
    }
    void DrawBall(int quality) {
        if (auto balls = Balls(quality); !balls.empty()) Take({1, EItemType::Equip, std::move(balls), 1});
    }
    void DrawAny() {
        std::vector<Choice> choices;
        int all = 0;
        const auto offer = [&](int odds, EItemType type, std::vector<int> ids, int num) {
            if (odds == 0 || ids.empty() || num == 0) return;
            all += odds;
            choices.push_back({odds, type, std::move(ids), num});
        };
        for (int quality = 0; quality < kClasses; quality++) {
            offer(At(chest.ballOdds, quality), EItemType::Equip, Balls(quality), 1);
            if (holdsNewBall) continue;
            offer(At(chest.pinOdds, quality), EItemType::Equip, NewPins(quality), 1);
            offer(At(chest.materialOdds, quality), EItemType::Material, Materials(quality), kMaterials);
            offer(At(chest.ballPiecesOdds, quality), EItemType::Fragment, Balls(quality),
                  At(chest.ballPiecesNum, quality));
        }
        if (choices.empty()) {
            if (std::exchange(holdsNewBall, false)) DrawAny(); // they have them all
            return;
        }
        int at = Between(0, all - 1);
        auto choice = choices.begin();
        while (at >= choice->odds) at -= (choice++)->odds;
        Take(*choice);
    }

    template <class Row, class Fits> std::vector<int> IdsOf(int quality, const Fits& fits) const {
        std::vector<int> ids;
        for (const Row& row : visit.tables.GetAllData<Row>())
            if (fits(row, quality)) ids.push_back(row.id);
        return ids;
    }
    std::vector<int> Balls(int quality) const { // their shards have the same ids
        const auto& owned = MyEquipment(visit).owned;
        return IdsOf<EquipmentData>(quality, [&](const EquipmentData& row, int wanted) {
            return row.equipType == EquipType::Ball && !row.isPackageBall &&
                   int(row.equipQuality) == wanted &&
                   !(holdsNewBall && std::ranges::count(owned, row.id, &EquipItem::id));
        });
    }
    // Those that come for good and aren't the player's yet. Subscribers' pins can't be won where there are
    // any.
    std::vector<int> NewPins(int quality) const {
        const auto& owned = MyEquipment(visit).owned;
        const bool hasStore = visit.store.world.hasStore();
        const int lent = hasStore ? visit.tables.GetAllData<SubscriptionData>().at(0).freeSPin : 0;
        return IdsOf<EquipmentData>(quality, [&](const EquipmentData& row, int wanted) {
            const auto mine = std::ranges::find(owned, row.id, &EquipItem::id);
            return row.equipType == EquipType::Pin && int(row.equipQuality) == wanted && row.id != lent &&
                   (mine == owned.end() || mine->remainDuration >= 0) &&
                   std::ranges::none_of(items, [&](const Item& item) {
                       return item.type == EItemType::Equip && item.id == row.id;
                   });
        });
    }
    std::vector<int> Materials(int quality) const {
        return IdsOf<UpgradeMaterialData>(
            quality, [](const UpgradeMaterialData& row, int wanted) { return int(row.quality) == wanted; });
    }

    Visit& visit;
    const BoxData& chest;
    bool holdsNewBall;
    std::vector<Item> items;
    bool hasLuck = false;
};

}

std::vector<RewardItem> OpenChest(Visit& visit, int id, int count, bool holdsNewBall) {
    const auto* chest = visit.tables.Find<BoxData>(id);
    if (!chest) {
        engine::LogError("There is no chest with id ", id);
        return {};
    }
    Drawing drawing(visit, *chest, holdsNewBall);
    for (int i = 0; i < count; i++) drawing.Open();
    Did(visit, visit.me, Deed::Chest, count);
    return drawing.Give();
}

}
