// What players read when a request fails: one text for each status, whoever has asked.
#pragma once
#include "common/records/ErrorCode.h"

#include <string>

namespace game::GameUtil {

// The line or the server is at fault, so that another try may help. Everything else is the server's answer.
bool IsFailure(EErrorCode code);

// `player`: whom the request was about, for texts that name them.
std::string TroubleText(EErrorCode code, const std::string& player = {});

}
