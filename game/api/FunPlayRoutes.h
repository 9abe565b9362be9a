// The timed fun modes.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>

namespace game {

enum class FunPlayType;
struct FunPlayUploadResultResponse;

namespace NetworkManager {

IRequest* GetFunPlayInfo(Callback<> callback);
IRequest* LeaveFunPlayUnthrown(Callback<> callback); // its try comes back
IRequest* FunPlayWatchAd(FunPlayType type, Callback<> callback);
IRequest* StartFunPlay(FunPlayType type, Callback<> callback);
IRequest* UploadFunPlayResult(FunPlayType type, int score,
                              Callback<std::optional<FunPlayUploadResultResponse>> callback);

}

}
