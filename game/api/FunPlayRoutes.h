// The timed fun modes.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>

namespace game {

enum class FunPlayType;
struct FunPlayUploadResultResponse;

namespace NetworkManager {

IRequest* GetFunPlayInfo(Callback<> callback); // the try of a play that was left unthrown comes back
IRequest* FunPlayWatchAd(FunPlayType type, Callback<> callback);
IRequest* StartFunPlay(FunPlayType type, Callback<> callback);
IRequest* UploadFunPlayResult(FunPlayType type, int score,
                              Callback<std::optional<FunPlayUploadResultResponse>> callback);

}

}
