// The layouts of pins that makers edit in the window of the test play, and their file. There, each pin has
// its place (`realPos`) in metres from kLayoutOrigin.
#pragma once
#include "common/tables/PinSolution.h"

#include <filesystem>

namespace game {

class PinLayouts {
public:
    std::vector<PinSolution> root;

    PinSolution& Add(); // a layout of ten pins at random places
    // Drops the last pins, or adds some at random places. A count of 0 or less changes nothing.
    static void SetCount(PinSolution& layout, int count);

    // False when it fails; the log says why.
    bool Save(const std::filesystem::path& file) const;
    // Drops what hasn't been saved. When it fails, `root` is again what the last readable file held.
    bool Load(const std::filesystem::path& file);

private:
    std::vector<PinSolution> loaded; // from the last file that could be read
};

}
