// A level on the map of ChooseLevelWindow. A tap on one that can be played, or opened for a video, raises
// ChooseLevelNode.
#pragma once
#include "common/tables/LevelConfig.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

enum class ELevelAccess { Open, ByVideo, Locked };
ELevelAccess AccessTo(int levelId); // for this player

class LevelNodeItemView final : public View {
public:
    void SetData(const LevelConfig* newLevel); // null: there is no such level
    void RefreshView();

    void OnUpdate() override;

private:
    void OnClickNode();
    void ShowAccess(bool isVideoReady);

    const LevelConfig* level = nullptr;
    Part<engine::Button> button{this, ".", &LevelNodeItemView::OnClickNode};
    Part<engine::Text> name{this, "number"};
    Part<> lock{this, "lock"}, video{this, "video"};
};

}
