// Answers that the line has lost. The server may have done what was asked, and keeps its answer for a while.
// NoteIfLost notes what it was. After the next sign-in, AskForLost asks again (SendAgain) with the old number
// and token, for which the server does nothing a second time. If that answer comes, OnLostTaken tells the
// player; if not, it is noted again.
#pragma once
#include <functional>
#include <string>

namespace game {
class IGameRequest;
}

namespace game::NetworkManager {

struct Route;

struct LostAnswer {
    int number; // of the request
    std::string token, player;
    std::function<void(const LostAnswer&)> ask; // AskAgain makes it
};

// For the answer that is being taken in (Session::Answering): notes its request if the answer is lost and may
// bring something. Otherwise, that request needn't be sent again: its note is deleted.
void NoteIfLost(const Route& route, std::function<void(const LostAnswer&)> ask);
void NoteLost(const LostAnswer& lost);
void SendAgain(const LostAnswer& lost, IGameRequest& request);
// Calls `tell` for each answer that comes, to show the player what it has brought.
void AskForLost(std::function<void()> tell);
void OnLostTaken(); // its late answer has changed the keepers

}
