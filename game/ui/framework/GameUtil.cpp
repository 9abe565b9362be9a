#include "game/ui/framework/GameUtil.h"

#include "common/GameConstDefine.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/MatchTables.h"
#include "common/tables/ShopTables.h"
#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Culture.h"
#include "engine/platform/Input.h"
#include "game/api/AccountRoutes.h"
#include "game/core/providers/NativeServices.h"
#include "game/core/providers/Reports.h"
#include "game/core/providers/SDKHelper.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Random.h"
#include "game/core/util/Util.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/net/Line.h"
#include "game/net/OwnServer.h"
#include "game/ui/framework/GameUtilItems.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/TournamentWindowData.h"

using namespace engine;

namespace game::GameUtil {

// ---- errors

bool AnswerCommon(EErrorCode code) {
    UIManager& ui = UIManager::Instance();
    switch (code) {
    case EErrorCode::ConfigChanged:
        ui.ShowCommonPopupOK("", LocalizeKey::configVersionChanged(), LocalizeKey::ok(),
                             GameFramework::SignInAnew);
        return true;
    case EErrorCode::CoinNotEnough:
        ui.ShowLackCoinPopup();
        NetworkManager::SyncDataRequest();
        return true;
    case EErrorCode::CashNotEnough:
        ui.ShowLackCashPopup();
        NetworkManager::SyncDataRequest();
        return true;
    default:
        return false;
    }
}

// What is told of the line goes once the line works again. After a vain try the player has time to decide.
static void TellOfLine(EErrorCode code, CommonPopupWindowData message, PopupHandler then) {
    constexpr double kPause = 5, kVain = 20; // seconds; a try in vain takes a while
    static double triedAt = -kVain;
    if (code == EErrorCode::NetworkError || code == EErrorCode::RequestTimeout) {
        const double now = Clock::RealTime(), earliest = now < triedAt + kVain ? now + kPause : now;
        message.isOver = [isBack = Line::IsBack(), earliest] {
            return Clock::RealTime() >= earliest && isBack();
        };
        if (then)
            message.overHandler = [then = std::move(then)] {
                triedAt = Clock::RealTime();
                then();
            };
    }
    UIManager::Instance().ShowMessage(std::move(message));
}

void CommonNetworkErrorOK(EErrorCode code, PopupHandler okHandler, const std::string& info) {
    if (AnswerCommon(code)) return;
    if (!IsFailure(code))
        return UIManager::Instance().ShowCommonPopupOK("", TroubleText(code), LocalizeKey::ok(),
                                                       std::move(okHandler));
    if (code != EErrorCode::NetworkError) return ErrorTryLaterTip(std::move(okHandler), code, info);
    ErrorPopupLog(code, info);
    UIManager::Instance().ShowCommonPopupOK("", TroubleText(code, {}, ESent::Deed), LocalizeKey::ok(),
                                            std::move(okHandler));
}

bool CommonNetworkErrorYesNo(EErrorCode code, const std::string& content, const std::string& ok,
                             const std::string& no, PopupHandler okHandler, PopupHandler noHandler,
                             const std::string& info) {
    if (!IsFailure(code)) return false;
    ErrorPopupLog(code, info);
    UIManager::Instance().ShowCommonPopup("", content, ok, no, std::move(okHandler), std::move(noHandler));
    return true;
}

void CommonNetworkError(EErrorCode code, PopupHandler okHandler, PopupHandler noHandler,
                        const std::string& info) {
    CommonNetworkError(code, "", TroubleText(code), LocalizeKey::retry(), LocalizeKey::relogin(),
                       std::move(okHandler), std::move(noHandler), info);
}

void CommonNetworkError(EErrorCode code, const std::string& title, const std::string& content,
                        const std::string& ok, const std::string& no, PopupHandler okHandler,
                        PopupHandler noHandler, const std::string& info, PopupHandler closeHandler) {
    if (AnswerCommon(code)) return;
    GAHelper::DesignEvent("network_error");
    ErrorPopupLog(code, info);
    const PopupHandler again = okHandler;
    TellOfLine(code,
               {.title = title,
                .content = content,
                .okString = ok,
                .noString = no,
                .okHandler = std::move(okHandler),
                .noHandler = std::move(noHandler),
                .closeHandler = std::move(closeHandler)},
               again);
}

void ErrorTryLaterTip(PopupHandler okHandler, EErrorCode code, const std::string& info) {
    ErrorPopupLog(code, info);
    TellOfLine(code, {.content = TroubleText(code), .okString = LocalizeKey::ok(), .okHandler = okHandler},
               okHandler);
}

void ErrorPopupLog(EErrorCode code, const std::string& info) {
    std::string text = Concat("error_popup ", NameOf(code), " ", info);
    GameLog::LogError(text);
    CrashReporter::LogException(text);
}

void ConnectionFailed() {
    UIManager::Instance().ShowCommonPopupOK("", LocalizeKey::connectionFailed(), LocalizeKey::ok());
}
void WatchVideoFailed() { UIManager::Instance().ShowTip(LocalizeKey::watchVideoFailed(), true); }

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

bool CheckCurrency(CostType costType, std::int64_t cost) {
    switch (costType) {
    case CostType::Coin:
        return Player().coin >= cost;
    case CostType::Cash:
        return Player().cash >= cost;
    default:
        return true;
    }
}

// ---- items to try things out

EquipItem GetDummyEquipItem(int id) {
    if (id < 0) id = RandomBelow(34);
    return {.uuid = std::to_string(id), .id = id, .level = 1, .remainDuration = 43200};
}
EquipItem GetDummyEquipItem(const EquipmentData& config) {
    return {.uuid = std::to_string(config.id),
            .id = config.id,
            .level = config.baseLevel,
            .exp = 1,
            .remainDuration = 86400};
}

// ---- rewards

RewardItem ItemToRewardItem(const Item& item) {
    switch (item.type) {
    case EItemType::Coin:
        return {.type = ERewardItemType::Coin, .num = item.num};
    case EItemType::Cash:
        return {.type = ERewardItemType::Cash, .num = item.num};
    case EItemType::Material:
        return {.type = ERewardItemType::Material, .itemId = item.id, .num = item.num};
    case EItemType::Fragment:
    case EItemType::FragmentCard:
        return {.type = ERewardItemType::Fragment, .itemId = item.id, .num = item.num};
    default:
        return {.type = ERewardItemType::Equip, .itemId = item.id, .num = item.num};
    }
}

RewardItem GetDummyRewardItem(EItemType type, int numOrId, std::string uuid) {
    const bool isMoney = type == EItemType::Coin || type == EItemType::Cash;
    RewardItem reward = ItemToRewardItem({isMoney ? 0 : numOrId, type, isMoney ? numOrId : 1});
    if (reward.type != ERewardItemType::Equip) return reward;
    const auto* row = FindRow<EquipmentData>(numOrId);
    if (uuid.empty()) uuid = std::to_string(1000 + RandomBelow(999'000));
    reward.equipItem = EquipItem{.uuid = std::move(uuid),
                                 .id = numOrId,
                                 .remainDuration = 43200,
                                 .aim = row ? row->aim : 0,
                                 .curAttrValue = 2};
    return reward;
}

int GetCurTimeZone() {
    const auto now = std::int64_t(Clock::WallSeconds());
    return int(Util::ConvertDateTimeToInt(Util::UnixTimeStampToDateTime(now)) - now);
}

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
