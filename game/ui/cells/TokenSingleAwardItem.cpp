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

const Assets::Sprite& PictureOf(ETokenItemType type, int id) {
    if (type == ETokenItemType::Box) {
        const auto* chest = FindRow<BoxData>(id);
        return GameResManager::GetChestIcon(chest ? chest->resource : "");
    }
    return GameResManager::GetItemSprite({.id = id, .type = EItemType(type)}); // the same numbers
}

std::string NameOfPrize(ETokenItemType type, int id) {
    const auto name = [](const auto* row) { return row ? LocalizeKey::Get(row->name) : ""; };
    switch (type) {
    case ETokenItemType::Coin:
        return LocalizeKey::Get(LocalizeKey::COIN);
    case ETokenItemType::Cash:
        return LocalizeKey::Get(LocalizeKey::CASH);
    case ETokenItemType::Equip:
        return name(FindRow<EquipmentData>(id));
    case ETokenItemType::Material:
        return name(FindRow<UpgradeMaterialData>(id));
    case ETokenItemType::Box:
        return name(FindRow<BoxData>(id));
    case ETokenItemType::Fragment:
        if (const auto* row = FindRow<FragmentData>(id)) return GameUtil::GetFragmentName(*row);
        return "";
    case ETokenItemType::Card:
        return "";
    }
    return "";
}

}

void TokenSingleAwardItem::SetItem(ETokenItemType type, int id, int num) {
    constexpr int kHour = 3600;
    const auto* row = type == ETokenItemType::Equip ? FindRow<EquipmentData>(id) : nullptr;
    const bool isLent = row && row->equipType == EquipType::Pin && num > 0;
    tellsMore = type == ETokenItemType::Box;
    imgIcon->SetSprite(PictureOf(type, id));
    Wording::Say(*txtName, [type, id] { return NameOfPrize(type, id); });
    txtNum->SetText(isLent ? FormatCountdown(CountdownFormat::Short, num * kHour)
                           : GameUtil::GetCountString(num));
}

void TokenSingleAwardItem::SetState(TokenAwardState newState) {
    constexpr const char* kStyles[] = {"pass-locked", "pass-ready", "pass-taken"};
    state = newState;
    ApplyStyle(Owner(), kStyles[int(state)]);
    card->touchable = state != TokenAwardState::Finish || tellsMore;
}

// Light passes over all that can be taken at the same time, and rests for two seconds.
void TokenSingleAwardItem::OnUpdate() {
    constexpr double kPeriod = 3;
    const double phase = std::fmod(Clock::RealTime(), kPeriod);
    card->shine = state == TokenAwardState::Doing && phase < 1 ? float(phase) : 0;
}

}
