// The popup in which a club's emblem is chosen, for the form in ClubManagerWnd. The server only hears of it
// when that form is saved.
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/social/ChooseAvatarItemView.h"
#include "game/social/ClubActions.h"

using namespace engine;

namespace game {

class ClubAvatarWnd final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::ClubManagerWnd;
    static int Sample() { return 6; }

private:
    void OnEnterBegin(const std::any& data) override {
        const int* opened = OpenedWith<int>(data);
        inUse = opened ? *opened : 0;
        selected = inUse;
        RefreshView();
    }

    void RefreshView() {
        change->SetInteractable(selected != inUse);
        int id = 0; // the layout has a cell for each emblem, in their order
        for (auto* cell : emblems->AllInChildren<ChooseAvatarItemView>()) {
            cell->SetEmblem(id);
            cell->SetSelect(id == selected);
            cell->SetUse(id == inUse);
            cell->onChoose = [this, id] {
                selected = id;
                RefreshView();
            };
            id++;
        }
    }

    void OnChangeAvatar() {
        SignalMgr::Raise<EGameEvent::ClubChangeIcon>(selected); // tells the form
        Tip(LocalizeKey::Get("Change_avatar_success"));
        Close();
    }

    int selected = 0; // the emblem that the player has tapped
    int inUse = 0;    // the one in the form
    Part<> emblems{this, "emblems"};
    Part<Button> change{this, "change", &ClubAvatarWnd::OnChangeAvatar};
};
REGISTER_WINDOW(ClubAvatarWnd, ClubAvatarWnd, Popup, "Popup/ClubAvatarWnd", "俱乐部头像界面")

}
