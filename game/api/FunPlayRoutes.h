// Routes about the timed fun modes, which FunPlayDataKeeper keeps.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>

namespace game {
enum class FunPlayType;
struct FunPlayUploadResultResponse;
}

namespace game::NetworkManager {

// If the last play was left before its first throw, the server gives the try back.
IRequest* GetFunPlayInfo(Callback<> callback);
IRequest* FunPlayWatchAd(FunPlayType type, Callback<> callback); // the player has watched a video for a try
IRequest* StartFunPlay(FunPlayType type, Callback<> callback);
IRequest* UploadFunPlayResult(FunPlayType type, int score,
                              Callback<std::optional<FunPlayUploadResultResponse>> callback);

}
