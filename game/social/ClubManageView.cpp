#include "game/api/ClubRoutes.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/ClubActions.h"
#include "game/social/ClubPages.h"
#include "game/social/ClubRows.h"
#include "game/social/ClubWindowData.h"
#include "game/ui/framework/UIManager.h"

namespace game {

REGISTER_COMPONENT(ClubManageView)

namespace {

// What the club asks of new members.
std::string ConditionText(const ClubInfo& club) {
    if (club.conditionNone) return LocalizeKey::Get("club_no_restrictions");
    std::string text = club.conditionVerify ? LocalizeKey::Get("club_verifiction") : "";
    if (club.conditionEloScore > 0) text += (text.empty() ? "" : "  ") + RatingText(club.conditionEloScore);
    return text;
}

}

void ClubManageView::OnCreate() {
    list->AddKind<ClubApplyItem>(
        "Cell/ClubRequest",
        [](auto& row, int index) { row.RefreshItem(Clubs().CurClubInfo->applyList[std::size_t(index)]); },
        [this](auto& row, EClubOperationType answer) { Answer(row.ApplyInfo(), answer); });
}

void ClubManageView::RefreshView() {
    if (!Clubs().CurClubInfo) return;
    const ClubDetail& club = *Clubs().CurClubInfo;
    ShowClubHead(club, *emblem, *name, *president, *notice);
    condition->SetText(ConditionText(club));
    const int waiting = club.conditionVerify ? int(club.applyList.size()) : 0;
    list->Show(waiting, ListView::Place::Kept);
    empty->Owner().SetActive(waiting == 0);
    empty->SetText(LocalizeKey::Get(club.conditionVerify ? "club_no_verification" : "club_verification_off"));
}

void ClubManageView::Answer(const ClubApply& apply, EClubOperationType answer) {
    RequestFor(
        *this,
        [id = apply.userId, answer](auto reply) {
            return NetworkManager::ClubOperationRequest(id, answer, std::move(reply));
        },
        [] { TipTerm("club_operation_success"); }, {.isVital = false});
}

void ClubManageView::OnEdit() {
    UIManager::Instance().ShowPopupWindow(EWindow::ClubManagerWnd, ShowOption::Data(EClubEditUIType::Edit));
}

}
