#pragma once
#include "engine/platform/Offscreen.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/src/match/Breaks.h"
#include "tools/stage/Stage.h"

namespace engine {
class Control;
}
namespace game {
class WindowBase;
}

enum class Meeting {
    Search,
    Friends,      // they become friends, and the first one challenges the other, at the second attempt
    Club,         // they are in one, greet each other there, and the first one challenges the other
    Cup,          // both play for one
    Bet,          // with coins, that they see again afterwards
    Older,        // they search, and play, over HTTP
    PartnerAgain, // a sparring partner, who then becomes a friend and is challenged
};

struct MatchOptions {
    std::filesystem::path folder; // for pictures
    engine::Offscreen::Size size;
    bool cuts = false; // its connection, in the middle of a turn
    std::optional<Break> breaks = {};
    bool answers = false; // "retry" by itself
    Meeting meeting{};
    bool again = false;  // a second match follows
    bool isLive = false; // no faster than a clock
    bool films = false;  // all throws
    int frames = 0;      // that each picture takes of a film of all; 0: none
};

game::WindowBase* Shown(game::EWindow id);    // when it is in front and takes touches
const engine::Object& In(game::EWindow id);   // the same, which has to be there
engine::Control* Seen(std::string_view name); // that reacts; null: none
bool Press(Stage& stage, std::string_view name, float patience = 10);
const engine::Object& OpenPage(Stage& stage, game::ELobbyPage page); // the lobby
void OpenCards(Stage& stage); // which the winner of a ladder match has to do before anything else

// From the lobby to the moment when the challenge is accepted.
bool ChallengeAsFriends(Stage& stage, SharedTable& table, int side);
bool ChallengeInClub(Stage& stage, SharedTable& table, int side);
bool Talk(Stage& stage, int side);   // after the match: the second one hears the first
bool ChallengePartner(Stage& stage); // from the result of a match against one

// Plays from the lobby to the result. It never runs far ahead of the other game. False: it got stuck.
bool PlayMatch(SharedTable& table, int side, const MatchOptions& options);
