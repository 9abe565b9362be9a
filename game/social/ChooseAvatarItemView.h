// A picture among several: a player's, or a club's emblem.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "game/ui/framework/View.h"

namespace game {

class ChooseAvatarItemView final : public View {
public:
    static constexpr int kSocialPicture = -1; // the one of the player's social network

    void SetAvatarId(int id);
    void SetEmblem(int id);
    void SetSelect(bool isSelected) { selected->SetActive(isSelected); }
    void SetUse(bool isInUse) { use->SetActive(isInUse); }
    std::function<void()> onChoose;

private:
    void OnChooseAvatar() { onChoose(); }

    Part<engine::Image> picture{this, "picture"};
    Part<> selected{this, "selected"}, use{this, "inUse"}, lock{this, "lock", Optional};
    Part<engine::Button> button{this, ".", &ChooseAvatarItemView::OnChooseAvatar};
};

}
