// For tests, pictures, and windows that makers try out.
#pragma once

namespace game {

struct EquipItem;

// Fills the keepers with what the server might tell of somebody who has played for weeks. They already have
// the tables, and what a new player owns (SampleGame).
void FillSampleState();
EquipItem NewSampleItem(int id); // a ball, or pins for good, as players get them; `id` is its uuid too

}
