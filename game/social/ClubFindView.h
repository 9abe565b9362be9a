// The page of clubs for players who are in none: a list of clubs that they can join, at first recommended
// ones, then those that they have searched for. The chosen one is shown above the list.
#pragma once
#include "common/records/ClubRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/widgets/BaseView.h"
#include "game/ui/framework/widgets/ListView.h"
#include "game/ui/framework/widgets/UICostButton.h"

namespace game {

class ClubFindView final : public BaseView {
public:
    void OnCreate() override;
    void OnEnable() override {
        selected = 0; // the player may have left that club
        ShowPull(PullTipState::None);
    }
    void OnUpdate() override;
    void RefreshView() override; // with the clubs that ClubManager has

private:
    enum class PullTipState { // the list can be pulled down, for other recommended clubs
        None,
        WaitRelease, // it is pulled far enough, and the finger is still down
        WaitLoad,    // the clubs are on their way: until any answer, or until the page opens anew
    };

    void Select(int clubId);
    const OtherClubDetail* Selected() const; // null while there are no clubs
    void ShowHead(const OtherClubDetail* club);
    void ShowPull(PullTipState state);
    void OnPullEnd();
    void Recommend(std::function<void()> done); // asks for other clubs in place of those that are listed
    void OnSearch();
    void OnFound();
    void OnCreateClub();
    void OnJoin();

    std::vector<OtherClubDetail> clubs; // as they are listed
    int selected = 0; // the id of the chosen club; while that isn't listed, the first one is chosen
    PullTipState pullState = PullTipState::None;
    engine::Handle<engine::Object> pull; // what is seen above the list when it is pulled
    Part<ListView> list{this, "list"};
    Part<engine::ScrollView> scroll{this, "list"};
    Part<engine::Image> emblem{this, "emblem"};
    Part<engine::Text> name{this, "name"}, president{this, "president"}, introduction{this, "introduction"},
        chestText{this, "chestText"}, emptyText{this, "emptyText"};
    Part<> leader{this, "leader"}, empty{this, "empty"};
    Part<engine::InputField> search{this, "search"};
    Part<UICostButton> create{this, "create"};
    Part<engine::Button> join{this, "join", &ClubFindView::OnJoin},
        find{this, "find", &ClubFindView::OnSearch};
};

}
