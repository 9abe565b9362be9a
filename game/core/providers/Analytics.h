// Services from which the makers learn how the game is played. A port brings them; the desktop has none.
#pragma once
#include "game/core/providers/Provided.h"

#include <optional>
#include <string>

namespace game {

enum class EProgression { Start, Complete, Fail };

// How far players get, and what else they do.
class ProgressAnalytics : public Provided<ProgressAnalytics> {
public:
    virtual ~ProgressAnalytics() = default;
    virtual void Progress(EProgression, const std::string& /*level*/) {} // a play, such as "domino_bowling"
    virtual void Design(const std::string& /*event*/, std::optional<float> /*value*/) {}
};

// What players pay, watch and come back for.
class EventAnalytics : public Provided<EventAnalytics> {
public:
    struct Parameter {
        std::string name;
        double value = 0;
    };
    virtual ~EventAnalytics() = default;
    virtual void SetUserId(const std::string&) {}
    virtual void LogEvent(const std::string& /*event*/, const std::optional<Parameter>& = {}) {}
};

}
