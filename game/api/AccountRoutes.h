// Routes about the account: signing in, joining another provider's account to it, and asking for all that
// it has.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>

namespace game {
enum class ETutorialType;
struct BindAccountResponse;
struct Item;
struct LoginResponse;
struct ServerConfig;
}

namespace game::NetworkManager {

// Tells the addresses of all other routes: it has to come first.
IRequest* DownloadServerConfig(Callback<std::optional<ServerConfig>> callback);
void RequestCountryCode(); // sets SysInfo::country by the address from which the game comes
// Account and mail address are those at another provider, such as Facebook; empty for guests.
IRequest* LoginRequest(const std::string& accountId, const std::string& email,
                       Callback<std::optional<LoginResponse>> callback);
IRequest* BindAccount(const std::string& bindId, Callback<std::optional<BindAccountResponse>> callback);
IRequest* UploadFacebookInfo(const std::string& facebookName, Callback<> callback = {});
// The player's id at the real-name service (AntiAddictionSdkManager).
IRequest* UploadAntiUserIdRequest(const std::string& id, const std::string& userName,
                                  Callback<bool> callback);
IRequest* SetLanguage(const std::string& language, Callback<> callback);
IRequest* FinishTutorial(ETutorialType type); // sent until the server has heard it
IRequest* SyncDataRequest();                  // asks for all that the player has

// For the makers' tools: packs a request, and unpacks a sample reply, item 10, without a server.
IRequest* Test(Callback<std::optional<Item>> callback);

}
