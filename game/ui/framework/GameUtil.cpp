#include "game/ui/framework/GameUtil.h"

#include "common/GameConstDefine.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/MatchTables.h"
#include "common/tables/ShopTables.h"
#include "engine/base/Culture.h"
#include "engine/platform/Input.h"
#include "game/core/providers/NativeServices.h"
#include "game/core/providers/SDKHelper.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Times.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Session.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/TournamentWindowData.h"

using namespace engine;

namespace game::GameUtil {

// ---- texts

std::string FormatCurrency(std::int64_t amount) { return Culture::Current().Number(amount, "N0"); }

std::string ListOf(const std::vector<std::string>& names) {
    if (names.empty()) return {};
    std::string list = names.front();
    for (std::size_t i = 1; i < names.size(); i++) {
        const bool isLast = i + 1 == names.size();
        list = LocalizeKey::Format(isLast ? "list_end" : "list", list, names[i]);
    }
    return list;
}

std::string GetCountString(std::int64_t count) { return "x" + FormatCurrency(count); }

std::string GetDurationString(std::int64_t seconds) {
    std::string text;
    for (const char letter : Util::GetShortTimeString(seconds)) { // "2d4h"
        // Units that are letters keep their distance from the next number; Chinese ones need none.
        const bool followsUnit = !text.empty() && text.back() >= 'a' && text.back() <= 'z';
        const bool isDigit = letter >= '0' && letter <= '9';
        if (followsUnit && isDigit) text += ' ';
        text += letter;
    }
    return text;
}

std::string GetEloScoreString(int score) { return std::to_string(score); }
std::string GetLevelString(int level) { return LocalizeKey::Format("level_reached", level); }
std::string GetBonusString(double share) { return engine::Format("+{0:P0}", share); }
std::string GetDiscountString(int percent) { return Concat("-", percent, "%"); }

std::string CancelColor(std::string_view text) {
    const std::size_t endOfTag = text.find('>');
    if (endOfTag == text.npos) return "";
    text.remove_prefix(endOfTag + 1);
    return std::string(text.substr(0, text.find('<')));
}

char16_t WithoutSurrogates(const std::u16string&, std::size_t, char16_t unit) {
    const bool isHalf = unit >= 0xD800 && unit < 0xE000;
    return isHalf ? u'\0' : unit;
}

// ---- balls, pins and other items

Color GetQualityColor(EquipQuality quality) {
    using namespace GameConstDefine;
    constexpr Color kWhite{1, 1, 1, 1};
    const Color colours[] = {kWhite, qualityGreen, qualityBlue, qualityMagenta, qualityYellow};
    static_assert(std::size(colours) == std::size_t(EquipQuality::S) + 1);
    return std::size_t(quality) < std::size(colours) ? colours[std::size_t(quality)] : kWhite;
}

std::string GetQualityLetter(int quality) { return std::string(1, "DCBAS"[std::clamp(quality, 0, 4)]); }

template <auto last, std::size_t count>
static std::string KeyOf(decltype(last) member, const char* const (&keys)[count]) {
    static_assert(count == std::size_t(last) + 1);
    return std::size_t(member) < count ? keys[std::size_t(member)] : "";
}
std::string BallTypeKey(EBallType type) {
    return KeyOf<EBallType::Trail>(type, {"weight_ball", "speed_ball", "size_ball", "trail_ball"});
}
std::string BallIntroKey(EBallType type) {
    return KeyOf<EBallType::Trail>(
        type, {"ball_intro_heavy", "ball_intro_fast", "ball_intro_big", "ball_intro_accuracy"});
}

std::string PinIntroKey(const EquipmentData& pins) {
    const std::string explained = "explained_" + pins.pinWeightDes;
    const bool isKnown = Localization::Has(explained); // a newer server may have other words
    return isKnown ? explained : pins.pinWeightDes;
}

std::string ExperienceBallKey(EquipQuality quality) {
    const char letter = GetQualityLetter(int(quality))[0];
    return Concat("eq_ball_use_exp_", char(std::tolower(letter)));
}

std::string GetCommonFragmentDesc(EquipQuality quality) {
    return KeyOf<EquipQuality::S>(quality, {"", "C_pieces", "B_pieces", "A_pieces", "S_pieces"});
}

std::string GetFragmentName(const FragmentData& fragment) {
    const std::string& name = LocalizeKey::Get(fragment.name);
    return fragment.isCommon ? name : LocalizeKey::Format("ball_pieces", name);
}

std::string GetItemName(const Item& item) {
    const auto text = [](const auto* row, auto key) { return row ? LocalizeKey::Get(row->*key) : ""; };
    switch (item.type) {
    case EItemType::Coin:
        return LocalizeKey::Get(LocalizeKey::COIN);
    case EItemType::Cash:
        return LocalizeKey::Get(LocalizeKey::CASH);
    case EItemType::Card:
        return text(FindRow<QualityData>(item.id), &QualityData::qualityBallName);
    case EItemType::Equip:
        return text(FindRow<EquipmentData>(item.id), &EquipmentData::name);
    case EItemType::Material:
        return text(FindRow<UpgradeMaterialData>(item.id), &UpgradeMaterialData::name);
    case EItemType::Fragment: {
        const auto* row = FindRow<FragmentData>(item.id);
        return row ? GetFragmentName(*row) : "";
    }
    case EItemType::FragmentCard:
        return LocalizeKey::Get(GetCommonFragmentDesc(EquipQuality(item.id)));
    }
    return "";
}

UnlockInfo GetUnlockInfo(const EquipmentData& equipment) {
    const bool isForSale =
        equipment.equipType == EquipType::Pin && !equipment.cost.empty() && !equipment.costType.empty();
    if (isForSale) {
        const bool isCash = equipment.costType.front() == CostType::Cash;
        return {.text = LocalizeKey::Format(isCash ? "pin_from_cash" : "pin_from_coins",
                                            FormatCurrency(equipment.cost.front()))};
    }
    const bool isByLeague = equipment.unlockType == UnlockType::ELO;
    const auto* league = isByLeague ? FindRow<EloData>(equipment.unlockEloId) : nullptr;
    if (!league) return {.text = LocalizeKey::Get(equipment.unlockCondition)};
    return {league->id, engine::Format(LocalizeKey::ladderGain(), LocalizeKey::Get(league->nameKey))};
}

ESystemItemType GetSystemItemType(ESystemType system) {
    const auto* config = FindRow<GlobalConfigData>(0);
    if (!config || std::size_t(system) >= config->ballControl.size()) return {};
    return config->ballControl[std::size_t(system)];
}

// ---- prices

StorePrice GetStorePrice(int id, int discountPercent) {
    const auto* row = FindRow<IdentifierData>(id);
    if (!row) return {};
    const double share = 1 - std::clamp(discountPercent, 0, 99) / 100.; // what the discount leaves
    const auto price = [share](double amount, const auto& format) {
        return StorePrice{format(amount), format(amount / share), amount};
    };

    // "€0.99?990000?EUR": as it is read, in millionths, and the currency.
    const std::vector<std::string> told = Split(SDKHelper::GetPrice(row->cpAndroid), "?");
    const auto millionths = told.size() == 3 ? ParseNumber<std::int64_t>(told[1]) : std::nullopt;
    if (millionths) {
        const auto inCurrency = [&](double amount) { return engine::FormatCurrency(amount, told[2]); };
        const StorePrice ofStore = price(double(*millionths) / 1e6, inCurrency);
        if (!ofStore.text.empty()) return ofStore; // else its currency is unknown
    }
    const auto inDollars = [](double amount) { return Culture::Get("en-US").Number(amount, "C2"); };
    return price(ParseNumber<double>(row->price).value_or(0), inDollars);
}

std::string GetCpPrice(int id) { return GetStorePrice(id).text; }
float GetCpPriceValue(int id) { return float(GetStorePrice(id).amount * 100); }

// ---- the player

std::string CurrentAccount() {
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    return user && !user->userId.empty() ? Session::AccountMark() + user->userId : "";
}

void ShareLink(const std::string& title, const std::string& link) {
    if (NativeShare::Share(title, link)) return;
    Input::SetClipboard(link.empty() ? title : title + ' ' + link);
    TipTerm("link_copied");
}

// ---- the game's course

void EndBattle() {
    if (StateManager* states = GameFramework::gameStateManager())
        states->PopToState(GetString(EGameState::Running));
}

void LeaveBattleToTournament(bool hasMoved) {
    EndBattle();
    UIManager::Instance().ShowWindow(EWindow::Tournament, {TournamentWindowData{hasMoved}});
}

static Task RunAtEndOfFrame(std::function<void()> action) {
    co_await EndOfFrame();
    action();
}
void DelayExecute(std::function<void()> action) {
    if (action) GameFramework::RunTask(RunAtEndOfFrame(std::move(action)));
}

}
