// Asks at each place that the journey takes a picture of whether all is as players take for granted.
#pragma once
#include "tools/stage/Stage.h"
#include "tools/stage/expectations/Expectations.h"

class Demands {
public:
    explicit Demands(Stage& stage);
    bool AreMet() const { return faults == 0; }

private:
    void Ask();
    void Tell(const std::string& fault);

    Stage& stage;
    bool isAsking = false;
    int faults = 0;
    Expectations expectations{[this](const std::string& fault) { Tell(fault); }};
};
