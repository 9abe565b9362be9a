// What no screen may look like, whatever it shows. Each rule names the faults that it finds.
#pragma once
#include "tools/stage/Sight.h"

using Faults = std::vector<std::string>;

Faults CutOff(const std::vector<Seen>& sight);          // by the screen, their frame or for want of room
Faults CoveredTexts(const std::vector<Seen>& sight);    // by pictures or other texts
Faults CoveredControls(const std::vector<Seen>& sight); // whose touches go to others
Faults RawTexts(const std::vector<Seen>& sight);        // keys, markup, placeholders, another language

Faults LayoutFaults(); // of all rules, now
