// The account: signing in, bindings, the state of everything.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>

namespace game {

enum class ETutorialType;
struct BindAccountResponse;
struct Item;
struct LoginResponse;
struct ServerConfig;

namespace NetworkManager {

// Both are those of another provider, empty for guests.
IRequest* LoginRequest(const std::string& accountId, const std::string& email,
                       Callback<std::optional<LoginResponse>> callback);
IRequest* DownloadServerConfig(Callback<std::optional<ServerConfig>> callback); // known before all others
void RequestCountryCode(); // sets SysInfo::country by the game's public IP address
// Encodes a request and decodes a sample reply without a server, to test both. The reply is item 10.
IRequest* Test(Callback<std::optional<Item>> callback);
IRequest* BindAccount(const std::string& bindId, Callback<std::optional<BindAccountResponse>> callback);
IRequest* UploadFacebookInfo(const std::string& facebookName, Callback<> callback = {});
IRequest* UploadAntiUserIdRequest(const std::string& id, const std::string& userName,
                                  Callback<bool> callback);
IRequest* SetLanguage(const std::string& language, Callback<> callback);
IRequest* FinishTutorial(ETutorialType type); // told until the server has heard it
IRequest* SyncDataRequest();
// After a new sign-in, for what the line had lost before. `tell` is called after each answer that has come.
void AskForLost(std::function<void()> tell);

}

}
