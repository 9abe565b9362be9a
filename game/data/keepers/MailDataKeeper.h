// The player's mail. It keeps nothing yet.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class MailDataKeeper : public engine::Entity {};

}
