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
    void RefreshView(const ClubMember& shown, engine::Object& row); // opens beside the row

private:
    void ShowButtons();
    void OnViewPlayer();
    void OnAppoint();
    void OnDemote();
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
