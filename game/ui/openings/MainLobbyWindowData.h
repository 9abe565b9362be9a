// What the lobby and the questions in it are opened with, and what it remembers since the sign-in.
#pragma once
#include "game/ui/openings/LobbyTabs.h"
#include "game/ui/openings/ShopWindowData.h"

#include <optional>

namespace game {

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

// What has happened since the sign-in, at which UIManager resets it.
struct LobbyState {
    bool eloChanged = false;     // the lobby has told of a new league, and no question was about that yet
    bool socialEntered = false;  // the player has seen the page with friends and clubs
    bool sevenDaysShown = false; // the gift of the day has been offered
};
inline LobbyState lobbyState;

}
