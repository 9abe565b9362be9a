// Asks at each place that the journey takes a picture of whether all is as players take for granted.
#pragma once
#include "tools/stage/Stage.h"
#include "tools/stage/expectations/Expectations.h"

class Demands {
public:
    explicit Demands(Stage& stage); // from now on
    ~Demands() { stage.pictureTaken = nullptr; }
    Demands(const Demands&) = delete;
    bool AreMet() const { return faults == 0; }

private:
    void AskIfQuiet();
    void Tell(const std::string& fault);

    Stage& stage;
    bool isAsking = false; // the picture of a fault asks nothing
    int faults = 0;
    Expectations expectations{[this](const std::string& fault) { Tell(fault); }};
};
