#include "engine/render/Texture.h"
#include "game/api/ProfileRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/PerttyManager.h"
#include "game/social/ChooseAvatarItemView.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/ListView.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ChooseAvatarItemView)

namespace {

bool IsLocked(int id) { return Module<PerttyManager>::Instance()->IsCanNotUseSpecialAvatar(id); }

}

void ChooseAvatarItemView::SetAvatarId(int id) {
    constexpr Color kLocked{0.49f, 0.47f, 0.53f, 1};
    if (id == kSocialPicture)
        picture->SetTexture(Player().facebookAvatar);
    else
        picture->SetSprite(GameResManager::GetAvatarSprite(id));
    picture->color = IsLocked(id) ? kLocked : Color{1, 1, 1, 1};
    if (lock) lock->SetActive(IsLocked(id));
}

void ChooseAvatarItemView::SetEmblem(int id) { picture->SetSprite(GameResManager::GetClubSprite(id)); }

// The game's pictures, those for subscribers first, and the player's own from the social network.
class ChooseAvatarWindow final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Profile;

    void OnCreate() override {
        list->AddKind<Object>("Cell/AvatarRow", [this](Object& row, int index) { ShowRow(row, index); });
    }

private:
    static constexpr int kInRow = 4;

    static int InUse() { return std::max(Player().avatarId, ChooseAvatarItemView::kSocialPicture); }

    void OnEnterBegin(const std::any&) override {
        arrival.Clear();
        arrival.Add<EGameEvent::OnGetPlayerFacebookAvatar>(this, &ChooseAvatarWindow::RefreshView);
        selected = InUse();
        RefreshView();
    }
    void OnLeaveBegin() override { arrival.Clear(); }

    void RefreshView() {
        ids = PerttyManager::ResetAvatarDatas();
        if (!Player().facebookId.empty() && Player().facebookAvatar)
            ids.push_back(ChooseAvatarItemView::kSocialPicture);
        list->Show((int(ids.size()) + kInRow - 1) / kInRow, ListView::Place::Kept);
        change->SetInteractable(selected != InUse() && std::ranges::count(ids, selected) > 0);
    }

    void ShowRow(Object& row, int index) {
        std::size_t place = std::size_t(index * kInRow);
        for (auto* cell : row.AllInChildren<ChooseAvatarItemView>()) {
            cell->Owner().SetActive(place < ids.size());
            if (place >= ids.size()) continue;
            const int id = ids[place++];
            cell->SetAvatarId(id);
            cell->SetSelect(id == selected);
            cell->SetUse(id == InUse());
            cell->onChoose = [this, id] { OnChooseAvatar(id); };
        }
    }

    void OnChooseAvatar(int id) {
        if (IsLocked(id)) return TipTerm("subscription_not");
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

    std::vector<int> ids;
    int selected = 0;
    Subscriptions arrival; // of the social picture
    Part<ListView> list{this, "list"};
    Part<Button> change{this, "change", &ChooseAvatarWindow::OnChangeAvatar};
};
REGISTER_WINDOW(ChooseAvatar, ChooseAvatarWindow, Popup, "Popup/ChooseAvatar", "选择头像界面")

}
