// The popup in which players choose their picture: from those of the game, of which some are only for
// subscribers, and their own from the social network.
#include "game/api/ProfileRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/PerttyManager.h"
#include "game/social/ChooseAvatarItemView.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/GridRows.h"
#include "game/ui/framework/widgets/ListView.h"

using namespace engine;

namespace game {

class ChooseAvatarWindow final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Profile;

    void OnCreate() override {
        list->AddKind<Object>("Cell/AvatarRow", [this](Object& row, int index) {
            FillGridRow<ChooseAvatarItemView>(
                row, index, kInRow, ids,
                [this](ChooseAvatarItemView& cell, int id) { ShowPicture(cell, id); });
        });
    }

private:
    static constexpr int kInRow = 4;

    // The player's picture now. Any negative id means the one from the social network.
    static int InUse() { return std::max(Player().avatarId, ChooseAvatarItemView::kSocialPicture); }

    void OnEnterBegin(const std::any&) override {
        subscriptions.Clear();
        subscriptions.Add<EGameEvent::OnGetPlayerFacebookAvatar>(this, &ChooseAvatarWindow::RefreshView);
        selected = InUse();
        RefreshView();
    }
    void OnLeaveBegin() override { subscriptions.Clear(); }

    void RefreshView() {
        ids = PerttyManager::ResetAvatarDatas(); // it changes nothing: these are all that there are
        if (!Player().facebookId.empty() && Player().facebookAvatar)
            ids.push_back(ChooseAvatarItemView::kSocialPicture);
        list->Show(RowsFor(ids.size(), kInRow), ListView::Place::Kept);
        change->SetInteractable(selected != InUse() && std::ranges::count(ids, selected) > 0);
    }

    void ShowPicture(ChooseAvatarItemView& cell, int id) {
        cell.SetAvatarId(id);
        cell.SetSelect(id == selected);
        cell.SetUse(id == InUse());
        cell.onChoose = [this, id] { OnChooseAvatar(id); };
    }

    void OnChooseAvatar(int id) {
        if (Perks().IsCanNotUseSpecialAvatar(id)) return TipTerm("subscription_not");
        selected = id;
        RefreshView();
    }

    void OnChangeAvatar() {
        Request([id = selected](auto reply) { return NetworkManager::ChangeAvatarRequest(id, reply); },
                &ChooseAvatarWindow::OnChanged);
    }
    void OnChanged() {
        UIManager::Instance().ShowTip(LocalizeKey::changeAvatarSuccess(), true);
        RefreshView();
    }

    std::vector<int> ids; // of the pictures, in the order in which they are shown
    int selected = 0;     // the id that the player has tapped
    Subscriptions subscriptions;
    Part<ListView> list{this, "list"};
    Part<Button> change{this, "change", &ChooseAvatarWindow::OnChangeAvatar};
};
REGISTER_WINDOW(ChooseAvatar, ChooseAvatarWindow, Popup, "Popup/ChooseAvatar", "选择头像界面")

}
