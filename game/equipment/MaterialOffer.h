// What a ball's next class takes: how much of it the player has, and more of it to buy.
#pragma once
#include "common/tables/ShopTables.h"
#include "engine/base/Event.h"
#include "engine/canvas/InputField.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/widgets/UICostButton.h"

namespace game {

class MaterialOffer final : public View {
public:
    engine::Event<> bought;

    void OnCreate() override;
    void Begin() { SetNumber(1); }
    void Show(int materialId);

private:
    void OnAdd() { SetNumber(number + 1); }
    void OnMinus() { SetNumber(number - 1); }
    void OnChangeNum(const std::string& text);
    void SetNumber(int newNumber);
    std::int64_t Total() const { return std::int64_t(offer->cost) * number; }
    void OnBuy();
    void OnBuyShopMaterial(const std::optional<RewardItem>& material);

    Part<EquipItemView> materialItem{this, "material"};
    Part<engine::Text> description{this, "description"}, owned{this, "owned"};
    Part<> purchase{this, "purchase"};
    Part<engine::InputField> numberInput{this, "number"};
    Part<engine::Button> minusBtn{this, "minus", &MaterialOffer::OnMinus},
        addBtn{this, "plus", &MaterialOffer::OnAdd}, buyBtn{this, "buy", &MaterialOffer::OnBuy};
    Part<UICostButton> costBtn{this, "buy"};

    const ShopData* offer = nullptr; // none: nobody sells it
    int number = 1;
};

}
