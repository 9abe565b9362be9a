#include "engine/canvas/Control.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Input.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/ClubRows.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/src/match/Game.h"

using namespace engine;
using namespace game;

Control* Seen(std::string_view name) {
    for (Control* control : UIManager::Instance().Owner().AllInChildren<Control>(false))
        if (control->Owner().name == name && control->IsInteractable()) return control;
    return nullptr;
}

bool Press(Stage& stage, std::string_view name, float patience) {
    constexpr float kSettled = 0.7f; // seconds
    Control* control = nullptr;
    for (int tries = 0; tries < 3 && !control;
         tries++) { // it may go again, as a page does that comes too late
        if (!stage.RunUntil([&] { return Seen(name); }, patience)) return false;
        stage.Run(kSettled);
        control = Seen(name);
    }
    if (!control) return false;
    stage.Tap(control->Owner());
    stage.Run(kSettled);
    return true;
}

const Object& OpenPage(Stage& stage, ELobbyPage page) {
    const Object& lobby = UIManager::Instance().GetWindow(EWindow::MainPage)->Owner();
    stage.Tap(*lobby.FindDeep("tabs")->Children()[std::size_t(page)]);
    stage.Run(1);
    return lobby;
}

namespace {

void Open(Stage& stage, ELobbyPage page) {
    const Object& lobby = OpenPage(stage, page);
    if (page != ELobbyPage::Social) return;
    stage.Tap(*lobby.FindDeep("pageTabs")->Children().back()); // the friends
    stage.Run(1);
}

bool AskAndChallenge(Stage& stage, SharedTable& table) {
    Open(stage, ELobbyPage::Social);
    stage.TakePicture("no-friends");
    if (!Press(stage, "search")) return false;
    Input::Type(std::to_string(table.games[1].player));
    if (!Press(stage, "find") || !stage.RunUntil([] { return Seen("add"); }, 5)) return false;
    stage.TakePicture("found");
    if (!Press(stage, "add")) return false;
    if (!stage.RunUntil([] { return !Seen("closeResults"); }, 3)) Press(stage, "closeResults");
    table.friendship = SharedTable::Asked;
    if (!stage.RunUntil([&] { return table.friendship == SharedTable::Friends; }, 60)) return false;
    Open(stage, ELobbyPage::Equip);
    Open(stage, ELobbyPage::Social);
    stage.TakePicture("friends");
    const auto isNow = [&](SharedTable::Friendship state) {
        return stage.RunUntil([&] { return table.friendship == state; }, 60);
    };
    if (!Press(stage, "challenge") || !isNow(SharedTable::Challenged) || !Press(stage, "cancel") ||
        !stage.RunUntil([] { return !Seen("cancel"); }, 10))
        return false;
    table.friendship = SharedTable::Withdrawn;
    return isNow(SharedTable::Friends) && Press(stage, "challenge"); // after all
}

bool AcceptBoth(Stage& stage, SharedTable& table) {
    if (!stage.RunUntil([&] { return table.friendship == SharedTable::Asked; }, 60)) return false;
    Open(stage, ELobbyPage::Social);
    stage.TakePicture("request");
    if (!Press(stage, "accept") || !stage.RunUntil([] { return !Seen("accept"); }, 10)) return false;
    stage.TakePicture("friends");
    table.friendship = SharedTable::Friends;
    const auto isChallenged = [] { return Seen("accept") != nullptr; };
    if (!stage.RunUntil(isChallenged, 30)) return false;
    table.friendship = SharedTable::Challenged;
    if (!stage.RunUntil([&] { return table.friendship == SharedTable::Withdrawn; }, 30)) return false;
    const bool hasGone = !Seen("accept"); // the game has heard of it before
    if (!hasGone && !Press(stage, "accept")) return false;
    const Object& tip = *UIManager::Instance().Owner().Find("tip");
    const auto isTold = [&] {
        return tip.IsActive() && tip.GetInChildren<Text>()->Shown().ends_with(
                                     LocalizeKey::Format("friend_cancel_challenge", ""));
    };
    const bool hasHeard = hasGone || stage.RunUntil(isTold, 5);
    stage.TakePicture("withdrawn");
    if (!hasHeard) return false;
    table.friendship = SharedTable::Friends;
    if (!stage.RunUntil(isChallenged, 30)) return false;
    stage.Run(1);
    stage.TakePicture("challenged");
    return Press(stage, "accept");
}

}

