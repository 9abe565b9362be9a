// A treasure of ten prizes in a ring, around which a light runs. The player pays for a draw of one or of
// ten. After the draw of one, the light comes to rest on what was won. Part of ActivityWnd, which sends the
// requests.
#pragma once
#include "engine/canvas/Slider.h"
#include "game/events/TreasureCells.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/showcase/ShowcaseView.h"

namespace game {

class FindTreasureView final : public View {
public:
    std::function<void(int count)> draw; // called when the player pays; ActivityWnd sets it

    void RefreshView(); // shows the ring that ActivityManager has, while no draw is shown
    // Begins to show what the draw has brought for which `draw` was called. ActivityManager::FindIndex says
    // where it leads, and IsFindAwardAnim that it is being shown.
    void PlayAwardStart(std::vector<RewardItem> rewards);
    void PlayAwardEnd(); // shows the rewards at once; does nothing without a draw

    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override { PlayAwardEnd(); }

private:
    void SetUpButton(UICostButton& button, int count, int cost, const char* key);
    void Draw(int count, int cost);

    // Each goes on from where the light stands.
    engine::Task OnFindAnim(); // while there is no draw
    engine::Task ShowOne();
    engine::Task ShowTen();
    void LightUp(double seconds); // the place where the light stands
    void GoOn() { current = (current + 1) % int(nodes.size()); }

    std::vector<TreasureNode*> nodes; // in the ring's order; child objects, which stay
    std::vector<RewardItem> awards;   // of the draw that is being shown
    bool isTen = false;               // the last draw was one of ten
    int current = 0;                  // where the light stands
    engine::TaskHandle light;         // moves it

    Part<> ring{this, "nodes"}, full{this, "full"};
    Part<engine::Text> progress{this, "txtProgress"};
    Part<CountdownLabel> luckEnds{this, "luckEnds"};
    Part<ShowcaseView> ball{this, "ball"};
    Part<engine::Slider> luck{this, "sliderLucky"};
    Part<UICostButton> one{this, "btnOne"}, ten{this, "btnTen"};
};

}
