// The service that shows videos for a reward. A port brings it; the desktop has none.
#pragma once
#include "engine/base/Event.h"
#include "game/core/providers/Provided.h"

#include <string>

namespace game {

struct VideoRevenue {
    std::string unit, networkName, networkPlacement, placement;
    double amount = 0;
};

// `unit` names the place for which advertisers book videos. Each video is loaded, and shown once.
class VideoProvider : public Provided<VideoProvider> {
public:
    virtual ~VideoProvider() = default;
    virtual bool IsInitialized() const { return false; }
    virtual void Initialize(const std::string& /*sdkKey*/) {}
    virtual void Load(const std::string& /*unit*/) {}
    virtual void Show(const std::string& /*unit*/) {}
    virtual std::string CountryCode() const { return ""; }

    // Raised on the main thread, but never from within a call above. The first text is the unit.
    static inline engine::Event<std::string> loaded, displayed, hidden;
    static inline engine::Event<std::string, int> loadFailed, displayFailed; // with the service's error code
    static inline engine::Event<std::string, std::string, int> rewarded; // with the reward's name and number
    static inline engine::Event<VideoRevenue> revenuePaid;
};

}
