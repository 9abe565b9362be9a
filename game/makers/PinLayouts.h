// The layouts of pins that makers edit, and their file.
#pragma once
#include "common/tables/PinSolution.h"

#include <filesystem>

namespace game {

class PinLayouts {
public:
    std::vector<PinSolution> root;

    PinSolution& Add();                                   // ten pins anywhere on the lane
    static void SetCount(PinSolution& layout, int count); // new ones stand anywhere
    bool Save(const std::filesystem::path& file) const;   // false is logged, as below
    // When it can't be read, `root` is what the last one held.
    bool Load(const std::filesystem::path& file);

private:
    std::vector<PinSolution> loaded;
};

}
