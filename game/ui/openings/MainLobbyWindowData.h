// What the lobby's windows are opened with, and what they leave behind.
#pragma once
#include "game/ui/framework/EWindow.h"
#include "game/ui/openings/ShopWindowData.h"

#include <optional>

namespace game {

enum class ELobbyPage { Shop, Equip, LobbyPlay, Rank, Social };

// The page behind each tab, and its first window.
struct LobbyTab {
    EWindow page, home;
    const char* event; // for analytics
};
inline constexpr LobbyTab kLobbyTabs[] = {
    {EWindow::ShopPage, EWindow::Shop, "click_shop"},
    {EWindow::EquipPage, EWindow::Equip, "click_equipment"},
    {EWindow::LobbyPage, EWindow::MatchMode, "click_lobby"},
    {EWindow::RankPage, EWindow::Rank, "click_rank"},
    {EWindow::SocialPage, EWindow::Social, "click_friend"},
};

// Ways to play that the lobby offers. None: alone.
enum class EModeType { None, Solo, Tournament, Activity, FunPlay };

struct MainLobbyWindowData {
    ELobbyPage page = ELobbyPage::LobbyPlay;
    std::optional<ShopWindowData> shopWindowData;
};

struct QuestWindowData {
    int questId = 0;
    bool lobbyPageQuest = false;
};

namespace LobbyState {
inline bool eloChanged = false; // the lobby has shown a new band; until somebody asks about it
inline bool socialEntered = false, sevenDaysShown = false; // since signing in
}

}
