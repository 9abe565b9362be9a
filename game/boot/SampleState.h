// What the server might have told: for pictures, tests, and windows that are tried out.
#pragma once

namespace game {

void FillSampleState();

}
