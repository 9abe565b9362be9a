// Who shows videos for a reward. A port brings its own; the desktop has none.
#pragma once
#include "engine/base/Event.h"
#include "game/core/providers/Provided.h"

#include <string>

namespace game {

struct VideoRevenue {
    std::string unit, networkName, networkPlacement, placement;
    double amount = 0;
};

// `unit` is the place that videos are booked for. One is loaded, shown once, and loaded anew.
class VideoProvider : public Provided<VideoProvider> {
public:
    virtual ~VideoProvider() = default;
    virtual bool IsInitialized() const { return false; }
    virtual void Initialize(const std::string& /*sdkKey*/) {}
    virtual void Load(const std::string& /*unit*/) {}
    virtual void Show(const std::string& /*unit*/) {}
    virtual std::string CountryCode() const { return ""; }

    // What it tells, never from within a call above, and on the main thread.
    static inline engine::Event<std::string> loaded, displayed, hidden;
    static inline engine::Event<std::string, int> loadFailed, displayFailed; // with its error code
    static inline engine::Event<std::string, std::string, int> rewarded; // with the reward's name and number
    static inline engine::Event<VideoRevenue> revenuePaid;
};

}
