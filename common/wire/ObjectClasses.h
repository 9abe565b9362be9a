// Object graphs are records in a binary format that names each type and member: see ObjectGraph.h.
// OBJECT_CLASS gives a record these names. Here are the records that several kinds of graphs hold. All of it
// is sent: names and order stay.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/wire/ObjectGraph.h"

namespace game::graph {

// `name`: without "GameLogic." in front. Then a Member for each member; none for an enum.
#define OBJECT_CLASS(Type, name, ...)                                                                        \
    template <> struct ObjectClass<Type> {                                                                   \
        using Self = Type;                                                                                   \
        static std::string Name() { return "GameLogic." name; }                                              \
        static constexpr std::tuple members{__VA_ARGS__};                                                    \
    }

OBJECT_CLASS(EquipAttribute, "Data.Net.EquipAttribute");
OBJECT_CLASS(EquipItem, "Data.Net.EquipItem", Member{"uuid", &Self::uuid}, Member{"id", &Self::id},
             Member{"level", &Self::level}, Member{"exp", &Self::exp},
             Member{"remainDuration", &Self::remainDuration}, Member{"locked", &Self::locked},
             Member{"quality", &Self::quality}, Member{"volume", &Self::volume},
             Member{"weight", &Self::weight}, Member{"speed", &Self::speed}, Member{"aim", &Self::aim},
             Member{"trail", &Self::trail}, Member{"curAttr", &Self::curAttr},
             Member{"curAttrValue", &Self::curAttrValue});

}
