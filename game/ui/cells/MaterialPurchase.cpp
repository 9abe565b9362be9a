#include "game/ui/cells/MaterialPurchase.h"

#include "game/api/ShopRoutes.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/framework/GameUtilItems.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/UIManager.h"

#include <charconv>

using namespace engine;

namespace game {

REGISTER_COMPONENT(MaterialPurchase)

namespace {

constexpr int kMostTyped = 1000;
constexpr int kMost = 9999; // by "plus", as the field takes four signs

std::string ReportOf(EquipQuality quality) { // for analytics
    constexpr std::string_view kLetters = "dcbas";
    return std::string("buy_material_") + kLetters.at(std::size_t(quality));
}

// For InputField::validate. The wide numerals of Chinese keyboards count, too. Signs stay: without, "-5"
// and "5.0" would be other numbers.
char16_t OnlyNumbers(const std::u16string&, std::size_t, char16_t unit) {
    constexpr std::u16string_view kMinus = u"-－−–—", kPoint = u".．。";
    if (kMinus.find(unit) != kMinus.npos) return u'-';
    if (kPoint.find(unit) != kPoint.npos) return u'.';
    if (unit >= u'０' && unit <= u'９') return char16_t(unit - u'０' + u'0');
    return unit >= u'0' && unit <= u'9' ? unit : u'\0';
}

// The number at its start; 1 if there is none or less than that.
int NumberIn(const std::string& text) {
    int typed = 1;
    std::from_chars(text.data(), text.data() + text.size(), typed);
    return std::max(typed, 1);
}

}

void MaterialPurchase::OnCreate() {
    numberInput->validate = OnlyNumbers;
    numberInput->changed.Connect(this, &MaterialPurchase::OnType);
    numberInput->ended.Connect(this, &MaterialPurchase::OnChangeNum);
}

void MaterialPurchase::Show(const ShopData* row) {
    offer = row;
    Owner().SetActive(offer);
    ShowPrice();
}

// The price follows each key. The field stays as typed, even if empty, but for too large a number.
void MaterialPurchase::OnType(const std::string& text) {
    number = NumberIn(text);
    if (number > kMostTyped)
        SetNumber(kMostTyped);
    else
        ShowPrice();
}

void MaterialPurchase::OnChangeNum(const std::string& text) {
    SetNumber(std::min(NumberIn(text), kMostTyped));
}

void MaterialPurchase::SetNumber(int newNumber) {
    number = std::clamp(newNumber, 1, kMost);
    numberInput->Set(std::to_string(number), false);
    ShowPrice();
}

void MaterialPurchase::ShowPrice() {
    minusBtn->SetInteractable(number > 1);
    if (!offer) return;
    // For real money, `cost` is the product's id.
    const Cost total{.type = offer->costType, .num = std::int64_t(offer->cost) * number, .id = offer->cost};
    const auto buy = [this, row = offer, total, howMany = number] { Buy(*row, total, howMany); };
    costBtn->Sell(total, LocalizeKey::Get("shop_buy_material_button"), buy);
}

// Analytics count each try, also of those who can't pay.
void MaterialPurchase::Buy(const ShopData& row, const Cost& total, int howMany) {
    if (const auto* material = FindRow<UpgradeMaterialData>(row.itemId))
        GAHelper::DesignEvent(ReportOf(material->quality), float(howMany));
    if (!GameUtil::CanPayOrTell(total.type, total.num)) return;
    if (total.type == CostType::CP) return; // nobody sells materials for real money
    const auto isSeen = [view = Handle(*this)] { return view && view->IsActive(); };
    const auto send = [id = row.id, howMany](auto reply) {
        return NetworkManager::BuyShopMaterial(id, howMany, reply);
    };
    SendWithRetry(isSeen, send, Guarded(this, &MaterialPurchase::OnBuyShopMaterial));
}

void MaterialPurchase::OnBuyShopMaterial(const std::optional<RewardItem>& material) {
    if (material) UIManager::Instance().ShowReward(*material);
    RaiseMoneyChanged();
    bought.Raise();
    Module<BonusWheelDataKeeper>::Instance()->CheckSyncSkyFallPackage();
}

}
