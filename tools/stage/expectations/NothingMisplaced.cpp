// No screen breaks a layout rule: texts and controls lie within the screen, nothing covers another, and so
// on.
#include "tools/stage/LayoutRules.h"
#include "tools/stage/expectations/Expectation.h"

namespace {

class NothingMisplaced final : public Expectation {
    void AtRest() override {
        for (const std::string& fault : LayoutFaults()) Tell(fault);
    }
};

}

EXPECTATION(NothingMisplaced)
