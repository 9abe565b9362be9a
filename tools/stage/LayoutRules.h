// What no screen may look like, whatever it shows. Each rule names the faults that it finds.
#pragma once
#include "tools/stage/Sight.h"

using Faults = std::vector<std::string>;

Faults CutOff(const std::vector<Seen>& sight);            // by the screen, their frame or for want of room
Faults CoveredTexts(const std::vector<Seen>& sight);      // by pictures or other texts
Faults TextsOnControls(const std::vector<Seen>& sight);   // that they don't belong to
Faults CoveredControls(const std::vector<Seen>& sight);   // whose touches go to others
Faults PricesUnderGuides(const std::vector<Seen>& sight); // where a tap on its words would pay
Faults PaleTexts(const std::vector<Seen>& sight);         // too little contrast to what they stand on
Faults SmallTexts(const std::vector<Seen>& sight);        // to be read on a laptop
Faults RawTexts(const std::vector<Seen>& sight);          // keys, markup, placeholders, another language

Faults LayoutFaults(); // of all rules, now
