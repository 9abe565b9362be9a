// What the lobby's windows are opened with, and what they leave behind.
#pragma once
#include "game/ui/openings/ShopWindowData.h"

#include <optional>

namespace game {

enum class ELobbyPage { Shop, Equip, LobbyPlay, Rank, Social };

struct MainLobbyWindowData {
    ELobbyPage page = ELobbyPage::LobbyPlay;
    std::optional<ShopWindowData> shopWindowData;
};

struct QuestWindowData {
    int questId = 0;
    bool lobbyPageQuest = false;
};

namespace LobbyState {
inline bool eloChanged = false;    // the lobby has shown a new band; until somebody asks about it
inline bool socialEntered = false; // in this run
}

}
