// Invitations to the game, and gifts between friends.
#pragma once
#include "common/records/InviteRecords.h"

namespace game {

class InviteManager : public engine::Entity {
public:
    InviteData data;
};

}
