// Where the bubbles of SocialWindow and RankWindow open that belong to a row of a list.
#pragma once
#include "game/ui/framework/BubblePopupWindow.h"

namespace game {

// Opens the bubble above the row that was tapped or, near the top of the page, below it. The styles of its
// layout move the part called "tail", which points at the row.
void ShowBesideRow(BubblePopupWindow& bubble, engine::Object& row);

}
