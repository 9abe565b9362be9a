// The pages of the lobby, each behind a tab of its dock.
#pragma once
#include "game/ui/framework/EWindow.h"

#include <iterator>

namespace game {

enum class ELobbyPage { Shop, Equip, LobbyPlay, Rank, Social };

struct LobbyTab {
    ELobbyPage tab;
    EWindow page;      // lies behind the tab, and shows windows inside itself (StackPage)
    EWindow home;      // the first of these windows
    const char* event; // what analytics call a visit
};
inline constexpr LobbyTab kLobbyTabs[] = {
    {ELobbyPage::Shop, EWindow::ShopPage, EWindow::Shop, "click_shop"},
    {ELobbyPage::Equip, EWindow::EquipPage, EWindow::Equip, "click_equipment"},
    {ELobbyPage::LobbyPlay, EWindow::LobbyPage, EWindow::MatchMode, "click_lobby"},
    {ELobbyPage::Rank, EWindow::RankPage, EWindow::Rank, "click_rank"},
    {ELobbyPage::Social, EWindow::SocialPage, EWindow::Social, "click_friend"},
};

// An ELobbyPage is also the place of its row.
static_assert([] {
    for (std::size_t i = 0; i < std::size(kLobbyTabs); i++)
        if (kLobbyTabs[i].tab != ELobbyPage(i)) return false;
    return true;
}());

}
