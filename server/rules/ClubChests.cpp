// Clubs' chests, see Clubs.h. Members have a free one a day, and one for each gold chest that others buy.
#include "common/rules/ClubConditions.h"
#include "server/rules/Belongings.h"
#include "server/rules/Chests.h"
#include "server/rules/ClubChat.h"
#include "server/rules/ClubPoints.h"
#include "server/rules/Times.h"

namespace game::server {

int FreeChestWait(Visit& visit) {
    return visit.Mine<Membership>().freeChestDay == Today(visit) ? int(DayLeft(visit)) : 0;
}

// Takes one of the caller's chests: today's free one, or one that another member has shared. False: there is
// none.
static bool TakeClubChest(Visit& visit, bool isFree) {
    Membership& mine = visit.Mine<Membership>();
    if (isFree) {
        if (FreeChestWait(visit) > 0) return false;
        mine.freeChestDay = Today(visit);
        return true;
    }
    if (mine.sharedChests <= 0) return false;
    mine.sharedChests--;
    Earn(visit, visit.me, kSharedChestPoints);
    return true;
}

ServerMsg<OpenClubFreeBoxResponse> OpenClubChest(Visit& visit, const OpenClubFreeBoxRequest& request) {
    if (!ClubOf(visit, visit.me)) return {EErrorCode::ClubPlayerNoJoin};
    OpenClubFreeBoxResponse reply;
    const bool isTaken = TakeClubChest(visit, request.isFree);
    if (isTaken) {
        const int chest = ClubRules(visit).clubChest;
        reply.chestRewardItems = {{chest, OpenChest(visit, chest)}};
    }
    reply.coolDown = FreeChestWait(visit);
    reply.freeBoxCount = reply.coolDown == 0 ? 1 : 0;
    reply.inviteBoxCount = visit.Mine<Membership>().sharedChests;
    return {isTaken ? EErrorCode::None : EErrorCode::ClubBoxNotOpen, std::move(reply)};
}

void ShareChest(Visit& visit) {
    constexpr int kMostWaiting = 20;
    Club* club = ClubOf(visit, visit.me);
    if (!club) return; // they have left since they paid
    visit.Mine<Membership>().goldChestDay = Today(visit);
    Earn(visit, visit.me, kGoldChestPoints);
    for (const ClubSeat& seat : club->members) {
        int& waiting = visit.Of<Membership>(seat.player).sharedChests;
        if (seat.player != visit.me) waiting = std::min(waiting + 1, kMostWaiting);
    }
    const PlayerInfo info = InfoOf(visit, visit.me);
    Say(visit, visit.Mine<Membership>().club,
        {.playerInfo = info,
         .type = EChatMsgType::ShareBox,
         .shareBoxUser = ChatMsgShareBox{int(visit.me), info.GetDisplayName()}});
}

}
