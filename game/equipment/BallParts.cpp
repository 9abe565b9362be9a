/*
 * Holds what several ball and pin screens share: short texts, the button for a ball's next step,
 * the ways to popups that sell what is missing, and three small views. The functions keep no
 * state; they read tables and the player's data anew at each call and write into the widgets they
 * are given.
 */
#include "game/equipment/BallParts.h"

#include "common/tables/ShopTables.h"
#include "engine/base/Text.h"
#include "engine/scene/Layout.h"
#include "game/api/AccountRoutes.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/Offers.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/ShopWindowData.h"
#include "game/ui/showcase/ShowcaseView.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(UnlockView)
REGISTER_COMPONENT(AttributePoints)
REGISTER_COMPONENT(CrestView)

std::string QualityEvent(EquipQuality quality) {
    return {char(std::tolower(GameUtil::GetQualityLetter(int(quality))[0]))};
}

std::string CoinBonus(const EquipmentData& equipment) {
    return equipment.coinAdd > 0 ? GameUtil::GetBonusString(equipment.coinAdd) : "";
}

void ShowCoinBonus(Object& line, const EquipmentData& equipment) {
    line.SetActive(equipment.coinAdd > 0);
    NeedInside<Text>(line, true).SetText(CoinBonus(equipment));
}

// With the ids 5, 7, 9: from 7, way 1 gives position 2 and so 9; from 9 it gives 3, which is past
// the end, so nothing. An unknown id starts at position 3, and way -1 leads it to 9. The position
// is signed, so that -1 before the first is noticed.
std::optional<int> NeighbourOf(int id, const std::vector<int>& ids, int way) {
    const auto next = std::ranges::find(ids, id) - ids.begin() + way;
    if (next < 0 || next >= std::ssize(ids)) return {};
    return ids[std::size_t(next)];
}

std::string NameOf(const BallStep& step) {
    return LocalizeKey::Get(step.IsClass() ? LocalizeKey::UPGRADE : LocalizeKey::LEVEL_UP);
}

// Meant for a step that isn't ready: with 10 needed and 7 there, the text speaks of 3. A material
// without a row in the table leaves its name empty.
static std::string WhatIsMissing(const BallStep& step) {
    const int missing = step.needs - step.has;
    if (!step.IsClass()) return LocalizeKey::Format("ball_lacks_exp", missing);
    const auto* material = FindRow<UpgradeMaterialData>(step.materialId);
    return LocalizeKey::Format("ball_lacks_material", missing,
                               material ? LocalizeKey::Get(material->name) : "");
}

void ShowStep(UICostButton& button, const std::optional<BallStep>& step, std::function<void()> clicked,
              StepClick click) {
    button.Owner().SetActive(step.has_value());
    if (!step) return;
    const bool isReady = step->IsReady();
    const std::string text = isReady ? NameOf(*step) : WhatIsMissing(*step);
    // A step that isn't ready never sells, whatever `click` says: its button shows the price, but
    // a click only runs `clicked`.
    if (isReady && click == StepClick::Pays)
        button.Sell({.num = step->coins}, text, std::move(clicked));
    else
        button.LeadTo({.num = step->coins}, text, std::move(clicked));
    ApplyStyle(button.Owner(), isReady ? "main-ready" : "main-idle");
    ApplyStyle(button.Owner(), "priced");
}

// The first chest in the shop that is sure to have a ball of this class now and then, or null. Others hold
// next to none of the best balls.
static const ShopData* FindPromisingChest(EquipQuality quality) {
    // A chest counts only if its shop row and its box row are both found and it has a lucky limit
    // above 0 for exactly this class. The order of the shop's list decides between several.
    for (const ShopBox& offered : Shop().shopBoxList()) {
        const auto* row = FindRow<ShopData>(offered.id);
        const auto* box = row ? FindRow<BoxData>(row->itemId) : nullptr;
        if (box && box->luckyMax > 0 && box->lucky == int(quality)) return row;
    }
    return nullptr;
}

