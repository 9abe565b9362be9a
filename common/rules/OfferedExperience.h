// What balls give to another one that uses them up.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/rules/BallAttributes.h"
#include "common/tables/EquipmentTables.h"

#include <algorithm>
#include <vector>

namespace game {

// Those of a kind are one item, whose `exp` counts the others.
inline int CountOfExperienceBalls(const EquipItem& balls) { return balls.exp + 1; }

// That a ball can still use, up to its top level.
inline int LackingExperience(const EquipItem& ball, const EquipmentData& config) {
    int all = 0;
    for (int level = ball.level; const auto step = NextLevel(config, level); level++) all += step->exp;
    return std::max(all - ball.exp, 0);
}

struct Fodder {
    EquipItem ball;
    const EquipmentData* config = nullptr;
    const EquipmentUpgradeData* upgrade = nullptr; // null: it gives nothing
    int left = 0;                                  // experience balls that aren't needed
};

// What they give together. Experience balls fill up what the others leave lacking, and no more of them are
// used than that takes.
inline int UseUp(std::vector<Fodder>& fodder, int lacking) {
    int given = 0;
    for (const Fodder& each : fodder)
        if (each.upgrade && !each.config->expBall)
            given += each.ball.exp + each.upgrade->GetXpOffer(each.ball.level);
    for (Fodder& each : fodder) {
        if (!each.config->expBall) continue;
        const int offer = each.upgrade ? each.upgrade->GetXpOffer(each.ball.level) : 0;
        const int count = CountOfExperienceBalls(each.ball);
        const int used = offer > 0 ? std::clamp((lacking - given + offer - 1) / offer, 0, count) : 0;
        given += used * offer;
        each.left = count - used;
    }
    return given;
}

}
