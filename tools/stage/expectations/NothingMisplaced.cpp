#include "tools/stage/LayoutRules.h"
#include "tools/stage/expectations/Expectation.h"

namespace {

// Each text and control lies within the screen and its frame, and nothing covers another.
class NothingMisplaced final : public Expectation {
    void AtRest() override {
        for (const std::string& fault : LayoutFaults()) Tell(fault);
    }
};

}

EXPECTATION(NothingMisplaced)
