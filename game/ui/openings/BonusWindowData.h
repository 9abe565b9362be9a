// What the window with the daily bonuses is opened with.
#pragma once

namespace game {

enum class EBonusPage { FreeReward, SevenDayReward };

struct BonusWindowData {
    EBonusPage page{}; // the tab that is shown first
};

}
