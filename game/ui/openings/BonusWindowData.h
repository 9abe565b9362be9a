#pragma once

namespace game {

enum class EBonusPage { FreeReward, SevenDayReward };

struct BonusWindowData {
    EBonusPage page{};
};

}
