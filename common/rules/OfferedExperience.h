// Players improve a ball by using up others for it. This counts the experience that these give. Some balls
// are only there for that, and are called experience balls.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/rules/BallAttributes.h"
#include "common/tables/EquipmentTables.h"

#include <algorithm>
#include <vector>

namespace game {

// All experience balls of a kind are one item, whose `exp` counts those after the first.
inline int CountOfExperienceBalls(const EquipItem& balls) { return balls.exp + 1; }

// How much experience a ball can still use, up to its highest level.
inline int LackingExperience(const EquipItem& ball, const EquipmentData& config) {
    int all = 0;
    for (int level = ball.level; const auto step = NextLevel(config, level); level++) all += step->exp;
    return std::max(all - ball.exp, 0);
}

// A ball that is to be used up, or all experience balls of a kind.
struct Fodder {
    EquipItem ball;
    const EquipmentData* config = nullptr;         // its row; never null
    const EquipmentUpgradeData* upgrade = nullptr; // that of its class; null: it gives no experience
    int left = 0;                                  // how many experience balls stay; set by UseUp
};

// Returns the experience that all of them give. Balls are used up as a whole, even if they give more than is
// lacking. Of the experience balls, only as many are used as are needed then, and the others are left.
inline int UseUp(std::vector<Fodder>& fodder, int lacking) {
    int given = 0;
    for (const Fodder& each : fodder)
        if (each.upgrade && !each.config->expBall)
            given += each.ball.exp + each.upgrade->GetXpOffer(each.ball.level);

    for (Fodder& each : fodder) {
        if (!each.config->expBall) continue;
        const int offer = each.upgrade ? each.upgrade->GetXpOffer(each.ball.level) : 0; // of one of them
        const int count = CountOfExperienceBalls(each.ball);
        int used = 0;
        if (offer > 0) {
            const int needed = (lacking - given + offer - 1) / offer; // rounded up
            used = std::clamp(needed, 0, count);
        }
        given += used * offer;
        each.left = count - used;
    }
    return given;
}

}
