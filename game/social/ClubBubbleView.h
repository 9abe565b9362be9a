// The bubble that opens beside a member of the player's club when their row is tapped. It has a button for
// each thing that the player may do: with others, as far as their position in the club allows; on their own
// row, to leave.
#pragma once
#include "common/records/ClubRecords.h"
#include "engine/canvas/Button.h"
#include "game/ui/framework/BubblePopupWindow.h"

namespace game {

class ClubBubbleView final : public BubblePopupWindow {
public:
    // Opens beside the row, unless there is nothing that the player may do.
    void RefreshView(const ClubMember& shown, engine::Object& row);

private:
    void ShowButtons();
    void Operate(EClubOperationType operation, const char* done); // `done`: the term of what is told then
    void OnViewPlayer();
    void OnAppoint() { Operate(EClubOperationType::AppointManager, "club_appointment"); }
    void OnDemote() { Operate(EClubOperationType::RemoveManager, "club_dismissal"); }
    void OnTransfer(); // the president chooses a successor
    void OnRemove();
    void OnExit(); // leaves the club; asks before

    ClubMember member;
    Part<engine::Button> view{this, "view", &ClubBubbleView::OnViewPlayer},
        appoint{this, "appoint", &ClubBubbleView::OnAppoint},
        demote{this, "demote", &ClubBubbleView::OnDemote},
        transfer{this, "transfer", &ClubBubbleView::OnTransfer},
        remove{this, "remove", &ClubBubbleView::OnRemove}, exit{this, "exit", &ClubBubbleView::OnExit};
};

}
