// What the texts in the table `state` are, so that one which can't be read is found before a player meets it.
#pragma once
#include "engine/base/Json.h"

#include <map>
#include <memory>

struct sqlite3;

namespace game::server {

// A record that every player has; `kTopic` is its name in the database. A new field only needs its place in
// the field list. One that is renamed or gets another type loses what players have; records.txt beside the
// tests tells.
template <class T>
concept PlayerState = engine::Record<T> && std::default_initializable<T> && requires {
    { T::kTopic } -> std::convertible_to<const char*>;
};

namespace RecordKinds {

struct NewRecord {
    std::shared_ptr<void> owner;
    engine::RecordRef record;
};
using Kinds = std::map<std::string, NewRecord (*)(), std::less<>>; // by topic

const Kinds& All();
bool Add(const char* topic, NewRecord (*make)());

template <PlayerState T> NewRecord Make() {
    const auto record = std::make_shared<T>();
    return {record, engine::JsonRef(*record)};
}
// Of every type that is used somewhere.
template <PlayerState T> inline const bool isKnown = Add(T::kTopic, Make<T>);

// As the database keeps a record: with a sum of it as one more field, which no reader minds.
std::string WithSum(std::int64_t player, std::string_view topic, std::string_view record);
std::string WithoutSum(std::string record);

// Gives the connection the functions `sound(player, topic, record, version)`, false if the sum is wrong or a
// server of that version can't read it, and `summed(player, topic, record)`, the record with its sum.
void Teach(sqlite3* connection);
// Whether each row `isRight` on which it depends what players own.
inline constexpr const char* kRows =
    "SELECT sound(player, topic, record, user_version) AS isRight FROM state, pragma_user_version"
    " UNION ALL SELECT player = -negative AND player IS"
    " (SELECT player FROM identity WHERE identity.name = identity_copy.name) FROM identity_copy";

}

}
