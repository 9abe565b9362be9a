// What the texts in the table `state` are, so that one which can't be read is found before a player meets it.
#pragma once
#include "engine/base/Json.h"

struct sqlite3;

namespace game::server {

// A record that every player has; `kTopic` is its name in the database. A new field only needs its place in
// the field list.
template <class T>
concept PlayerState = engine::Record<T> && std::default_initializable<T> && requires {
    { T::kTopic } -> std::convertible_to<const char*>;
};

namespace RecordKinds {

bool Add(const char* topic, bool (*isReadable)(std::string_view record));

template <PlayerState T> bool IsReadable(std::string_view text) {
    T record;
    return text.starts_with('{') && engine::ReadJsonInto(engine::JsonRef(record), text);
}
// Of every type that is used somewhere.
template <PlayerState T> inline const bool isKnown = Add(T::kTopic, IsReadable<T>);

// Gives the connection the function `readable(topic, record)`. What nobody reads is as it should be.
void Teach(sqlite3* connection);

}

}