void OfferChest(EquipQuality quality) {
    ShowOption option; // without data, the popup has a chest of its own
    if (const ShopData* chest = FindPromisingChest(quality)) option = ShowOption::Data(*chest);
    UIManager::Instance().ShowPopupWindow(EWindow::GainEquipBox, std::move(option));
}

void OfferCoins() {
    Shop().CheckPackageRemainDuration();
    // The first package that has coins and no cash decides. If it can't be paid where cash isn't
    // sold either, the search ends there instead of trying later ones, and the popup about lacking
    // coins opens.
    for (const ShopPackage& package : Shop().shopPackageList) {
        const auto* row = FindRow<GiftData>(package.id);
        if (!row || row->packageType != EPackageType::CurrencyPackage || row->coin < 1 || row->cash != 0)
            continue;
        // Where no cash is sold, those who lack it are led to their gifts.
        if (!CanBeHad(CostType::CP) && !CanBePaid(package)) break;
        UIManager::Instance().ShowPopupWindow(EWindow::PackagePopup,
                                              ShowOption::Data(PackagePopupWindowData{package, false}));
        return;
    }
    UIManager::Instance().ShowLackCoinPopup();
}

void ShowPins(const EquipmentData& pins, Text& name, Text& weight, CrestView& crest, Object& coins,
              ShowcaseView& stage) {
    name.SetKey(pins.name);
    weight.SetText(LocalizeKey::Get(GameUtil::PinIntroKey(pins)));
    crest.Show(pins.equipQuality);
    ShowCoinBonus(coins, pins);
    // Takes a copy of the id, so the scene can be set up even after `pins` is gone.
    stage.Show([id = pins.id](EquipDisplaySceneControl& scene) { scene.SetupBowlingPin(id); });
}

std::string TimeLeftOf(const EquipItem& pins) {
    // A negative duration marks pins that are owned for good. For others, the time comes from the
    // keeper's countdown, and never shows less than zero.
    if (pins.remainDuration < 0) return LocalizeKey::durationInfinite();
    const auto seconds = std::int64_t(Equipment().GetPinDuration(pins.uuid));
    return GameUtil::GetDurationString(std::max(std::int64_t(0), seconds));
}

void OfferTime(const EquipmentData& pins) {
    GAHelper::DesignEvent("get_button_pin_" + QualityEvent(pins.equipQuality));
    UIManager::Instance().ShowPopupWindow(EWindow::BuyPinDuration, ShowOption::Data(pins));
}

// The answer keeps a reference to the window, so it mustn't be called once the window is
// destroyed.
RequestFailure SyncIfRefused(WindowBase& window, std::function<void()> first) {
    return {.answer = [&window, first = std::move(first)](EErrorCode code) {
        using enum EErrorCode;
        // At the top level or class, the window stays open and only the data is fetched again. The
        // other three codes mean that what it shows doesn't fit the server's data, so it closes
        // too.
        const bool isAtTop = code == EquipMaxLevel || code == EquipMaxGrade;
        const bool isShownWrong =
            code == LackUpgradeMaterial || code == EquipLevelNotMax || code == EquipNotFound;
        if (first) first();
        if (isShownWrong) window.Close();
        if (isShownWrong || isAtTop) WaitFor(NetworkManager::SyncDataRequest());
        return false; // the player is told as always
    }};
}

void UnlockView::Show(const EquipmentData& ball) {
    const auto unlock = GameUtil::GetUnlockInfo(ball);
    Owner().SetActive(true);
    // A negative id means that no league opens the ball; then the text stands without an icon.
    unlockEloIcon->Owner().SetActive(unlock.eloId >= 0);
    if (unlock.eloId >= 0) unlockEloIcon->SetSprite(GameResManager::GetEloIconById(unlock.eloId));
    unlockEloNameTxt->SetText(unlock.text);
}

void AttributePoints::Show(int points, const std::string& note) {
    value->SetText(std::to_string(points));
    offset->SetText(note);
}

void CrestView::Show(EquipQuality quality) {
    crest->SetSprite(GameResManager::GetQualityBackgroundBar(int(quality)));
    letter->SetText(GameUtil::GetQualityLetter(int(quality)));
}

}
