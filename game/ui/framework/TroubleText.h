#pragma once
#include "common/records/ErrorCode.h"

namespace game::GameUtil {

// What the player is told about a fault: the connection, or what else it was.
const std::string& TroubleText(EErrorCode code);

}
