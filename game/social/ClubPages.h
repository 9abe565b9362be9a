// The three pages of the tab of clubs. ClubView shows one of them at a time, the last two only while the
// player is in a club (Clubs().CurClubInfo). Each is defined in a .cpp of its own name.
#pragma once
#include "common/records/ClubRecords.h"
#include "engine/base/Event.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Text.h"
#include "game/social/ClubBubbleView.h"
#include "game/social/ClubChatView.h"
#include "game/ui/framework/widgets/BaseView.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/ListView.h"
#include "game/ui/framework/widgets/RedDotControl.h"
#include "game/ui/framework/widgets/UICostButton.h"

namespace game {

struct PurchaseVerifyResponse;

// For players without a club: a list of clubs that they can join, at first recommended ones, then those that
// they have searched for. The chosen one is shown above the list.
class ClubFindView final : public BaseView {
public:
    void OnCreate() override;
    void OnEnable() override {
        selected = 0; // the player may have left that club
        ShowPull(PullTipState::None);
    }
    void OnUpdate() override;
    void RefreshView() override;

private:
    enum class PullTipState { // the list can be pulled down, for other recommended clubs
        None,
        WaitRelease, // it is pulled far enough, and the finger is still down
        WaitLoad,    // the clubs are on their way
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

// The player's club: its members, its chest, and the way to its chat.
class ClubHomeView final : public BaseView {
public:
    engine::Event<> manages; // a leader wants to see ClubManageView

    void OnCreate() override;
    void OnUpdate() override;
    void RefreshView() override;
    void Dispose() override { chat->Dispose(); }

private:
    void ShowChest();
    void ShowLatest(); // messages of the chat
    void CheckChestTime();
    void OnChest(); // opens it, or buys it
    void OnChestOpened(const std::vector<BoxItem>& boxes);
    void OnPurchase(EErrorCode code, const std::optional<PurchaseVerifyResponse>& reply);
    void AskAgain(); // the server, how the club is now
    void OnManage() { manages.Raise(); }
    void OnBenefits();
    void OnChat() { chat->ShowChatView(); }

    bool isAsking = false;
    double asksAgainAt = 0; // on the real-time clock
    Part<ListView> list{this, "list"};
    Part<engine::Image> emblem{this, "emblem"}, chest{this, "chest"};
    Part<engine::Text> name{this, "name"}, president{this, "president"}, notice{this, "notice"},
        level{this, "level"}, points{this, "points"}, memberCount{this, "memberCount"},
        chests{this, "chests"}, chestText{this, "chestText"}, openText{this, "openChest/label"};
    Part<engine::CanvasGroup> content{this, "content"};
    Part<CountdownLabel> time{this, "time"};
    Part<RedDotControl> requests{this, "requests"}, freeDot{this, "freeDot"};
    Part<> latest{this, "latest"}, silence{this, "silence"}, chestWell{this, "chestWell"};
    Part<ClubBubbleView> bubble{this, "bubble"};
    Part<ClubChatView> chat{this, "chat"};
    Part<engine::Button> manage{this, "manage", &ClubHomeView::OnManage},
        openChest{this, "openChest", &ClubHomeView::OnChest},
        benefits{this, "benefits", &ClubHomeView::OnBenefits},
        openChat{this, "openChat", &ClubHomeView::OnChat};
};

// For the club's leaders: who would like to join, and the way to ClubManagerWnd, where they edit the club.
class ClubManageView final : public BaseView {
public:
    engine::Event<> leaves; // back to ClubHomeView

    void OnCreate() override;
    void RefreshView() override;

private:
    void Answer(const ClubApply& apply, EClubOperationType answer);
    void OnBack() { leaves.Raise(); }
    void OnEdit();

    Part<ListView> list{this, "list"};
    Part<engine::Image> emblem{this, "emblem"};
    Part<engine::Text> name{this, "name"}, president{this, "president"}, notice{this, "notice"},
        condition{this, "condition"}, empty{this, "empty"};
    Part<engine::Button> back{this, "back", &ClubManageView::OnBack},
        edit{this, "edit", &ClubManageView::OnEdit};
};

}
