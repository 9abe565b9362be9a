// The kinds of rewards on the season pass, and how two of them are compared.
#pragma once
#include "common/records/SeasonPassRecords.h"

namespace game {

// Saved and sent as TokenAwardData::awardType: the numbers stay.
enum class TokenAwardType { Free, Buy, Box }; // for everybody; for buyers; the chest after the last level

inline bool operator==(const TokenAwardData& a, const TokenAwardData& b) {
    return a.awardType == b.awardType && a.id == b.id;
}

}
