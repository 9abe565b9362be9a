#pragma once
#include "common/records/ErrorCode.h"

namespace game::GameUtil {

// The message for a failed request: no connection, or another reason.
const std::string& TroubleText(EErrorCode code);

}
