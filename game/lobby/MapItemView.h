// The card of a hall of the league, in the window where players pick one (MapChooseWindow.cpp): what a
// match there costs and brings, and how far the player is.
#pragma once
#include "common/tables/MatchTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/widgets/TabBar.h"

namespace game {

struct EloScene;

class MapItemView final : public View {
public:
    void OnCreate() override;
    void SetData(const SceneConfigData& row);
    void RefreshView(); // with what the player has reached since
    engine::RectTransform& PlayButton() const { return *play->Owner().rect; }

private:
    enum Tab { Balls, Pins }; // what can be won there, and where the pins stand

    void ShowPoints(const EloScene& hall);
    void ShowProgress(const EloScene& hall, bool isAhead);
    void ShowLock(bool isLocked);
    void ShowBalls();
    void ShowTab(int tab);
    void OnPlayClicked();

    const SceneConfigData* sceneData = nullptr; // there from SetData on
    Part<engine::Image> picture{this, "picture"}, icon{this, "icon"};
    Part<engine::Text> textName{this, "title"}, textPercent{this, "progress"}, textCoin{this, "coins"},
        textWin{this, "gain"}, textLose{this, "loss"}, textGetInFee{this, "fee"}, textLock{this, "unlock"};
    Part<engine::Slider> percent{this, "progress"};
    Part<TabBar> tabs{this, "tabs"};
    Part<> balls{this, "balls"}, pins{this, "pins"}, pinRow{this, "pins/content"}, locked{this, "locked"},
        missing{this, "missing"}, stage{this, "stage"};
    Part<engine::Button> play{this, "play", &MapItemView::OnPlayClicked};
};

}
