#include "game/social/ClubDraft.h"

#include "common/Find.h"
#include "common/rules/ClubConditions.h"
#include "game/ui/framework/Draft.h"

namespace game {

static std::map<EClubEditUIType, ClubDraft>& ClubDrafts() {
    return Draft<std::map<EClubEditUIType, ClubDraft>>();
}

ClubDraft ClubDraft::Take(EClubEditUIType type, const ClubInfo& club) {
    const bool isNew = type == EClubEditUIType::Create;
    const ClubDraft* kept = FindIn(ClubDrafts(), type);
    if (kept && (isNew || kept->known.clubId == club.clubId)) return *kept;
    return {.known = club, .edited = isNew ? ClubInfo{.conditionNone = true} : club};
}
void ClubDraft::Keep(EClubEditUIType type) const { ClubDrafts()[type] = *this; }
void ClubDraft::Drop(EClubEditUIType type) { ClubDrafts().erase(type); }

// ---- conditions

bool HaveSameConditions(const ClubInfo& a, const ClubInfo& b) {
    return a.conditionNone == b.conditionNone && a.conditionVerify == b.conditionVerify &&
           a.conditionEloScore == b.conditionEloScore;
}

void ClubDraft::NeedACondition() {
    const bool hasNone = !edited.conditionVerify && edited.conditionEloScore == 0;
    if (!edited.conditionNone && hasNone) edited.conditionVerify = true;
}

void ClubDraft::TakeOver(const ClubInfo& now) {
    if (edited.clubIcon == known.clubIcon) edited.clubIcon = now.clubIcon;
    if (HaveSameConditions(edited, known)) {
        edited.conditionNone = now.conditionNone;
        edited.conditionVerify = now.conditionVerify;
        edited.conditionEloScore = now.conditionEloScore;
    }
    known = now;
}

bool ClubDraft::AsksLessThan(const ClubInfo& club) const {
    return AsksFirst(edited) < AsksFirst(club) || LeastRating(edited) < LeastRating(club);
}

}
