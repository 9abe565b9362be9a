#include "game/social/ClubManageView.h"

#include "game/api/ClubRoutes.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/ClubRows.h"
#include "game/social/ClubWindowData.h"
#include "game/social/PageRequests.h"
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
        "Cell/ClubRequest", [this](auto& row, int index) { row.RefreshItem(requests[std::size_t(index)]); },
        [this](auto& row, EClubOperationType answer) { Answer(row.ApplyInfo().userId, answer); });
}

void ClubManageView::RefreshView() {
    if (!Clubs().CurClubInfo) return;
    const ClubDetail& club = *Clubs().CurClubInfo;
    head->Show();
    condition->SetText(ConditionText(club));
    requests = club.conditionVerify ? club.applyList : std::vector<ClubApply>();
    list->Show(int(requests.size()), ListView::Place::Kept);
    empty->Owner().SetActive(requests.empty());
    empty->SetText(LocalizeKey::Get(club.conditionVerify ? "club_no_verification" : "club_verification_off"));
}

void ClubManageView::Answer(const std::string& userId, EClubOperationType answer) {
    RequestFor(
        *this,
        [userId, answer](auto reply) {
            return NetworkManager::ClubOperationRequest(userId, answer, std::move(reply));
        },
        [] { TipTerm("club_operation_success"); }, {.isVital = false});
}

void ClubManageView::OnEdit() {
    UIManager::Instance().ShowPopupWindow(EWindow::ClubManagerWnd, ShowOption::Data(EClubEditUIType::Edit));
}

}
