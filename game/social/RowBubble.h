#pragma once
#include "game/ui/framework/BubblePopupWindow.h"

namespace game {

// Opens a bubble with a "tail" above the row that was tapped or, near the top of the page, below it.
void ShowBesideRow(BubblePopupWindow& bubble, engine::Object& row);

}
