// No screen breaks a layout rule, such as that nothing covers a text.
#include "tools/stage/LayoutRules.h"
#include "tools/stage/expectations/Expectation.h"

class NothingMisplaced final : public Expectation {
    void AtRest() override {
        for (const std::string& fault : LayoutFaults()) Tell(fault);
    }
};

EXPECTATION(NothingMisplaced)
