// The popup in which a club's emblem is chosen, for the form in ClubManagerWnd. The server only hears of it
// when that form is saved.
#include "game/core/signal/SignalMgr.h"
#include "game/social/ChooseAvatarItemView.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

class ClubAvatarWnd final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::ClubManagerWnd;
    static int Sample() { return 6; }
    void OnCreate() override {
        for (int id = 0; auto* cell : Emblems()) {
            cell->SetEmblem(id);
            cell->onChoose = [this, id] {
                selected = id;
                RefreshView();
            };
            id++;
        }
    }

private:
    // The layout has a cell for each emblem, in the order of their numbers.
    std::vector<ChooseAvatarItemView*> Emblems() const {
        return emblems->AllInChildren<ChooseAvatarItemView>();
    }

    void OnEnterBegin(const std::any& data) override {
        const int* opened = OpenedWith<int>(data);
        inUse = opened ? *opened : 0;
        selected = inUse;
        RefreshView();
    }

    void RefreshView() {
        change->SetInteractable(selected != inUse);
        for (int id = 0; auto* cell : Emblems()) {
            cell->SetSelect(id == selected);
            cell->SetUse(id == inUse);
            id++;
        }
    }

    void OnChangeAvatar() {
        SignalMgr::Raise<EGameEvent::ClubChangeIcon>(selected); // tells the form
        TipTerm("Change_avatar_success");
        Close();
    }

    int selected = 0; // the emblem that the player has tapped
    int inUse = 0;    // the one in the form
    Part<> emblems{this, "emblems"};
    Part<Button> change{this, "change", &ClubAvatarWnd::OnChangeAvatar};
};
REGISTER_WINDOW(ClubAvatarWnd, ClubAvatarWnd, Popup, "Popup/ClubAvatarWnd", "俱乐部头像界面")

}
