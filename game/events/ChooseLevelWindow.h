// The map of the single levels. It begins at the bottom; each block of levels has a lane of its own. A tap
// on a level shows its rules, and leads into it. The one after the next can be opened for a video.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/base/Event.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "game/events/LevelNodeItemView.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/TempWindow.h"

namespace game {

struct SceneConfigData;

class ChooseLevelWindow final : public WindowBase {
public:
    void OnCreate() override;

private:
    void OnEnterBegin(const std::any& data) override;
    void OnEnterEnd(const std::any& data) override;
    void OnLeaveBegin() override { clickLevel.Reset(); }

    // ---- the map
    void SetupLevel();
    void AddLevels(int first, int count);
    void AddLane(const SceneConfigData* scene); // null: unknown
    engine::Object& AddAbove(const char* cell);
    void RefreshView();
    static int BlockOf(int level);

    // ---- a level
    void OnClickLevel(const LevelConfig* level);
    void ShowPrize(const LevelConfig& level);
    void OnClosePanel() { panel->Hide(); }
    void OnStartLevel();

    // ---- opening one for a video
    void WatchVideo();
    void UploadResult();
    void OnPassedLevel(const std::optional<RewardItem>& reward);

    const LevelConfig* chosen = nullptr; // by the last tap, before which nothing asks; a row of the tables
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
