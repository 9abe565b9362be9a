// Parts of the replies to sign-in and heartbeat, for features that also have routes of their own.
#pragma once
#include "common/records/ChallengeRecords.h"
#include "common/records/LoginRecords.h"
#include "server/store/Visit.h"

namespace game::server {

void BindToDevice(Visit& visit, PlayerId player, const std::string& deviceId); // from now on nobody else

ShopInfoResponse ShopOf(Visit& visit);
// Mask of survey questions not to ask. At most one is asked a day, and of new players only the one about the
// lessons.
int ClosedQuestions(Visit& visit);

TokenInfo SeasonPassOf(Visit& visit);
void BuySeasonPass(Visit& visit); // of this season, or the next one that isn't paid for
// Gives uncollected rewards of earlier seasons, and tells the player by mail.
void GiveRestOfSeasonPass(Visit& visit);

ServerActivityData ActivitiesOf(Visit& visit);
std::int64_t WonInBets(Visit& visit);
InviteData InvitationsOf(Visit& visit);
std::string WaitingGifts(Visit& visit); // from whom
// Whoever has brought the player into the game is rewarded later on. Only the first one counts. False:
// nothing has changed.
bool NoteHost(Visit& visit, PlayerId host);
bool IsInvitedBy(Visit& visit, PlayerId guest, PlayerId host); // who has given them the own code
// The same until that is rewarded; fast for many guests of one host.
bool HasInvited(Visit& visit, PlayerId host, PlayerId guest);
std::vector<ChallengerInfo> ChallengersOf(Visit& visit,
                                          ChallengeType type); // whose challenges are still open

}
