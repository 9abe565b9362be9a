// One of several pictures that can be chosen: a player's (ChooseAvatarWindow), or a club's emblem
// (ClubAvatarWnd).
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "game/ui/framework/View.h"

namespace game {

class ChooseAvatarItemView final : public View {
public:
    static constexpr int kSocialPicture = -1; // the player's own picture from the social network

    void SetAvatarId(int id); // dark, with a lock, if only subscribers may use it
    void SetEmblem(int id);
    void SetSelect(bool isSelected) { selected->SetActive(isSelected); }
    void SetUse(bool isInUse) { use->SetActive(isInUse); }
    std::function<void()> onChoose;

private:
    void OnChooseAvatar() {
        const auto choose = onChoose; // which may fill this cell anew, and so replace itself
        if (choose) choose();
    }

    Part<engine::Image> picture{this, "picture"};
    Part<> selected{this, "selected"}, use{this, "inUse"}, lock{this, "lock", Optional};
    Part<engine::Button> button{this, ".", &ChooseAvatarItemView::OnChooseAvatar};
};

}
