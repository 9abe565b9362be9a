// A part of EquipLevelupWindow: the material that a ball's next class takes, how much of it the player has,
// and buttons to buy more.
#pragma once
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/cells/MaterialPurchase.h"

namespace game {

class MaterialOffer final : public View {
public:
    engine::Event<>& bought() { return purchase->bought; }

    void Begin() { purchase->Begin(); } // when the window opens
    void Show(int materialId);

private:
    Part<EquipItemView> materialItem{this, "material"};
    Part<engine::Text> description{this, "description"}, owned{this, "owned"};
    Part<MaterialPurchase> purchase{this, "purchase"};
};

}
