// Where the bubbles of SocialWindow and RankWindow open that belong to a row of a list.
#pragma once
#include "game/ui/framework/BubblePopupWindow.h"

namespace game {

// Opens the bubble above the row that was tapped or, near the top of the page, below it. The styles
// bubble-above and bubble-below give it a pivot on the edge at the row, and move its part "tail", which
// points there.
void ShowBesideRow(BubblePopupWindow& bubble, engine::Object& row);

}
