// Every window has a number. These are fixed: links name windows by them. A new window needs no entry here,
// since its name gives it a number.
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

// A new window, by the name with which its .cpp registers it.
constexpr EWindow WindowCalled(std::string_view name) {
    std::uint32_t number = 2166136261u;
    for (const char letter : name) number = (number ^ std::uint8_t(letter)) * 16777619u;
    return EWindow(number | 1u << 31);
}

enum class EWindowKind { Page, Popup }; // takes the screen, or opens above it

// What a window's .cpp says of it.
struct WindowEntry {
    const char* name = "unknown"; // as of a number from a link that no window has
    EWindowKind kind{};
    const char* layout = nullptr;  // below layouts/Window; the lobby's own pages have none
    const char* comment = nullptr; // what the record of windows that players quit on calls it
};
const WindowEntry& ListWindow(EWindow id, const WindowEntry& entry);

std::vector<EWindow> WindowIds();
const char* NameOf(EWindow id);
const char* GetString(EWindow id);        // its layout, or null
const char* GetCommentString(EWindow id); // or null
bool IsPopup(EWindow id);
std::optional<EWindow> FindWindow(std::string_view layout); // "Window/Popup/Setting"

}
