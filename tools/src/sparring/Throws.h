// What sparring partners hit.
#pragma once

// Lets partners of several ratings throw so often at each pin layout. Prints how often they strike and clear
// the rest, and how their first balls miss.
void ThrowAtAll(int count);
