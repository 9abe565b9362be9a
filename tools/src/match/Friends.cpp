#include "tools/src/match/Friends.h"

#include "engine/base/Text.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Input.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/ClubRows.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/match/Results.h"
#include "tools/src/match/Touches.h"

using namespace engine;
using namespace game;

namespace {

constexpr float kPatience = 60; // seconds for all that the other player has to do first

// The players take turns: the first one sets Asked and Withdrawn, the second one what comes after them:
// Friends, Challenged once the first challenge is there, and Friends again.
bool WaitFor(Stage& stage, const SharedTable& table, SharedTable::Friendship state) {
    return stage.RunUntil([&] { return table.friendship == state; }, kPatience);
}

// ---- the first player

bool AskForFriendship(Stage& stage, int player) {
    OpenFriends(stage);
    stage.TakePicture("no-friends");
    if (!Press(stage, "search")) return false;
    Input::Type(std::to_string(player));
    if (!Press(stage, "find") || !stage.RunUntil([] { return FindControl("add"); }, 5)) return false;
    stage.TakePicture("found");
    if (!Press(stage, "add")) return false;
    const auto hasClosed = [] { return !FindControl("closeResults"); }; // by itself
    return stage.RunUntil(hasClosed, 3) || Press(stage, "closeResults") || hasClosed();
}

bool ChallengeAndWithdraw(Stage& stage, const SharedTable& table) {
    return Press(stage, "challenge") && WaitFor(stage, table, SharedTable::Challenged) &&
           Press(stage, "cancel") && stage.RunUntil([] { return !FindControl("cancel"); }, 10);
}

bool AskAndChallenge(Stage& stage, SharedTable& table) {
    if (!AskForFriendship(stage, table.games[1].player)) return false;
    table.friendship = SharedTable::Asked;
    if (!WaitFor(stage, table, SharedTable::Friends)) return false;
    OpenPage(stage, ELobbyPage::Equip); // and back, so that the list is read anew
    OpenFriends(stage);
    stage.TakePicture("friends");
    if (!ChallengeAndWithdraw(stage, table)) return false;
    table.friendship = SharedTable::Withdrawn;
    return WaitFor(stage, table, SharedTable::Friends) && Press(stage, "challenge");
}

// ---- the second player

bool AcceptFriendship(Stage& stage) {
    OpenFriends(stage);
    stage.TakePicture("request");
    if (!Press(stage, "accept") || !stage.RunUntil([] { return !FindControl("accept"); }, 10)) return false;
    stage.TakePicture("friends");
    return true;
}

// Accepts a challenge that was withdrawn, and reads so. The game may have heard of it before: then the
// challenge has gone by itself.
bool AcceptInVain(Stage& stage) {
    const bool hasGone = !FindControl("accept");
    if (!hasGone && !Press(stage, "accept")) return false;
    const Object& tip = *UIManager::Instance().Owner().Find("tip"); // always there
    const auto isTold = [&] {
        const Text* words = tip.IsActive() ? tip.GetInChildren<Text>() : nullptr;
        return words && words->Shown().ends_with(LocalizeKey::Format("friend_cancel_challenge", ""));
    };
    const bool hasHeard = hasGone || stage.RunUntil(isTold, 5);
    stage.TakePicture("withdrawn");
    return hasHeard;
}

// Waits for one first.
bool AcceptChallenge(Stage& stage) {
    if (!stage.RunUntil([] { return FindControl("accept"); }, kPatience)) return false;
    stage.TakePictureAfter(1, "challenged");
    return Press(stage, "accept");
}

bool AcceptBoth(Stage& stage, SharedTable& table) {
    if (!WaitFor(stage, table, SharedTable::Asked) || !AcceptFriendship(stage)) return false;
    table.friendship = SharedTable::Friends;
    if (!stage.RunUntil([] { return FindControl("accept"); }, kPatience)) return false;
    table.friendship = SharedTable::Challenged;
    if (!WaitFor(stage, table, SharedTable::Withdrawn) || !AcceptInVain(stage)) return false;
    table.friendship = SharedTable::Friends;
    return AcceptChallenge(stage);
}

}

bool ChallengeAsFriends(Stage& stage, SharedTable& table, int side) {
    if (!WaitForLobby(stage)) return false;
    table.games[side].player = ParseNumber<int>(Module<UserInfoKeeper>::Instance()->userId).value();
    if (!stage.RunUntil([&] { return table.games[1 - side].player > 0; }, kPatience)) return false;
    const bool isReady = side == 0 ? AskAndChallenge(stage, table) : AcceptBoth(stage, table);
    stage.TakePicture("agreed");
    return isReady;
}

// ---- in a club

namespace {

// Gives the other member a higher rank, and takes it back. The president's own row is the first.
bool PromoteAndDemote(Stage& stage) {
    for (const char* operation : {"appoint", "demote"}) {
        const auto rows = UIManager::Instance().Owner().AllInChildren<ClubMemberItem>(false);
        if (rows.size() < 2) return false;
        const auto isOffered = [&] { return FindControl(operation) != nullptr; };
        for (int tries = 0; tries < 5 && !isOffered(); tries++) { // the last one may still be on its way
            stage.Tap(rows[1]->Owner());
            stage.RunUntil(isOffered, 5);
        }
        if (!Press(stage, operation)) return false;
        stage.TakePicture(operation);
    }
    return true;
}

// The first player sends a stamp once both look at the chat, and the second one sees it.
bool Greet(Stage& stage, SharedTable& table, int side) {
    if (!Press(stage, "openChat")) return false;
    table.games[side].isInChat = true;
    if (!stage.RunUntil([&] { return table.games[1 - side].isInChat.load(); }, kPatience)) return false;
    stage.Run(3);
    if (side == 0 && (!Press(stage, "send") || !Press(stage, "EmojiPicture"))) return false;
    const auto isSeen = [] { return !Module<ClubManager>::Instance()->ChatStack.empty(); };
    if (!stage.RunUntil(isSeen, 10)) return false;
    stage.TakePictureAfter(1, "chat");
    return Press(stage, "hide");
}

}

bool ChallengeInClub(Stage& stage, SharedTable& table, int side) {
    if (!WaitForLobby(stage)) return false;
    OpenPage(stage, ELobbyPage::Social); // clubs come first
    if (!Greet(stage, table, side)) return false;
    stage.TakePicture("club");
    if (side == 0) return PromoteAndDemote(stage) && Press(stage, "challenge");
    return AcceptChallenge(stage);
}

// ---- with a sparring partner

bool ChallengePartner(Stage& stage) {
    constexpr int kMostTries = 6;
    if (!Press(stage, "addFriend")) return false;
    stage.TakePicture("asked");
    OpenCards(stage);
    const auto isHome = [] { return FrontWindow(EWindow::MainPage) != nullptr; };
    for (int tries = 0; tries < kMostTries && !isHome(); tries++) { // rewards come in front of it
        stage.Run(3);
        if (!isHome()) Press(stage, "leave");
    }
    if (!isHome()) return false;
    stage.TakePictureAfter(2, "home");
    // The partner accepts after a while, and the list is only read anew when its page opens.
    for (int tries = 0; tries < kMostTries && !FindControl("challenge"); tries++) {
        OpenFriends(stage);
        stage.Run(4);
        if (!FindControl("challenge")) OpenPage(stage, ELobbyPage::Equip);
    }
    stage.TakePicture("friends");
    return Press(stage, "challenge");
}
