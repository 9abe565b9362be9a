// What no screen of the game may look like, whatever it shows. Each rule looks at what is seen now
// (LookAtScreen), and tells each fault in a line such as `MailWindow /sheet/title "Mail" is cut off`.
#pragma once
#include "tools/stage/Sight.h"

using Faults = std::vector<std::string>;

Faults CutOff(const Sight& sight);            // by the screen, by a mask, or for want of room
Faults CoveredTexts(const Sight& sight);      // by pictures or other texts
Faults TextsOnControls(const Sight& sight);   // that they don't belong to
Faults CoveredControls(const Sight& sight);   // a part of which another control takes the touches
Faults PricesUnderGuides(const Sight& sight); // where a tap on the guide's words would pay
Faults PaleTexts(const Sight& sight);         // too little contrast to what they stand on
Faults SmallTexts(const Sight& sight);        // too small to be read on a laptop
Faults RawTexts(const Sight& sight);          // keys, markup, placeholders, another language

Faults LayoutFaults(); // what all these rules find now
