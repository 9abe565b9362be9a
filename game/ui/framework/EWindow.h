// Every window has a number, which never changes: links name windows by them. So nothing comes into this list
// or leaves it (tests/house/numbers.txt). A new window needs no entry, since its name gives it a number.
#pragma once
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace game {

// clang-format off
enum class EWindow : std::uint32_t {
    Login, MainPage, LobbyPage, ShopPage, EquipPage, RankPage, SocialPage, Shop, Equip, EquipLevelup,
    MatchMode, Rank, Social, Mail, MailList, MailInfo, Bulletin, LadderTournament, LadderCoinWnd,
    MapChooseWnd, ChestPopup, Wheel, WheelRewardPreview, Bonus, Battle, MatchSearch, Tournament, Setting,
    BattleSetting, GiftBag, LanguageSetting, ContactUs, MatchResult, Profile, ChooseAvatar, ChooseNation,
    Achievement, ActivityBattle, OpenBox, RewardWindow, CommonPopup, FunPlayChooseMode, FunPlayStart,
    FunPlayResult, ChooseLevel, SingleLevelResult, ChallengeWait, BuyPinDuration, SeasonReward,
    SevenRewardPopup, Log, Toturial, License, OpenCardPopup, EloChange, GainEquipBox, PackagePopup, Quest,
    Rate, MatchChangeEquip, ShopChestPopup, EquipBallPopup, EquipBallCompare, EquipPinPopup,
    BonusVideoChestPopup, SetRoute, SkyFallPackage, LuckyReward, BonusDoubleCash, TestMessage, TokenWnd,
    BowlingRace, BowlingRaceBigWin, TokenBuyWnd, PettyWnd, PettyExplainWnd, LuckTreasureChangeWnd,
    ActivityWnd, ClubManagerWnd, ClubBuffWnd, ClubAvatarWnd, ClubVerificationWnd, ClubTransferWnd,
    TestDataPlay, CertificationWnd, BowlingChallenge, BowlingChallengeResult,
};
// clang-format on

// The number of a window that isn't listed, by its name in REGISTER_WINDOW.
constexpr EWindow WindowCalled(std::string_view name) {
    std::uint32_t hash = 2166136261u; // FNV-1a
    for (const char letter : name) hash = (hash ^ std::uint8_t(letter)) * 16777619u;
    constexpr std::uint32_t kNotListed = 1u << 31; // no listed window has this bit
    return EWindow(hash | kNotListed);
}

enum class EWindowKind { Page, Popup }; // takes the whole screen, or opens above a page

// What a window's .cpp says of it (REGISTER_WINDOW).
struct WindowEntry {
    const char* name = "unknown"; // for a number that no window has, such as one from a link
    EWindowKind kind{};
    const char* layout = nullptr;  // below layouts/Window; null: it only holds other windows
    const char* comment = nullptr; // what the record of windows that players quit on calls it
};
const WindowEntry& ListWindow(EWindow id, const WindowEntry& entry);

std::vector<EWindow> WindowIds();
const char* NameOf(EWindow id);
const char* GetString(EWindow id);        // WindowEntry::layout
const char* GetCommentString(EWindow id); // WindowEntry::comment
bool IsPopup(EWindow id);
std::optional<EWindow> FindWindow(std::string_view layout); // "Window/Popup/Setting"

}
