#include "server/rules/Chests.h"

#include "common/rules/ItemList.h"
#include "engine/base/Log.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Rows.h"

namespace game::server {

namespace {

constexpr int kMaterials = 3;                      // that come together
constexpr int kClasses = int(EquipQuality::S) + 1; // of balls, pins and materials

// Some chests promise a ball of their `lucky` class, or a better one, at the latest in every `luckyMax`th.
struct ChestLuck {
    static constexpr const char* kTopic = "chest luck";
    std::map<std::string, int> without; // by the id of their row: chests since the last one with such a ball
    FIELDS(without)
};

// Lists of a chest's row have an entry for each class, or end before it.
int EntryOf(const std::vector<int>& list, int quality) {
    return std::size_t(quality) < list.size() ? std::max(list[std::size_t(quality)], 0) : 0;
}

// What was drawn from the opened chests of one row.
class ChestContents {
public:
    ChestContents(Visit& visit, const BoxData& chest, bool wantsNewBall)
        : visit(visit), chest(chest), holdsNewBall(wantsNewBall) {
        if (wantsNewBall && AllChoices().empty()) holdsNewBall = false; // there is none
    }

    void Open() { // one more
        DrawMoney();
        if (chest.luckyMax <= 0) {
            DrawThings(false);
            return;
        }
        int& without = visit.Mine<ChestLuck>().without[std::to_string(chest.id)];
        without++;
        if (DrawThings(without >= chest.luckyMax)) without = 0;
    }

    std::vector<RewardItem> Give() const {
        std::vector<RewardItem> rewards;
        for (const Item& item : items) server::Give(visit, item, rewards);
        return rewards;
    }

private:
    struct Choice {
        int odds; // beside those of the other choices
        EItemType type;
        std::vector<int> ids; // one of them comes, each as likely
        int num;
    };

    // ---- draws

    int Between(int least, int most) {
        return least + int(visit.store.random() % std::uint64_t(std::max(most - least, 0) + 1));
    }

    void DrawMoney() {
        const bool isCash = chest.cashRatio > 0;
        const std::vector<int>& range = isCash ? chest.cashRange : chest.coinRange;
        if (range.size() == 2 && range[1] > 0)
            AddTo(items, {0, isCash ? EItemType::Cash : EItemType::Coin, Between(range[0], range[1])});
    }

    // These return whether a ball has come that keeps the chest's promise.

    bool DrawThings(bool isLuckDue) {
        bool hasLuck = false;
        if (chest.type == BoxType::FixedBox) {
            for (int quality = 0; quality < kClasses; quality++)
                for (int i = EntryOf(chest.ballNum, quality); i > 0; i--) hasLuck |= DrawBallOf(quality);
            return hasLuck;
        }
        for (int left = std::max(chest.times, 1); left > 0; left--) {
            const bool isLast = left == 1;
            const bool mustKeepPromise = isLast && isLuckDue && !hasLuck;
            hasLuck |= mustKeepPromise ? DrawBallOf(chest.lucky) : DrawAny();
        }
        return hasLuck;
    }

    bool DrawBallOf(int quality) {
        std::vector<int> balls = Balls(quality);
        return !balls.empty() && DrawOne({1, EItemType::Equip, std::move(balls), 1});
    }

    bool DrawAny() {
        const std::vector<Choice> choices = AllChoices();
        if (choices.empty()) return false;
        std::vector<int> odds;
        for (const Choice& choice : choices) odds.push_back(choice.odds);
        return DrawOne(choices[DrawByWeight(visit, odds)]);
    }

    bool DrawOne(const Choice& choice) {
        const int id = choice.ids[std::size_t(Between(0, int(choice.ids.size()) - 1))];
        AddTo(items, {id, choice.type, choice.num});
        if (choice.type != EItemType::Equip) return false;
        const auto& row = RowOf<EquipmentData>(visit.tables, id);
        return row.equipType == EquipType::Ball && int(row.equipQuality) >= chest.lucky;
    }

    // ---- what can be drawn

    std::vector<Choice> AllChoices() const {
        std::vector<Choice> choices;
        const auto offer = [&](int odds, EItemType type, std::vector<int> ids, int num) {
            if (odds != 0 && !ids.empty() && num != 0) choices.push_back({odds, type, std::move(ids), num});
        };
        for (int quality = 0; quality < kClasses; quality++) {
            offer(EntryOf(chest.ballOdds, quality), EItemType::Equip, Balls(quality), 1);
            if (holdsNewBall) continue;
            offer(EntryOf(chest.pinOdds, quality), EItemType::Equip, NewPins(quality), 1);
            offer(EntryOf(chest.materialOdds, quality), EItemType::Material, Materials(quality), kMaterials);
            offer(EntryOf(chest.ballPiecesOdds, quality), EItemType::Fragment, Balls(quality),
                  EntryOf(chest.ballPiecesNum, quality)); // a ball's shards have the ball's id
        }
        return choices;
    }

    template <class Row, class Fits> std::vector<int> IdsOf(const Fits& fits) const {
        std::vector<int> ids;
        for (const Row& row : visit.tables.GetAllData<Row>())
            if (fits(row)) ids.push_back(row.id);
        return ids;
    }

    // New ones may be drawn twice, but chests that must hold one hold nothing else.
    std::vector<int> Balls(int quality) const {
        const auto& owned = MyEquipment(visit).owned;
        return IdsOf<EquipmentData>([&](const EquipmentData& row) {
            return row.equipType == EquipType::Ball && !row.isPackageBall &&
                   int(row.equipQuality) == quality &&
                   !(holdsNewBall && std::ranges::count(owned, row.id, &EquipItem::id));
        });
    }

    // Those that aren't the player's for good yet, nor drawn already. Where players can subscribe, chests
    // don't hold the pins that come with a subscription.
    std::vector<int> NewPins(int quality) const {
        const auto& owned = MyEquipment(visit).owned;
        const bool hasStore = visit.store.world.hasStore();
        const int ofSubscription = hasStore ? visit.tables.GetAllData<SubscriptionData>().at(0).freeSPin : 0;
        const auto isDrawn = [&](int id) {
            return std::ranges::any_of(
                items, [&](const Item& item) { return item.type == EItemType::Equip && item.id == id; });
        };
        return IdsOf<EquipmentData>([&](const EquipmentData& row) {
            const EquipItem* mine = FindBy(owned, row.id, &EquipItem::id);
            const bool isTheirsForGood = mine && mine->remainDuration < 0;
            return row.equipType == EquipType::Pin && int(row.equipQuality) == quality &&
                   row.id != ofSubscription && !isTheirsForGood && !isDrawn(row.id);
        });
    }

    std::vector<int> Materials(int quality) const {
        return IdsOf<UpgradeMaterialData>(
            [&](const UpgradeMaterialData& row) { return int(row.quality) == quality; });
    }

    Visit& visit;
    const BoxData& chest;
    bool holdsNewBall;
    std::vector<Item> items;
};

}

std::vector<RewardItem> OpenChest(Visit& visit, int id, int count, bool holdsNewBall) {
    const auto* chest = visit.tables.Find<BoxData>(id);
    if (!chest) {
        engine::LogError("There is no chest with id ", id);
        return {};
    }
    ChestContents contents(visit, *chest, holdsNewBall);
    for (int i = 0; i < count; i++) contents.Open();
    Did(visit, visit.me, Deed::Chest, count);
    return contents.Give();
}

}
