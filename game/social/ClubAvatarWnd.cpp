#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/social/ChooseAvatarItemView.h"
#include "game/social/ClubActions.h"

using namespace engine;

namespace game {

// The emblems. Whoever edits the club hears which one was chosen; the server only when that is saved.
class ClubAvatarWnd final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::ClubManagerWnd;
    static int Sample() { return 6; }

private:
    void OnEnterBegin(const std::any& data) override {
        const int* opened = OpenedWith<int>(data);
        selected = inUse = opened ? *opened : 0;
        RefreshView();
    }

    void RefreshView() {
        change->SetInteractable(selected != inUse);
        int id = 0;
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
        SignalMgr::Raise<EGameEvent::ClubChangeIcon>(selected);
        Tip(LocalizeKey::Get("Change_avatar_success"));
        Close();
    }

    int selected = 0, inUse = 0;
    Part<> emblems{this, "emblems"};
    Part<Button> change{this, "change", &ClubAvatarWnd::OnChangeAvatar};
};
REGISTER_WINDOW(ClubAvatarWnd, ClubAvatarWnd, Popup, "Popup/ClubAvatarWnd", "俱乐部头像界面")

}
