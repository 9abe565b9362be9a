// Coins, or other small pictures, that burst from one place and fly to another. The first that arrives lets
// the counters roll.
#pragma once
#include "common/records/Enums.h"
#include "engine/assets/Assets.h"
#include "engine/scene/Component.h"
#include "engine/tween/Ease.h"

#include <optional>

namespace game {

class UICoinAnimation final : public engine::Component {
public:
    // Below `parent`, between two places in the world.
    static void Fly(engine::Object& parent, CurrencyType currency, engine::Vec3 from, engine::Vec3 to);
    static void Fly(engine::Object& parent, const engine::Assets::Sprite& picture, engine::Vec3 from,
                    engine::Vec3 to);

    // Counters wait for the first of a flight.
    static bool IsOnItsWay(CurrencyType currency) { return onTheirWay[int(currency)] > 0; }

    ~UICoinAnimation() override { LetCount(); }
    COMPONENT_FIELDS()
    void OnDisable() override; // ends the flight: it would hang in the air

private:
    void Animate(const engine::Assets::Sprite& picture, engine::Vec3 from, engine::Vec3 to);
    void Arrive();
    void SetOut(CurrencyType currency);
    void LetCount();

    static inline int onTheirWay[2] = {};
    std::optional<CurrencyType> currencyType; // until the first has arrived
    float spawnDuration = 1, moveDuration = 1;
    engine::Vec2 radiusRange{100, 200}; // how far they burst first
    engine::Ease easeType = engine::Ease::InQuad;
};

}
