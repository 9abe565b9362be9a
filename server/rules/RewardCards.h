// After a won match, cards lie before the winner. One of the first row is free, unless a gold card was turned
// before. These are the second row, and cost money or a video.
#pragma once
#include "common/records/MatchFrames.h"
#include "common/tables/MatchTables.h"
#include "server/store/Visit.h"

namespace game::server {

// The player's latest match, and what has become of its cards.
struct LastMatch {
    static constexpr const char* kTopic = "last match";
    std::string id;
    MatchResultResponseData result;
    int opened = 0;               // how many cards, of both rows; the next gold card's price depends on it
    int goldOpened = 0;           // which gold cards, as a mask
    int goldGiven = 0;            // which prizes lay under these, as a mask
    std::optional<int> luckyCash; // that was offered for a video; 0: none, or taken
    std::int64_t day = 0;         // on which it ended
    FIELDS(id, result, opened, goldOpened, goldGiven, luckyCash, day)
};

std::vector<Item> DealCards(Visit& visit, const SceneConfigData& hall); // what lies under them
void DescribeCards(Visit& visit, MatchResultResponseData& result);      // sets how many can be turned today
// Turns those cards that the last victory has brought for free, if the player went on without them.
void OpenLeftCards(Visit& visit);

}
