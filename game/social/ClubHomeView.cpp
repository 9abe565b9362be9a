#include "game/social/ClubHomeView.h"

#include "game/core/util/LocalizeKey.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/ClubRows.h"
#include "game/ui/actions/FriendActions.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ClubHomeView)

static PlayerInfo PlayerOf(const ClubMember& member) {
    return {.name = member.name,
            .userId = member.userId,
            .facebookId = member.facebookId,
            .nationId = member.nationId,
            .eloScore = member.eloScore,
            .avatarId = member.avatarId,
            .avatarUrl = member.avatarUrl};
}

void ClubHomeView::OnCreate() {
    list->AddKind<ClubMemberItem>(
        "Cell/ClubMember", [this](auto& row, int index) { row.RefreshItem(members[std::size_t(index)]); },
        [this](auto& row, MemberAction action) {
            if (action == MemberAction::Challenge) return ChallengeClubMember(PlayerOf(row.Member()));
            bubble->RefreshView(row.Member(), row.Owner());
        });
}

void ClubHomeView::RefreshView() {
    if (!Clubs().CurClubInfo) return;
    const ClubDetail& club = *Clubs().CurClubInfo;
    head->Show();
    manage->Owner().SetActive(Clubs().CanManage());
    requests->ShowCount(club.conditionVerify ? int(club.applyList.size()) : 0);
    level->SetText(GameUtil::GetLevelString(club.buffLevel));
    points->SetText(GameUtil::FormatCurrency(club.clubIntegral));
    memberCount->SetText(LocalizeKey::Format("club_member_count", club.membersCount, club.maxMembers));
    members = club.membersList;
    list->Show(int(members.size()), ListView::Place::Kept);
    chest->Show(club);
    ShowLatest();
    chat->RefreshView();
}

void ClubHomeView::ShowLatest() {
    const auto& messages = Clubs().ChatStack;
    const auto& lines = latest->Children();
    silence->SetActive(messages.empty());
    for (std::size_t i = 0; i < lines.size(); i++) {
        const std::size_t back = lines.size() - i; // the newest is the last one
        lines[i]->SetActive(back <= messages.size());
        if (back <= messages.size())
            lines[i]->Need<ClubChatItem>().RefreshItem(messages[messages.size() - back]);
    }
}

void ClubHomeView::OnUpdate() {
    // As the chat fades in, the page below fades out.
    content->alpha = chat->IsActive() ? 1 - CanvasGroup::Of(chat->Owner()).alpha : 1;
    content->interactable = !chat->IsActive();
}

void ClubHomeView::OnBenefits() { UIManager::Instance().ShowPopupWindow(EWindow::ClubBuffWnd); }

}
