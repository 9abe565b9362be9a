// Object graphs are records in a binary format that names each type and member: see ObjectGraph.h.
// OBJECT_CLASS gives a record these names. Here are the records that several kinds of graphs hold. All of it
// is sent: names and order stay.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/wire/ObjectGraph.h"

namespace game::graph {

// The Members whose names are sent as they stand here. It repeats itself for each name, as FIELDS does: see
// engine/base/Fields.h.
#define MEMBERS(...) FIELDS_X0(MEMBERS_EACH(__VA_ARGS__))
#define MEMBERS_EACH(field, ...)                                                                             \
    Member{#field, &Self::field} __VA_OPT__(, MEMBERS_AGAIN FIELDS_PAREN(__VA_ARGS__))
#define MEMBERS_AGAIN() MEMBERS_EACH
// `name`: without "GameLogic." in front. Then a Member for each member; none for an enum.
#define OBJECT_CLASS(Type, name, ...)                                                                        \
    template <> struct ObjectClass<Type> {                                                                   \
        using Self = Type;                                                                                   \
        static std::string Name() { return "GameLogic." name; }                                              \
        static constexpr std::tuple members{__VA_ARGS__};                                                    \
    }

OBJECT_CLASS(EquipAttribute, "Data.Net.EquipAttribute");
OBJECT_CLASS(EquipItem, "Data.Net.EquipItem",
             MEMBERS(uuid, id, level, exp, remainDuration, locked, quality, volume, weight, speed, aim, trail,
                     curAttr, curAttrValue));

}
