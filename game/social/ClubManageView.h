// The page of clubs for a club's leaders: who would like to join, and the way to ClubManagerWnd, where they
// edit the club.
#pragma once
#include "common/records/ClubRecords.h"
#include "engine/base/Event.h"
#include "engine/canvas/Button.h"
#include "game/social/ClubHead.h"
#include "game/ui/framework/widgets/BaseView.h"
#include "game/ui/framework/widgets/ListView.h"

namespace game {

class ClubManageView final : public BaseView {
public:
    engine::Event<> leaves; // back to ClubHomeView

    void OnCreate() override;
    void RefreshView() override;

private:
    void Answer(const std::string& userId, EClubOperationType answer);
    void OnBack() { leaves.Raise(); }
    void OnEdit();

    std::vector<ClubApply> requests; // as they are listed
    Part<ClubHead> head{this, "."};
    Part<ListView> list{this, "list"};
    Part<engine::Text> condition{this, "condition"}, empty{this, "empty"};
    Part<engine::Button> back{this, "back", &ClubManageView::OnBack},
        edit{this, "edit", &ClubManageView::OnEdit};
};

}
