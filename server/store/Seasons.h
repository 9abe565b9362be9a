// When seasons have begun on this server.
#pragma once
#include "engine/base/Fields.h"

#include <cstdint>
#include <vector>

namespace game::server {

struct AlikeSeasons { // as long as each other
    int first = 1;
    std::int64_t begins = 0, length = 0; // of the first
    FIELDS(first, begins, length)
};

constexpr std::int64_t kUsualSeason = 28 * 24 * 3600;
constexpr std::int64_t kFirstSeason = 731 * kUsualSeason; // in January 2026

struct Seasons { // kept with nobody's state
    static constexpr const char* kTopic = "seasons";
    std::vector<AlikeSeasons> all; // the latest last
    FIELDS(all)
};

}
