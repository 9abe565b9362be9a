// For tests, pictures, and windows that makers try out.
#pragma once

namespace game {

// Fills the keepers with what the server might tell of somebody who has played for weeks.
void FillSampleState();

}
