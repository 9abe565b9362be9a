// What the checks of all tables share: the loaded tables, and a list of faults. Only for this folder.
//
//     check.ForEach<EloData>([&](const EloData& row, int place) {
//         check.Picture(row.icon);                        // a fault, unless there is such a picture
//         check.Expect(row.round > 0, "it has no rounds"); // "Elo 3: it has no rounds"
//     });
#pragma once
#include "common/tables/AllTables.h"
#include "game/data/GameDataHub.h"

namespace game {

template <class T> constexpr const char* kTableName = std::get<Table<T>>(kTables).name;

struct ContentChecker {
    void Fault(const std::string& fault); // notes one, with the place where it is
    // These note a fault if the condition doesn't hold, or if there is no such text, picture, file, reward
    // or row.
    void Expect(bool holds, const std::string& fault);
    void Term(const std::string& term);
    void Picture(const std::string& name);
    void File(const std::string& path);
    void Reward(ETokenItemType type, int id);
    void Reward(EItemType type, int id);

    template <class T> void Row(int id) {
        Expect(std::ranges::count(hub.GetKeyList<T>(), id),
               engine::Concat(kTableName<T>, " has no row ", id));
    }
    template <class A, class B>
    void SameLength(const char* what, const std::vector<A>& a, const std::vector<B>& b) {
        Expect(a.size() == b.size(), engine::Concat(what, " differ in length"));
    }
    // Calls `visit` with each row and its place. Faults that are noted meanwhile begin with the table and
    // the row's key.
    template <class T, class F> void ForEach(F visit) {
        place = kTableName<T>;
        Expect(hub.GetDataManager<T>(), " is missing");
        for (std::size_t i = 0; i < hub.GetAllData<T>().size(); i++) {
            place = engine::Concat(kTableName<T>, ' ', hub.GetKeyList<T>()[i], ": ");
            visit(hub.GetAllData<T>()[i], int(i));
        }
        place = engine::Concat(kTableName<T>, ": ");
    }

    GameDataHub hub;
    // False for a server's tables: then only what the game couldn't live with is a fault.
    bool checksAll = true;
    std::string place; // what the next fault begins with
    std::vector<std::string> faults;
};

// These need a row 0 in GlobalConfig and ClubConfig.
void CheckEquipment(ContentChecker& check);
void CheckShop(ContentChecker& check);
void CheckMatches(ContentChecker& check);
void CheckRewards(ContentChecker& check);

}
