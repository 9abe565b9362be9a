// What the windows of this folder show when nobody has played: in pictures of them, and in tests. Their
// functions Sample and FillSample use it (WindowKinds.h).
#pragma once
#include "common/records/MailRecords.h"
#include "common/records/RankRecords.h"

namespace game {

void FillSampleClub(); // the player's club, with a chat and requests to join
void FillSampleFriends();
std::vector<RankData> SampleRankings();
std::vector<Mail> SampleMails();

}
