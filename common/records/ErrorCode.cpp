#include "common/records/ErrorCode.h"

namespace game {

std::string NameOf(EErrorCode code) {
    switch (code) {
#define GAME_ERROR_CODE(name, value)                                                                         \
    case EErrorCode::name:                                                                                   \
        return #name;
        GAME_ERROR_CODES(GAME_ERROR_CODE)
#undef GAME_ERROR_CODE
    }
    return std::to_string(int(code));
}

}
