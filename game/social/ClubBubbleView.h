// What can be done with the member whose row was tapped.
#pragma once
#include "common/records/ClubRecords.h"
#include "engine/canvas/Button.h"
#include "game/ui/framework/BubblePopupWindow.h"

namespace game {

class ClubBubbleView final : public BubblePopupWindow {
public:
    void RefreshView(const ClubMember& shown, engine::Object& row); // and opens beside the row

private:
    void ShowButtons();
    void Operate(EClubOperationType operation, const char* done);
    void OnViewPlayer();
    void OnAppoint() { Operate(EClubOperationType::AppointManager, "club_appointment"); }
    void OnDemote() { Operate(EClubOperationType::RemoveManager, "club_dismissal"); }
    void OnTransfer();
    void OnRemove();
    void OnExit();

    ClubMember member;
    Part<engine::Button> view{this, "view", &ClubBubbleView::OnViewPlayer},
        appoint{this, "appoint", &ClubBubbleView::OnAppoint},
        demote{this, "demote", &ClubBubbleView::OnDemote},
        transfer{this, "transfer", &ClubBubbleView::OnTransfer},
        remove{this, "remove", &ClubBubbleView::OnRemove}, exit{this, "exit", &ClubBubbleView::OnExit};
};

}
