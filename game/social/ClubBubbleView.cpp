/*
 * Decides which actions the player has on a tapped member and sends the chosen one. RefreshView
 * copies the member, sets the buttons and places the bubble; each handler then works from that
 * copy. Appointing, demoting and removing go through Operate, while leaving has its own request.
 * Removing and leaving ask for confirmation first.
 */
#include "game/social/ClubBubbleView.h"

#include "engine/text/Markup.h"
#include "game/api/ClubRoutes.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/ClubWindowData.h"
#include "game/social/PageRequests.h"
#include "game/social/RowBubble.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/PlayerName.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/ProfileWindowData.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ClubBubbleView)

// `done`: the term of what the player is told then.
static void Operate(const std::string& userId, EClubOperationType operation, const char* done) {
    // The callbacks hold only values and no bubble, so the tip can still appear after the bubble
    // has hidden. `done` is kept as a bare pointer until the answer comes, so pass a string
    // literal.
    RequestAnyway(
        [userId, operation](auto reply) {
            return NetworkManager::ClubOperationRequest(userId, operation, std::move(reply));
        },
        [done] { TipTerm(done); }, {.isVital = false});
}

void ClubBubbleView::RefreshView(const ClubMember& shown, Object& row) {
    // The copy must be made first, as ShowButtons and later the tap handlers read it.
    member = shown;
    ShowButtons();
    ShowBesideRow(*this, row);
}

void ClubBubbleView::ShowButtons() {
    using enum EClubPosition;
    const ClubMember* me = Clubs().GetCurMember();
    // If the player isn't found among the members, they count as None and as nobody's superior, so
    // only the profile button is shown.
    const EClubPosition mine = me ? me->position : None;
    const bool isMe = me && me->userId == member.userId;
    // A president can't leave the others without one.
    const bool handsOver = isMe && mine == Preside && !Clubs().GetOtherMembers().empty();
    static_assert(None < Manager && Manager < Preside);
    // Compares positions by their order in the enum, which the assertion above holds fixed. A
    // manager may remove a plain member but not another manager; a president sees remove and
    // demote on a manager, remove and appoint on a plain member.
    const bool isAbove = !isMe && mine > member.position;
    const auto show = [](auto& button, bool isSeen) { button->Owner().SetActive(isSeen); };
    show(view, !isMe);
    show(transfer, handsOver);
    show(exit, isMe && !handsOver);
    show(remove, isAbove);
    show(appoint, isAbove && mine == Preside && member.position == None);
    show(demote, isAbove && mine == Preside && member.position == Manager);
}

void ClubBubbleView::OnViewPlayer() { ShowProfile(member.userId); }
void ClubBubbleView::OnTransfer() { UIManager::Instance().ShowPopupWindow(EWindow::ClubTransferWnd); }

void ClubBubbleView::OnAppoint() {
    Operate(member.userId, EClubOperationType::AppointManager, "club_appointment");
}
void ClubBubbleView::OnDemote() {
    Operate(member.userId, EClubOperationType::RemoveManager, "club_dismissal");
}
void ClubBubbleView::OnRemove() {
    // Takes the id now, because `member` may be replaced by another row's before the player
    // confirms.
    const auto dismiss = [id = member.userId] {
        Operate(id, EClubOperationType::DismissMember, "club_kick_out");
    };
    UIManager::Instance().Confirm(LocalizeKey::Format("club_kick_out_hint", EscapeMarkup(PlayerName(member))),
                                  LocalizeKey::yes(), LocalizeKey::no(), Guarded(this, dismiss));
}

void ClubBubbleView::OnExit() {
    // Rounds up to whole hours: 3600 gives 1, 3601 gives 2, and 0 stays 0.
    const int hours = (ClubConfig().exitClubCD + 3599) / 3600; // until the player may join again, rounded up
    const bool isAlone = Clubs().GetOtherMembers().empty();    // then the club ends
    const auto quit = [] {
        RequestAnyway([](auto reply) { return NetworkManager::QuitClubRequest(std::move(reply)); },
                      [] { TipTerm("club_quit"); }, {.isVital = false});
    };
    // `isAlone` picks the question and is kept with it. If somebody joins while a lone player is
    // being asked, or the last other member goes, the comparison in isOver turns true and the
    // question no longer holds.
    UIManager::Instance().ShowMessage(
        {.isFinal = true,
         .content = isAlone ? LocalizeKey::Format("club_end_hint",
                                                  GameUtil::FormatCurrency(ClubConfig().createClub), hours)
                            : LocalizeKey::Format("club_quit_hint", hours),
         .okString = LocalizeKey::yes(),
         .noString = LocalizeKey::no(),
         .okHandler = quit,
         // What was asked isn't so any more.
         .isOver = [isAlone] { return Clubs().GetOtherMembers().empty() != isAlone; }});
}

}
