// What no screen of the game may look like, whatever it shows. Each rule looks at what is seen now
// (LookAtScreen), and tells each fault in a line such as `MailWindow /sheet/title "Mail" is cut off`.
#pragma once
#include "tools/stage/Sight.h"

using Faults = std::vector<std::string>;

Faults CutOff(const std::vector<Seen>& sight);            // by the screen, by a mask, or for want of room
Faults CoveredTexts(const std::vector<Seen>& sight);      // by pictures or other texts
Faults TextsOnControls(const std::vector<Seen>& sight);   // that they don't belong to
Faults CoveredControls(const std::vector<Seen>& sight);   // a part of which another control takes the touches
Faults PricesUnderGuides(const std::vector<Seen>& sight); // where a tap on the guide's words would pay
Faults PaleTexts(const std::vector<Seen>& sight);         // too little contrast to what they stand on
Faults SmallTexts(const std::vector<Seen>& sight);        // too small to be read on a laptop
Faults RawTexts(const std::vector<Seen>& sight);          // keys, markup, placeholders, another language

Faults LayoutFaults(); // what all these rules find now
