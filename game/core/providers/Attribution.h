// The service that finds out which advertisement has brought a player, and that is told how far players
// get. A port brings it; the desktop has none.
#pragma once
#include "game/core/providers/Provided.h"

#include <string>

namespace game {

class AttributionService : public Provided<AttributionService> {
public:
    virtual ~AttributionService() = default;
    virtual std::string DeviceId() const { return ""; } // by which the service itself knows the device
    virtual std::string AppleAdId() const { return ""; }
    virtual std::string GoogleAdId() const { return ""; } // empty until the device has told it
    virtual void TrackEvent(const std::string& /*token*/) {}
    virtual void TrackRevenue(const std::string& /*token*/, double /*price*/,
                              const std::string& /*currency*/) {}
    virtual void TrackAdRevenue(const std::string& /*source*/, const std::string& /*json*/) {}
};

}
