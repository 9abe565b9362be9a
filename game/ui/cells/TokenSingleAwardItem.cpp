#include "game/ui/cells/TokenSingleAwardItem.h"

#include "common/tables/EquipmentTables.h"
#include "common/tables/ShopTables.h"
#include "engine/base/Clock.h"
#include "engine/scene/Layout.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/Wording.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(TokenSingleAwardItem)

namespace {

// All but chests are items, with the same numbers.
static_assert(int(ETokenItemType::Coin) == int(EItemType::Coin) &&
              int(ETokenItemType::Fragment) == int(EItemType::Fragment)); // and so are those between

const Assets::Sprite& PictureOf(ETokenItemType type, int id) {
    if (type == ETokenItemType::Box) {
        const auto* chest = FindRow<BoxData>(id);
        return GameResManager::GetChestIcon(chest ? chest->resource : "");
    }
    return GameResManager::GetItemSprite({.id = id, .type = EItemType(type)});
}

std::string NameOfPrize(ETokenItemType type, int id) {
    if (type == ETokenItemType::Box) {
        const auto* chest = FindRow<BoxData>(id);
        return chest ? LocalizeKey::Get(chest->name) : "";
    }
    return GameUtil::GetItemName({.id = id, .type = EItemType(type)});
}

}

void TokenSingleAwardItem::SetItem(ETokenItemType type, int id, int num) {
    constexpr int kHour = 3600; // seconds
    const auto* row = type == ETokenItemType::Equip ? FindRow<EquipmentData>(id) : nullptr;
    const bool isLent = row && row->equipType == EquipType::Pin && num > 0; // else it is for good
    isChest = type == ETokenItemType::Box;
    imgIcon->SetSprite(PictureOf(type, id));
    Wording::Say(*txtName, [type, id] { return NameOfPrize(type, id); });
    txtNum->SetText(isLent ? FormatCountdown(CountdownFormat::Short, num * kHour)
                           : GameUtil::GetCountString(num));
}

void TokenSingleAwardItem::SetState(TokenAwardState newState) {
    constexpr const char* kStyles[] = {"pass-locked", "pass-ready", "pass-taken"}; // by TokenAwardState
    state = newState;
    ApplyStyle(Owner(), kStyles[int(state)]);
    card->touchable = state != TokenAwardState::Finish || isChest;
}

// Light passes over all that can be taken at the same time, and rests for two seconds.
void TokenSingleAwardItem::OnUpdate() {
    constexpr double kPeriod = 3;
    const double phase = std::fmod(Clock::RealTime(), kPeriod);
    card->shine = state == TokenAwardState::Doing && phase < 1 ? float(phase) : 0;
}

}
