// On a bar: how far a ball is from its next level or class.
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
    bool Show(const EquipItem& ball);         // returns whether all is there but coins
    void ShowEmpty(const EquipmentData& row); // of a ball that isn't owned yet
    void ShowFull(const std::string& text);
    void Show(int has, int needs);

private:
    Part<engine::Slider> slider{this, "."};
    Part<engine::Image> fill{this, "track/fill"};
    Part<engine::Text> label{this, "label"};
};

}
