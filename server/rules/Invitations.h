// Players who bring others into the game.
#pragma once
#include "common/records/InviteRecords.h"
#include "server/store/Visit.h"

namespace game::server {

InviteData InvitationsOf(Visit& visit); // all that the game shows of them, and of gifts

// The host has brought the caller into the game, and is rewarded once the caller gets on. Only the first one
// counts. False: nothing has changed.
bool NoteHost(Visit& visit, PlayerId host);
// Whether the host has told the guest the own code. Links don't count, since anybody could write one.
bool IsInvitedBy(Visit& visit, PlayerId guest, PlayerId host);
// The same until the host has been rewarded for the guest. Fast for many guests of one host.
bool HasInvited(Visit& visit, PlayerId host, PlayerId guest);

}
