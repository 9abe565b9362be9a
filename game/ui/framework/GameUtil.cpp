#include "game/ui/framework/GameUtil.h"

#include "common/GameConstDefine.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/MatchTables.h"
#include "common/tables/ShopTables.h"
#include "engine/assets/Assets.h"
#include "engine/base/Culture.h"
#include "engine/platform/Input.h"
#include "game/core/providers/NativeServices.h"
#include "game/core/providers/SDKHelper.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Util.h"
#include "game/data/GameDataHub.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/TournamentWindowData.h"

using namespace engine;

namespace game::GameUtil {

void EndBattle() {
    if (StateManager* states = GameFramework::gameStateManager())
        states->PopToState(GetString(EGameState::Running));
}

void LeaveBattleToTournament(bool hasMoved) {
    EndBattle();
    UIManager::Instance().ShowWindow(EWindow::Tournament, ShowOption::Data(TournamentWindowData{hasMoved}));
}

void ShareLink(const std::string& title, const std::string& link) {
    if (NativeShare::Share(title, link)) return;
    engine::Input::SetClipboard(link.empty() ? title : title + ' ' + link);
    UIManager::Instance().ShowTip(LocalizeKey::Get("link_copied"), true);
}

// ---- texts

std::string FormatCurrency(std::int64_t amount) { return Culture::Current().Number(amount, "N0"); }
std::string ListOf(const std::vector<std::string>& names) {
    if (names.empty()) return {};
    std::string list = names.front();
    for (std::size_t i = 1; i < names.size(); i++)
        list = LocalizeKey::Format(i + 1 < names.size() ? "list" : "list_end", list, names[i]);
    return list;
}
std::string GetCountString(std::int64_t count) { return "x" + FormatCurrency(count); }
std::string GetDurationString(std::int64_t seconds) {
    std::string text = Util::GetShortTimeString(seconds);
    // Units that are letters keep their distance from the next number; Chinese ones need none.
    for (std::size_t i = 1; i < text.size(); i++)
        if (text[i] >= '0' && text[i] <= '9' && text[i - 1] >= 'a' && text[i - 1] <= 'z')
            text.insert(i++, " ");
    return text;
}
std::string GetEloScoreString(int score) { return std::to_string(score); }
char16_t WithoutSurrogates(const std::u16string&, std::size_t, char16_t unit) {
    return unit >= 0xD800 && unit < 0xE000 ? u'\0' : unit;
}

std::string GetLevelString(int level) { return LocalizeKey::Format("level_reached", level); }

std::string GetBonusString(double share) { return engine::Format("+{0:P0}", share); }
std::string GetDiscountString(int percent) { return Concat("-", percent, "%"); }

std::string CancelColor(std::string_view text) {
    std::size_t begin = text.find('>');
    if (begin == text.npos) return "";
    text.remove_prefix(begin + 1);
    return std::string(text.substr(0, text.find('<')));
}

// ---- names and colours

Color GetQualityColor(EquipQuality quality) {
    switch (quality) {
    case EquipQuality::C:
        return GameConstDefine::qualityGreen;
    case EquipQuality::B:
        return GameConstDefine::qualityBlue;
    case EquipQuality::A:
        return GameConstDefine::qualityMagenta;
    case EquipQuality::S:
        return GameConstDefine::qualityYellow;
    default:
        return {1, 1, 1, 1};
    }
}

static std::string KeyOf(EBallType type, const char* const (&keys)[4]) {
    return std::size_t(type) < std::size(keys) ? keys[std::size_t(type)] : "";
}
std::string BallTypeKey(EBallType type) {
    return KeyOf(type, {"weight_ball", "speed_ball", "size_ball", "trail_ball"});
}
std::string ExperienceBallKey(EquipQuality quality) {
    return Concat("eq_ball_use_exp_", char(std::tolower(GetQualityLetter(int(quality))[0])));
}
std::string BallIntroKey(EBallType type) {
    return KeyOf(type, {"ball_intro_heavy", "ball_intro_fast", "ball_intro_big", "ball_intro_accuracy"});
}
std::string PinIntroKey(const EquipmentData& pins) {
    const std::string own = "explained_" + pins.pinWeightDes;
    return engine::Localization::Has(own) ? own : pins.pinWeightDes; // a server's word
}

std::string GetQualityLetter(int quality) { return std::string(1, "DCBAS"[std::clamp(quality, 0, 4)]); }

std::string GetFragmentName(const FragmentData& fragment) {
    const std::string& name = LocalizeKey::Get(fragment.name);
    return fragment.isCommon ? name : LocalizeKey::Format("ball_pieces", name);
}
std::string GetItemName(const Item& item) {
    const auto named = [](const auto* row) { return row ? LocalizeKey::Get(row->name) : ""; };
    switch (item.type) {
    case EItemType::Coin:
        return LocalizeKey::Get(LocalizeKey::COIN);
    case EItemType::Cash:
        return LocalizeKey::Get(LocalizeKey::CASH);
    case EItemType::Card:
        if (const auto* row = FindRow<QualityData>(item.id)) return LocalizeKey::Get(row->qualityBallName);
        return "";
    case EItemType::Equip:
        return named(FindRow<EquipmentData>(item.id));
    case EItemType::Material:
        return named(FindRow<UpgradeMaterialData>(item.id));
    case EItemType::Fragment:
        if (const auto* row = FindRow<FragmentData>(item.id)) return GetFragmentName(*row);
        return "";
    case EItemType::FragmentCard:
        return LocalizeKey::Get(GetCommonFragmentDesc(EquipQuality(item.id)));
    }
    return "";
}
UnlockInfo GetUnlockInfo(const EquipmentData& equipment) {
    if (equipment.equipType == EquipType::Pin && !equipment.cost.empty()) {
        const bool isCash = equipment.costType.front() == CostType::Cash;
        return {.text = LocalizeKey::Format(isCash ? "pin_from_cash" : "pin_from_coins",
                                            FormatCurrency(equipment.cost.front()))};
    }
    const bool isByLeague = equipment.unlockType == UnlockType::ELO;
    const auto* league = isByLeague ? FindRow<EloData>(equipment.unlockEloId) : nullptr;
    if (!league) return {.text = LocalizeKey::Get(equipment.unlockCondition)};
    return {league->id, engine::Format(LocalizeKey::ladderGain(), LocalizeKey::Get(league->nameKey))};
}
std::string GetCommonFragmentDesc(EquipQuality quality) {
    constexpr const char* keys[] = {"", "C_pieces", "B_pieces", "A_pieces", "S_pieces"};
    return std::size_t(quality) < std::size(keys) ? keys[std::size_t(quality)] : "";
}

ESystemItemType GetSystemItemType(ESystemType system) {
    auto* config = FindRow<GlobalConfigData>(0);
    if (!config || std::size_t(system) >= config->ballControl.size()) return {};
    return config->ballControl[std::size_t(system)];
}

// ---- prices

StorePrice GetStorePrice(int id, int discountPercent) {
    auto* row = FindRow<IdentifierData>(id);
    if (!row) return {};
    double part = 1 - std::clamp(discountPercent, 0, 99) / 100.;
    auto price = [&](double amount, auto&& format) {
        return StorePrice{format(amount), format(amount / part), amount};
    };
    auto parts = Split(SDKHelper::GetPrice(row->cpAndroid), "?");
    auto millionths = parts.size() == 3 ? ParseNumber<std::int64_t>(parts[1]) : std::nullopt;
    if (millionths) {
        auto store = price(double(*millionths) / 1e6,
                           [&](double amount) { return engine::FormatCurrency(amount, parts[2]); });
        if (!store.text.empty()) return store;
    }
    return price(ParseNumber<double>(row->price).value_or(0),
                 [](double amount) { return Culture::Get("en-US").Number(amount, "C2"); });
}

std::string GetCpPrice(int id) { return GetStorePrice(id).text; }
float GetCpPriceValue(int id) { return float(GetStorePrice(id).amount * 100); }

// ---- later

namespace {
Task AtEndOfFrame(std::function<void()> action) {
    co_await EndOfFrame();
    action();
}
}
void DelayExecute(std::function<void()> action) {
    if (action) GameFramework::RunTask(AtEndOfFrame(std::move(action)));
}

}
