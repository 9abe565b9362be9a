// What the window with all that the player owns is opened with.
#pragma once

namespace game {

enum class EEquipPage { BallPage, PinPage, ToolPage, FragmentPage };

struct EquipWindowData {
    EEquipPage page = EEquipPage::BallPage; // the tab that is shown first
    int id = -1;                            // the ball, pins or shard that it scrolls to; -1: none
};

}
