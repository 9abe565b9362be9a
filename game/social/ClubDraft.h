// What a player has begun to write about a club: a new one, or a change to their own. ClubManagerWnd is its
// form.
#pragma once
#include "common/records/ClubRecords.h"
#include "game/social/ClubWindowData.h"

namespace game {

struct ClubDraft {
    ClubInfo known;  // the club as it was when the player last saw it
    ClubInfo edited; // as the player wants it

    // The one that was kept for this kind of change or, if it was about another club, a new one.
    static ClubDraft Take(EClubEditUIType type, const ClubInfo& club);
    void Keep(EClubEditUIType type) const;
    static void Drop(EClubEditUIType type);

    void NeedACondition();              // a club that isn't open for everybody has at least one
    void TakeOver(const ClubInfo& now); // emblem and conditions, unless the player has changed them
    bool AsksLessThan(const ClubInfo& club) const; // of new members
};

bool HaveSameConditions(const ClubInfo& a, const ClubInfo& b);

}
