// What the tab of clubs shows, one at a time.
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

// Clubs that can be joined: recommended ones, or those of a name.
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
    enum class PullTipState { None, WaitRelease, WaitLoad };

    const OtherClubDetail* Selected() const; // null without any
    void ShowHead(const OtherClubDetail* club);
    void ShowPull(PullTipState state);
    void OnPullEnd();
    void Recommend(std::function<void()> done); // in place of those that are listed
    void OnSearch();
    void OnFound();
    void OnCreateClub();
    void OnJoin();

    int selected = 0; // its id; while it isn't listed, the first one is
    PullTipState pullState = PullTipState::None;
    engine::Handle<engine::Object> pull;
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

// The player's club.
class ClubHomeView final : public BaseView {
public:
    engine::Event<> manages; // the player wants to look after it

    void OnCreate() override;
    void OnUpdate() override;
    void RefreshView() override;
    void Dispose() override { chat->Dispose(); }

private:
    void ShowChest();
    void ShowLatest();
    void CheckChestTime();
    void OnChest();
    void OnChestOpened(const std::vector<BoxItem>& boxes);
    void OnPurchase(EErrorCode code, const std::optional<PurchaseVerifyResponse>& reply);
    void AskAgain(); // how the club is now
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

// What its leaders look after.
class ClubManageView final : public BaseView {
public:
    engine::Event<> leaves;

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
