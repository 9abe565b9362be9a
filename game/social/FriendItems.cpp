/*
 * Fills rows that show a player, and passes their buttons on to the shared friend actions. SetData
 * stores the player, updates the badge and then calls Refresh, in which a kind of row sets its own
 * parts. A search result may also ask Facebook for a name, which arrives later and changes only
 * the badge. The bubble with actions for a friend works on its own friendInfo instead.
 */
#include "game/social/FriendItems.h"

#include "engine/text/Markup.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/managers/FacebookHelper.h"
#include "game/data/managers/InviteManager.h"
#include "game/ui/actions/FriendActions.h"
#include "game/ui/framework/PlayerName.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/ProfileWindowData.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(FriendInfoItemView)
REGISTER_COMPONENT(FriendOpBubblePopup)
REGISTER_COMPONENT(RequestFriendItemView)
REGISTER_COMPONENT(SearchFriendItemView)

void PlayerItemView::SetData(const PlayerInfo& shown) {
    player = shown;
    badge->SetPlayer(player);
    badge->SetId(player.userId);
    Refresh();
}

void PlayerItemView::ShowOutsideName(const std::string& name) {
    // Refresh is left out on purpose: for a search result it would ask for the name again, and
    // each reply would lead to another request.
    player.facebookName = name;
    badge->SetPlayer(player);
}

// ---- friends

void FriendInfoItemView::Refresh() {
    id->SetText("ID: " + Shown().userId);
    const InviteManager& gifts = *Module<InviteManager>::Instance(); // also knows of friends' gifts
    // The two directions are independent: giving is possible until this friend has had a present,
    // receiving only while one from them waits.
    give->SetInteractable(!gifts.HasPresented(Shown().userId));
    receive->SetInteractable(gifts.HasReceiveAward(Shown().userId, InviteManager::kWaits));
}

void FriendInfoItemView::OnChallenge() { ChallengeFriend(Shown()); }

void FriendOpBubblePopup::OnViewPlayer() { ShowProfile(friendInfo.userId); }
void FriendOpBubblePopup::OnChallengePlayer() { ChallengeFriend(friendInfo); }
void FriendOpBubblePopup::OnRemovePlayer() {
    // The name is escaped because the player's own characters could otherwise be read as markup.
    // The id is copied, so that the answer still concerns the friend who was named, whatever
    // friendInfo holds by then.
    UIManager::Instance().Confirm(LocalizeKey::Format("unfriend_tip", EscapeMarkup(PlayerName(friendInfo))),
                                  LocalizeKey::yes(), LocalizeKey::no(),
                                  [id = friendInfo.userId] { OperateFriend(FriendOperation::Delete, id); });
}

// ---- others

void RequestFriendItemView::OnClickItem() { ShowProfile(Shown().userId); }
void RequestFriendItemView::OnAccept() {
    OperateFriend(FriendOperation::AcceptFriendRequest, Shown().userId);
}
void RequestFriendItemView::OnRefuse() {
    OperateFriend(FriendOperation::RefuseFriendRequest, Shown().userId);
}

void ShowWhetherAsked(Button& add, const std::string& userId) {
    // The label follows the button: whoever can't be asked gets the disabled button with
    // "friend_asked".
    add.SetInteractable(Friends().CanAsk(userId));
    NeedInside<engine::Text>(add.Owner(), true).SetKey(add.IsInteractable() ? "add_friend" : "friend_asked");
}

void SearchFriendItemView::Refresh() {
    const bool isFriend = Friends().IsFriend(Shown().userId);
    add->Owner().SetActive(!isFriend);
    ShowWhetherAsked(*add, Shown().userId);
    friendSign->SetActive(isFriend);
    // Only players with a Facebook id have a name to look up; the others keep what the badge
    // shows.
    if (!Shown().facebookId.empty()) AskForName();
}

// The social network knows the name by which the player's friends know them.
void SearchFriendItemView::AskForName() {
    // The row may show somebody else by the time the name arrives. If A was asked for and the row
    // now holds B, the ids differ and the name is dropped. An empty name changes nothing either.
    const auto show = [this, id = Shown().facebookId](const std::string& name) {
        if (!name.empty() && Shown().facebookId == id) ShowOutsideName(name);
    };
    FacebookHelper::GetFacebookNamePicture(Shown().facebookId, Guarded(this, show), {});
}
void SearchFriendItemView::OnClickItem() { ShowProfile(Shown().userId); }
void SearchFriendItemView::OnAddFriend() { OperateFriend(FriendOperation::AddFriend, Shown().userId); }

}
