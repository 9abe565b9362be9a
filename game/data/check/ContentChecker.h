// What the checks of single tables share. Only for ContentCheck.
#pragma once
#include "game/data/GameDataHub.h"

namespace game {

struct ContentChecker {
    void Fault(const std::string& fault);
    void Expect(bool holds, const std::string& rule);
    void Term(const std::string& term);
    void Picture(const std::string& name);
    void File(const std::string& path);
    void Reward(int type, int id); // an EItemType or ETokenItemType

    template <class T> void Row(const char* table, int id) {
        Expect(std::ranges::count(hub.GetKeyList<T>(), id), engine::Concat(table, " has no row ", id));
    }
    template <class A, class B>
    void SameLength(const char* what, const std::vector<A>& a, const std::vector<B>& b) {
        Expect(a.size() == b.size(), engine::Concat(what, " differ in length"));
    }
    // Calls for each row; faults found meanwhile begin with its table and key.
    template <class T, class F> void ForEach(const char* table, F visit) {
        place = table;
        Expect(hub.GetDataManager<T>(), " is missing");
        for (std::size_t i = 0; i < hub.GetAllData<T>().size(); i++) {
            place = engine::Concat(table, ' ', hub.GetKeyList<T>()[i], ": ");
            visit(hub.GetAllData<T>()[i], int(i));
        }
        place = engine::Concat(table, ": ");
    }

    GameDataHub hub;
    bool checksAll = true; // else only what would make the game stumble
    std::string place;     // where the next fault is
    std::vector<std::string> faults;
};

void CheckEquipment(ContentChecker& check);
void CheckShop(ContentChecker& check);
void CheckMatches(ContentChecker& check);
void CheckRewards(ContentChecker& check);

}
