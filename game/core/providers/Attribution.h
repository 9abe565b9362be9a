// Where players come from, and which milestones they reach. A port brings the service; the desktop has none.
#pragma once
#include "game/core/providers/Provided.h"

#include <string>

namespace game {

class AttributionService : public Provided<AttributionService> {
public:
    virtual ~AttributionService() = default;
    virtual std::string DeviceId() const { return ""; } // its own
    virtual std::string AppleAdId() const { return ""; }
    virtual std::string GoogleAdId() const { return ""; } // it may come later
    virtual void TrackEvent(const std::string& /*token*/) {}
    virtual void TrackRevenue(const std::string& /*token*/, double /*price*/,
                              const std::string& /*currency*/) {}
    virtual void TrackAdRevenue(const std::string& /*source*/, const std::string& /*json*/) {}
};

}
