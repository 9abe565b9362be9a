// The rows of FriendView, and the bubble that a tap on a friend's row opens. ListView sets `tell` before a
// row can be pressed.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/canvas/Button.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

namespace game {

// For the button "Add friend": once the player has been asked, it says so and can't be pressed.
void ShowWhetherAsked(engine::Button& add, const std::string& userId);

// What all rows have in common: a player, with their name, picture and number.
class PlayerItemView : public View {
public:
    void SetData(const PlayerInfo& player);
    const PlayerInfo& Shown() const { return player; }
    const std::string& About() const { return player.userId; } // see ListView

protected:
    virtual void Refresh() {}                      // shows the rest of the row
    void ShowOutsideName(const std::string& name); // of the player's social network

private:
    PlayerInfo player;
    Part<PlayerBadge> badge{this, "player"};
};

enum class FriendAction { Menu, Give, Receive }; // the last two are gifts

// A friend, with buttons for a challenge and for gifts.
class FriendInfoItemView final : public PlayerItemView {
public:
    std::function<void(FriendAction action)> tell;

private:
    void Refresh() override;
    void OnClickItem() { tell(FriendAction::Menu); }
    void OnChallenge();
    void OnGive() { tell(FriendAction::Give); }
    void OnReceive() { tell(FriendAction::Receive); }

    Part<engine::Text> id{this, "player/id"};
    Part<engine::Button> item{this, ".", &FriendInfoItemView::OnClickItem},
        challenge{this, "challenge", &FriendInfoItemView::OnChallenge},
        give{this, "give", &FriendInfoItemView::OnGive},
        receive{this, "receive", &FriendInfoItemView::OnReceive};
};

// What can be done with the friend whose row was tapped.
class FriendOpBubblePopup final : public BubblePopupWindow {
public:
    void SetData(const PlayerInfo& player) { friendInfo = player; }

private:
    void OnViewPlayer();
    void OnChallengePlayer();
    void OnRemovePlayer();

    PlayerInfo friendInfo;
    Part<engine::Button> view{this, "view", &FriendOpBubblePopup::OnViewPlayer},
        challenge{this, "challenge", &FriendOpBubblePopup::OnChallengePlayer},
        remove{this, "remove", &FriendOpBubblePopup::OnRemovePlayer};
};

// Somebody who asks to become a friend.
class RequestFriendItemView final : public PlayerItemView {
private:
    void OnClickItem();
    void OnAccept();
    void OnRefuse();

    Part<engine::Button> item{this, ".", &RequestFriendItemView::OnClickItem},
        accept{this, "accept", &RequestFriendItemView::OnAccept},
        refuse{this, "refuse", &RequestFriendItemView::OnRefuse};
};

class SearchFriendItemView final : public PlayerItemView {
private:
    void Refresh() override;
    void AskForName();
    void OnClickItem();
    void OnAddFriend();

    Part<engine::Button> item{this, ".", &SearchFriendItemView::OnClickItem},
        add{this, "add", &SearchFriendItemView::OnAddFriend};
    Part<> friendSign{this, "friend"};
};

}
