// The page of clubs for members: who else is in the club, its chest, and the way to its chat.
#pragma once
#include "engine/base/Event.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "game/social/ClubBubbleView.h"
#include "game/social/ClubChatView.h"
#include "game/social/ClubChestView.h"
#include "game/social/ClubHead.h"
#include "game/ui/framework/widgets/ListView.h"
#include "game/ui/framework/widgets/RedDotControl.h"

namespace game {

class ClubHomeView final : public BaseView {
public:
    engine::Event<> manages; // a leader wants to see ClubManageView

    void OnCreate() override;
    void OnUpdate() override;
    void RefreshView() override;
    void Dispose() override { chat->Dispose(); }

private:
    void ShowLatest(); // messages of the chat
    void OnManage() { manages.Raise(); }
    void OnBenefits();
    void OnChat() { chat->ShowChatView(); }

    std::vector<ClubMember> members; // as they are listed
    Part<ClubHead> head{this, "."};
    Part<ClubChestView> chest{this, "chestWell"};
    Part<ListView> list{this, "list"};
    Part<engine::Text> level{this, "level"}, points{this, "points"}, memberCount{this, "memberCount"};
    Part<engine::CanvasGroup> content{this, "content"};
    Part<RedDotControl> requests{this, "requests"};
    Part<> latest{this, "latest"}, silence{this, "silence"};
    Part<ClubBubbleView> bubble{this, "bubble"};
    Part<ClubChatView> chat{this, "chat"};
    Part<engine::Button> manage{this, "manage", &ClubHomeView::OnManage},
        benefits{this, "benefits", &ClubHomeView::OnBenefits},
        openChat{this, "openChat", &ClubHomeView::OnChat};
};

}
