// Parts of balls that the player has, from which new ones are made.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"

namespace game {

class FragmentManager : public engine::Entity {
public:
    void InitData(const std::vector<FragmentSingleItem>& items);
    void RefreshData(const FragmentSingleItem& item); // so many more, or fewer, of its kind

    int IsShowRedDot() const; // how many kinds there are enough of
    const std::map<int, FragmentSingleItem>& Fragments() const { return fragments; } // by FragmentData

    int Count(int fragmentId) const;              // that the player has
    bool IsEnough(const FragmentData& row) const; // for a new ball
    const FragmentData* GetFragmentData() const;  // the first that there is enough of, or null

    // All kinds as they are shown together. Those of balls from packages are there only once the player has
    // some.
    struct Group {
        EFragmentType type;
        const char* name; // a term
        std::vector<const FragmentData*> fragments;
    };
    std::vector<Group> Groups() const;

private:
    std::map<int, FragmentSingleItem> fragments;
};

}
