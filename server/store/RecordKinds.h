// All that players have is kept in the table `state`, as one JSON text for each player and topic, such as
// "profile". This knows the type of each topic's records, and guards each text with a checksum. So the
// database can find a damaged one before its player meets it.
#pragma once
#include "engine/base/Json.h"

#include <map>
#include <memory>

struct sqlite3;

namespace game::server {

// A record that every player has; `kTopic` is its name in the database. A new field only needs its place in
// the field list. One that is renamed or gets another type loses what players have: a test then fails, which
// compares the fields with records.txt beside it.
template <class T>
concept PlayerState = engine::Record<T> && std::default_initializable<T> && requires {
    { T::kTopic } -> std::convertible_to<const char*>;
};

namespace RecordKinds {

struct NewRecord {
    std::shared_ptr<void> owner; // keeps alive what `record` refers to
    engine::RecordRef record;
};
using Kinds = std::map<std::string, NewRecord (*)(), std::less<>>; // by topic: makes an empty record

Kinds& All(); // changed only by isKnown

template <PlayerState T> NewRecord Make() {
    const auto record = std::make_shared<T>();
    return {record, engine::JsonRef(*record)};
}
// Adds the type before `main`, if any code mentions isKnown<T>: Visit::Of<T> does, for all that is read.
template <PlayerState T> inline const bool isKnown = All().emplace(T::kTopic, Make<T>).second;

// The checksum is the last field of the saved text, a JSON object. Whoever reads a record skips it.
std::string WithChecksum(std::int64_t player, std::string_view topic, std::string_view record);
std::string WithoutChecksum(std::string record);

// Adds two functions to the SQL of this connection. `sound(player, topic, record, version)` is false if the
// checksum is wrong, or a server with this version of the database can't read the record.
// `summed(player, topic, record)` is the record with its checksum.
void AddSqlFunctions(sqlite3* connection);
// Needs them. Gives a row with `isRight` for each record, and for each identity that a player signs in with.
inline constexpr const char* kCheckEachRow =
    "SELECT sound(player, topic, record, user_version) AS isRight FROM state, pragma_user_version"
    " UNION ALL SELECT player = -negative AND player IS"
    " (SELECT player FROM identity WHERE identity.name = identity_copy.name) FROM identity_copy";
// Ends a statement about the table `state` that is only for records that can't be read.
inline constexpr const char* kWhereWrong =
    " WHERE NOT sound(player, topic, record, (SELECT user_version FROM pragma_user_version))";

}

}
