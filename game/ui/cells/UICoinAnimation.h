// Small pictures, such as coins, that burst from one place and fly to another. Purses wait for the first.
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

    // Whether the first coin of a flight has yet to arrive.
    static bool IsOnItsWay(CurrencyType currency) { return flightsOnTheirWay[int(currency)] > 0; }

    ~UICoinAnimation() override { NoteArrival(); }
    COMPONENT_FIELDS()
    void OnDisable() override; // ends the flight: it would hang in the air

private:
    void Animate(const engine::Assets::Sprite& picture, engine::Vec3 from, engine::Vec3 to);
    void OnArrived(engine::Object& icon);
    void NoteDeparture(CurrencyType currency);
    void NoteArrival(); // only the first counts

    static inline int flightsOnTheirWay[int(CurrencyType::Cash) + 1] = {}; // by CurrencyType
    std::optional<CurrencyType> awaitedCurrency;                           // until the first coin has arrived

    // ---- set by the layout
    float spawnDuration = 1, moveDuration = 1; // seconds in which all of them leave; of one flight
    engine::Vec2 radiusRange{100, 200};        // how far they burst first, from and to
    engine::Ease easeType = engine::Ease::InQuad;
};

}
