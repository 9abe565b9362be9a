// The map of single levels: blocks on different lanes, from the bottom up. A tapped level shows its rules.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/LevelConfig.h"
#include "engine/base/Event.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/TempWindow.h"

namespace game {

enum class ELevelAccess { Open, ByVideo, Locked };
ELevelAccess AccessTo(int levelId);

class LevelNodeItemView final : public View {
public:
    void SetData(const LevelConfig* newLevel); // null: there is no such level
    void RefreshView();

    void OnUpdate() override;

private:
    void OnClickNode();
    void ShowLocked(bool locked);

    const LevelConfig* level = nullptr;
    Part<engine::Button> button{this, ".", &LevelNodeItemView::OnClickNode};
    Part<engine::Text> name{this, "number"};
    Part<> lock{this, "lock"}, video{this, "video"}, passed{this, "passed"};
};

class ChooseLevelWindow final : public WindowBase {
public:
    void OnCreate() override;

private:
    void OnEnterBegin(const std::any& data) override;
    void OnEnterEnd(const std::any& data) override;
    void OnLeaveBegin() override { clickLevel.Reset(); }

    void SetupLevel();
    void RefreshView();
    void OnClickLevel(const LevelConfig* level);
    void WatchVideo();
    void UploadResult();
    void OnPassedLevel(const std::optional<RewardItem>& reward);
    void OnClosePanel() { panel->Hide(); }
    void OnStartLevel();

    const LevelConfig* chosen = nullptr;
    std::vector<engine::Handle<LevelNodeItemView>> nodes;
    engine::Connection clickLevel;

    Part<engine::Image> background{this, "background"};
    Part<engine::ScrollView> map{this, "map"};
    Part<engine::Button> back{this, "back", &ChooseLevelWindow::OnBack};
    Part<TempWindow> panel{this, "panel"};
    Part<engine::Text> title{this, "panel/sheet/title"}, rule{this, "panel/sheet/rule"},
        goal{this, "panel/sheet/goal"}, prize{this, "panel/sheet/prize"};
    Part<engine::Image> prizeIcon{this, "panel/sheet/prize/line/icon"};
    Part<engine::Button> panelBack{this, "panel/sheet/close", &ChooseLevelWindow::OnClosePanel};
    Part<engine::Button> start{this, "panel/sheet/start", &ChooseLevelWindow::OnStartLevel};
};

}
