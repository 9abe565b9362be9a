// On a bar, a Slider with a text: how far a ball is from its next level or class.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class BallProgress final : public View {
public:
    void ShowLevel(const EquipItem& ball);    // to its next level
    void ShowStep(const EquipItem& ball);     // the same; at its top level, to its next class
    void ShowEmpty(const EquipmentData& row); // for a ball that isn't owned yet

private:
    void Show(int has, int needs);
    void ShowFull();

    Part<engine::Slider> slider{this, "."};
    Part<engine::Image> fill{this, "track/fill"};
    Part<engine::Text> label{this, "label"};
};

}
