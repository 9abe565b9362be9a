// Sells as much of a material as the player types, or chooses by "minus" and "plus".
#pragma once
#include "common/tables/ShopTables.h"
#include "engine/base/Event.h"
#include "engine/canvas/InputField.h"
#include "game/ui/framework/widgets/UICostButton.h"

namespace game {

class MaterialPurchase final : public View {
public:
    engine::Event<> bought;

    void OnCreate() override;
    void Show(const ShopData* row); // null: nobody sells it
    void Begin() { SetNumber(1); }  // anew, when its window opens

private:
    void OnAdd() { SetNumber(number + 1); }
    void OnMinus() { SetNumber(number - 1); }
    void OnType(const std::string& text);      // at each key
    void OnChangeNum(const std::string& text); // when typing ends
    void SetNumber(int newNumber);             // also in the field
    void ShowPrice();
    void Buy(const ShopData& row, const Cost& total, int howMany);
    void OnBuyShopMaterial(const std::optional<RewardItem>& material);

    Part<engine::InputField> numberInput{this, "number"};
    Part<engine::Button> minusBtn{this, "minus", &MaterialPurchase::OnMinus},
        addBtn{this, "plus", &MaterialPurchase::OnAdd};
    Part<UICostButton> costBtn{this, "buy"};

    const ShopData* offer = nullptr;
    int number = 1; // how much is bought
};

}
