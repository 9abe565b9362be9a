// Parts of balls that the player has, from which new ones are made.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

class FragmentManager : public engine::Entity {
public:
    void InitData(const std::vector<FragmentSingleItem>& items);
    void RefreshData(const FragmentSingleItem& item); // so many more, or fewer, of its kind

    int IsShowRedDot() const; // how many kinds there are enough of for a new ball
    const std::map<int, FragmentSingleItem>& Fragments() const { return fragments; } // by FragmentData

private:
    std::map<int, FragmentSingleItem> fragments;
};

}