namespace {

// The president's row is the first.
bool Promote(Stage& stage) {
    for (const char* operation : {"appoint", "demote"}) {
        const auto rows = UIManager::Instance().Owner().AllInChildren<ClubMemberItem>(false);
        if (rows.size() < 2) return false;
        const auto isOpen = [&] { return Seen(operation) != nullptr; };
        for (int tries = 0; tries < 5 && !isOpen(); tries++) { // the last one may still be on its way
            stage.Tap(rows[1]->Owner());
            stage.RunUntil(isOpen, 5);
        }
        if (!Press(stage, operation)) return false;
        stage.TakePicture(operation);
    }
    return true;
}

}

bool Talk(Stage& stage, int side) {
    if (side == 0) return Press(stage, "talk") && Press(stage, "EmojiPicture");
    const auto isHeard = [] {
        const WindowBase* result = Shown(EWindow::MatchResult);
        return result && result->Owner().FindDeep("remoteEmoji")->IsActive();
    };
    if (!stage.RunUntil(isHeard, 20)) return false;
    stage.TakePicture("heard");
    return true;
}

bool ChallengeInClub(Stage& stage, SharedTable& table, int side) {
    const auto isThere = [] { return UIManager::Instance().GetWindow(EWindow::MainPage) && Seen("mail"); };
    if (!stage.RunUntil(isThere, 30)) return false;
    stage.Run(1);
    OpenPage(stage, ELobbyPage::Social); // clubs come first
    if (!Press(stage, "openChat")) return false;
    const auto stamps = [] { return int(Module<ClubManager>::Instance()->ChatStack.size()); };
    table.games[side].player = 1; // looks at the chat
    if (!stage.RunUntil([&] { return table.games[1 - side].player > 0; }, 30)) return false;
    stage.Run(3);
    if (side == 0 && (!Press(stage, "send") || !Press(stage, "EmojiPicture"))) return false;
    if (!stage.RunUntil([&] { return stamps() > 0; }, 10)) return false;
    stage.Run(1);
    stage.TakePicture("chat");
    if (!Press(stage, "hide")) return false;
    stage.TakePicture("club");
    if (side == 0) return Promote(stage) && Press(stage, "challenge");
    if (!stage.RunUntil([&] { return Seen("accept"); }, 60)) return false;
    stage.Run(1);
    stage.TakePicture("challenged");
    return Press(stage, "accept");
}

bool ChallengePartner(Stage& stage) {
    constexpr int kPatience = 6; // attempts
    if (!Press(stage, "addFriend")) return false;
    stage.TakePicture("asked");
    OpenCards(stage);
    const auto isHome = [] {
        const WindowBase* front = UIManager::Instance().Front();
        return front && front->WindowId() == EWindow::MainPage && front->IsInteractable();
    };
    for (int attempt = 0; attempt < kPatience && !isHome(); attempt++) { // rewards come in front of it
        stage.Run(3);
        if (!isHome()) Press(stage, "leave");
    }
    if (!isHome()) return false;
    stage.Run(2);
    stage.TakePicture("home");
    for (int visit = 0; visit < kPatience && !Seen("challenge"); visit++) {
        Open(stage, ELobbyPage::Social);
        stage.Run(4);
        if (!Seen("challenge")) Open(stage, ELobbyPage::Equip);
    }
    stage.TakePicture("friends");
    return Press(stage, "challenge");
}

bool ChallengeAsFriends(Stage& stage, SharedTable& table, int side) {
    const auto isThere = [] { return UIManager::Instance().GetWindow(EWindow::MainPage) && Seen("mail"); };
    if (!stage.RunUntil(isThere, 30)) return false;
    stage.Run(1);
    const auto number = ParseNumber<int>(Module<UserInfoKeeper>::Instance()->userId);
    table.games[side].player = number.value_or(0);
    if (!stage.RunUntil([&] { return table.games[1 - side].player > 0; }, 30)) return false;
    const bool isReady = side ? AcceptBoth(stage, table) : AskAndChallenge(stage, table);
    stage.TakePicture("agreed");
    return isReady;
}
