// The popup in which the president of a club chooses a member to follow.
#include "common/Find.h"
#include "engine/text/Markup.h"
#include "game/api/ClubRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/managers/ClubManager.h"
#include "game/social/ClubRows.h"
#include "game/ui/framework/PlayerName.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/ListView.h"

using namespace engine;

namespace game {

// Works on its own copy of the members, which Fill takes on opening and again at each
// ClubDataRefresh. The choice is kept as an id and not as an index, so it still means the same
// person when the list changes. From the button the path leads through the question and TransferTo
// to OnDone, which closes the popup.
class ClubTransferWnd final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Social;
    void OnCreate() override {
        list->AddKind<ClubMemberItem>(
            "Cell/ClubMember",
            [this](auto& row, int index) {
                const ClubMember& member = members[std::size_t(index)];
                row.RefreshTransferItem(member, member.userId == selected);
            },
            [this](auto& row, MemberAction) {
                selected = row.Member().userId;
                // All rows are shown again, so that the mark leaves the one chosen before; the
                // list stays where it was scrolled to.
                RefreshView(ListView::Place::Kept);
            });
    }

private:
    void OnEnterBegin(const std::any&) override {
        changes.Clear();
        changes.Add<EGameEvent::ClubDataRefresh>(this, &ClubTransferWnd::OnClubs);
        selected = "";
        Fill();
    }
    void OnLeaveBegin() override { changes.Clear(); }
    void OnClubs() {
        const ClubMember* me = Clubs().GetCurMember();
        // The player may have left the club or lost the office while the popup was open, and then
        // there is nothing to hand over.
        const bool isPresident = me && me->position == EClubPosition::Preside;
        if (isPresident)
            Fill();
        else
            Close();
    }
    void Fill() {
        members = Clubs().GetOtherMembers();
        // If the chosen member is still there, choice and scroll position stay. If that member has
        // left, the first one is chosen and the list starts from the top.
        const bool isKept = FindBy(members, selected, &ClubMember::userId);
        if (!isKept) selected = members.empty() ? "" : members[0].userId;
        RefreshView(isKept ? ListView::Place::Kept : ListView::Place::Top);
    }
    void RefreshView(ListView::Place place) {
        list->Show(int(members.size()), place);
        transfer->SetInteractable(!members.empty());
    }

    void OnTransferClick() {
        // Looked up at the press, as a pointer into members would not outlive the next Fill.
        const ClubMember* chosen = FindBy(members, selected, &ClubMember::userId);
        if (!chosen) return;
        // The answer comes later. The id is copied, so that a refresh in between can't hand the
        // club to somebody other than the one named in the question, and isOpen is asked before
        // the window is touched.
        UIManager::Instance().Confirm(
            LocalizeKey::Format("club_president_transfer", EscapeMarkup(PlayerName(*chosen))),
            LocalizeKey::yes(), LocalizeKey::no(), [isOpen = ThisOpening(), this, id = selected] {
                if (isOpen()) TransferTo(id);
            });
    }
    void TransferTo(const std::string& id) {
        const auto answer = [this](EErrorCode code) {
            // With either code the player can no longer transfer this club, so the popup goes;
            // after other errors it stays open for another try.
            if (code == EErrorCode::ClubPlayerNoLeader || code == EErrorCode::ClubPlayerNoJoin) Close();
            return false; // the player is told as always
        };
        Request(
            [id](auto reply) {
                // The lambda holds its own copy of the id, since the parameter is only a
                // reference.
                return NetworkManager::ClubOperationRequest(id, EClubOperationType::TransferPreside,
                                                            std::move(reply));
            },
            &ClubTransferWnd::OnDone, {.answer = answer, .isVital = false});
    }
    void OnDone() {
        TipTerm("club_transfer");
        Close();
    }

    std::vector<ClubMember> members; // without the player
    std::string selected;            // the id of the one who is to follow
    Subscriptions changes;
    Part<ListView> list{this, "list"};
    Part<Button> transfer{this, "transfer", &ClubTransferWnd::OnTransferClick};
};
REGISTER_WINDOW(ClubTransferWnd, ClubTransferWnd, Popup, "Popup/ClubTransferWnd", "俱乐部转让会长界面")

}
