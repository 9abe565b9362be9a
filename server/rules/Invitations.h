// Players who bring others into the game.
#pragma once
#include "common/records/InviteRecords.h"
#include "server/store/Visit.h"

namespace game::server {

InviteData InvitationsOf(Visit& visit); // all that the game shows of them, and of gifts

// The host has brought the caller into the game, and is rewarded once the caller gets on. Only the first host
// counts, and nobody is their own.
void NoteHost(Visit& visit, PlayerId host);
// Whether the guest came by the host's code. Links don't count, since anybody could write one.
bool IsInvitedBy(Visit& visit, PlayerId guest, PlayerId host);
// Whether such a guest hasn't brought the host's reward yet. Faster: it mostly needs the host's record alone.
bool IsRewardDueFor(Visit& visit, PlayerId guest, PlayerId host);

}
