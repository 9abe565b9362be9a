// What the equipment window opens with.
#pragma once

namespace game {

enum class EEquipPage { BallPage, PinPage, ToolPage, FragmentPage };

struct EquipWindowData {
    EEquipPage page = EEquipPage::BallPage;
    int id = -1; // a ball, pins or shards to begin at
};

}
