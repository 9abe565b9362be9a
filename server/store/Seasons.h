// When the seasons of this server begin. Each start of the server may give them another length, so all that
// have passed are kept, those of the same length as one entry. server/rules/Times.h counts with them.
#pragma once
#include "engine/base/Fields.h"

#include <cstdint>
#include <vector>

namespace game::server {

// Seasons of the same length, one after the other.
struct AlikeSeasons {
    int first = 1;                       // the number of the first
    std::int64_t begins = 0, length = 0; // when that begins, and how long each is: seconds
    FIELDS(first, begins, length)
};

constexpr std::int64_t kUsualSeason = 28 * 24 * 3600;     // seconds
constexpr std::int64_t kFirstSeason = 731 * kUsualSeason; // when season 1 begins, in January 2026

// The record in the database. It belongs to player 0, who is nobody.
struct Seasons {
    static constexpr const char* kTopic = "seasons";
    std::vector<AlikeSeasons> all; // the latest last
    FIELDS(all)
};

}
