// What the lobby and the questions in it are opened with, and what it remembers of the player's visit.
#pragma once
#include "game/ui/framework/EWindow.h"
#include "game/ui/openings/ShopWindowData.h"

#include <optional>

namespace game {

enum class ELobbyPage { Shop, Equip, LobbyPlay, Rank, Social };

struct LobbyTab {
    EWindow page;      // lies behind the tab, and shows windows inside itself (StackPage)
    EWindow home;      // the first of these
    const char* event; // what analytics call a visit
};
inline constexpr LobbyTab kLobbyTabs[] = {
    // in the order of ELobbyPage
    {EWindow::ShopPage, EWindow::Shop, "click_shop"},
    {EWindow::EquipPage, EWindow::Equip, "click_equipment"},
    {EWindow::LobbyPage, EWindow::MatchMode, "click_lobby"},
    {EWindow::RankPage, EWindow::Rank, "click_rank"},
    {EWindow::SocialPage, EWindow::Social, "click_friend"},
};

// The ways to play that the lobby offers.
enum class EModeType {
    None, // single levels
    Solo, // the ladder
    Tournament,
    Activity, // the daily challenge
    FunPlay
};

struct MainLobbyWindowData {
    ELobbyPage page = ELobbyPage::LobbyPlay;
    std::optional<ShopWindowData> shopWindowData; // for the shop's page
};

struct QuestWindowData {
    int questId = 0;             // the question with the text "quest_of_game_quest_<id>"
    bool lobbyPageQuest = false; // the next question that is due follows it
};

// Since the player has signed in.
namespace LobbyState {
inline bool eloChanged = false;     // the lobby has told of a new league, and no question was about that yet
inline bool socialEntered = false;  // the player has seen the page with friends and clubs
inline bool sevenDaysShown = false; // the gift of the day has been offered
}

}
