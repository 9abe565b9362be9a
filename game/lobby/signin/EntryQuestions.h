// What players are told and asked on their way into the game (LoginWindow.cpp). Tasks end when it goes on;
// none needs its arguments after its first wait.
#pragma once
#include "game/core/util/Util.h"
#include "game/lobby/signin/Answer.h"
#include "game/net/NetAsyncOperation.h"
#include "game/ui/openings/BulletinWindowData.h"

namespace game {

// ---- before any server hears of the player

engine::Task AgreeToTerms();
// The game was started with a server's address that is none. Only another start can name another one.
engine::Task RefuseWrongAddress();
// The key in the player's files is the account of a guest. If it is lost, the player may put it back; nobody
// becomes another guest without having been asked.
engine::Task FindKey();
// Without a saved key, an account on somebody else's server would be lost when the game closes. The player's
// own server says by itself when there is no room.
engine::Task KeepKey();

// ---- the server

// Says why something has failed, in the usual words or in those of `why`, and asks whether to try again.
Answer AskToTryAgain(const LogicException& failure, const std::string& no, std::string why = "");
engine::Task AskToConnectAgain(const LogicException& failure);
engine::Task AskForUpdate(Util::VersionNumber newest);
// An old server doesn't know this player by the id that the game has now: it would begin another account.
engine::Task TellThatServerIsOld();
engine::Task ShowBulletin(const BulletinWindowData& letter);
engine::Task TellThatServerIsClosed(const GameBulletin& why);
engine::Task TellWhyItReloaded();

// ---- the account

std::string WhyAccountIsGone(); // from the server; the log says so, too
std::string WhereProgressIs();  // on another server
// `begin` is the key of the button that goes on, with a new account; the other one quits.
engine::Task AskToBegin(const std::string& why, const char* begin);

}
