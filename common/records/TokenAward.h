// Whose reward of the season pass it is.
#pragma once
#include "common/records/SeasonPassRecords.h"

namespace game {

enum class TokenAwardType { Free, Buy, Box }; // for everybody, for buyers, at the end of all levels

inline bool operator==(const TokenAwardData& a, const TokenAwardData& b) {
    return a.awardType == b.awardType && a.id == b.id;
}

}
