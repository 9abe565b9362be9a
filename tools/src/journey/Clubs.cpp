#include "tools/src/journey/Clubs.h"

#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/src/journey/Looks.h"

using namespace engine;
using namespace game;

namespace {

constexpr Look kClub[] = {
    {"=social_tab_clubs", "clubs"},
    {"join", "club-joined"},
    {"openChat", "club-chat"},
    {"send", "club-stamps"},
    {"pictures/EmojiPicture", "club-stamp-sent"},
    {"ChatOwn"}, // it is there
    {"hide"},
    {"benefits", "club-bonus"},
    {"close"},
    {"ClubMember", "club-member"},
    {"memberCount"}, // beside the bubble
};

}

bool SeeClubs(Stage& stage) {
    const Object* tabs = FindSeen("tabs");
    if (!tabs) return false;
    stage.Tap(*tabs->Children()[std::size_t(ELobbyPage::Social)]);
    stage.Run(2);
    return LookAt(stage, kClub);
}
