// An owned ball or pin, as the servers send it.
#pragma once
#include "engine/base/Fields.h"

namespace game {

enum class EquipAttribute { Volume, Weight, Speed, Aim, Trail };

struct EquipItem {
    std::string uuid;
    int id = 0; // row of the equipment table
    int level = 0;
    int exp = 0;
    std::int64_t remainDuration = 0; // seconds left; 0: for good
    bool locked = false;
    int quality = 0;
    int volume = 0;
    int weight = 0;
    int speed = 0;
    int aim = 0;
    int trail = 0;
    EquipAttribute curAttr = EquipAttribute::Volume;
    int curAttrValue = 0;
    FIELDS(uuid, id, level, exp, remainDuration, locked, quality, volume, weight, speed, aim, trail, curAttr,
           curAttrValue)
};

}
