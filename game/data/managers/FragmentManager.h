// The player's fragments: parts of balls, of which so many make a new one.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"
#include "game/core/service/Module.h"

namespace game {

class FragmentManager : public engine::Entity {
public:
    void InitData(const std::vector<FragmentSingleItem>& items); // all that the player has
    void RefreshData(const FragmentSingleItem& item);            // so many more of one kind, or fewer

    // Each kind of fragment is a row of FragmentData.
    const std::map<int, FragmentSingleItem>& Fragments() const { return fragments; } // by the row's id
    int Count(int fragmentId) const; // how many of this kind the player has
    // Whether the player has enough of this kind for a new ball.
    bool IsEnough(const FragmentData& row) const {
        return row.compoundNum > 0 && Count(row.id) >= row.compoundNum;
    }
    int IsShowRedDot() const;                    // of how many kinds there are enough
    const FragmentData* GetFragmentData() const; // the first kind of which there are enough, or null

    // All kinds as the window shows them. Fragments of balls that only packages bring are there once the
    // player has some.
    struct Group {
        EFragmentType type;
        const char* name; // the term of its heading
        std::vector<const FragmentData*> fragments;
    };
    std::vector<Group> Groups() const;

private:
    std::map<int, FragmentSingleItem> fragments;
};

inline FragmentManager& Shards() { return *Module<FragmentManager>::Instance(); }

}
