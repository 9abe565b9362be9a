#include "game/ui/battle/BowlingOperationUI.h"

namespace game {

REGISTER_COMPONENT(BowlingOperationUI)

}
