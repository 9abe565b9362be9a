#include "server/store/RecordKinds.h"

#include <sqlite3.h>

namespace game::server::RecordKinds {

namespace {

Kinds& Known() {
    static Kinds kinds;
    return kinds;
}

std::string_view TextOf(sqlite3_value* value) {
    auto* text = reinterpret_cast<const char*>(sqlite3_value_text(value));
    return {text ? text : "", std::size_t(sqlite3_value_bytes(value))};
}

bool IsReadable(std::string_view topic, std::string_view text) {
    const auto kind = All().find(topic);
    return kind == All().end() ||
           (text.starts_with('{') && engine::ReadJsonInto(kind->second().record, text));
}

void Readable(sqlite3_context* context, int, sqlite3_value** values) {
    sqlite3_result_int(context, IsReadable(TextOf(values[0]), TextOf(values[1])));
}

}

const Kinds& All() { return Known(); }

bool Add(const char* topic, NewRecord (*make)()) { return Known().emplace(topic, make).second; }

void Teach(sqlite3* connection) {
    sqlite3_create_function_v2(connection, "readable", 2, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr,
                               Readable, nullptr, nullptr, nullptr);
}

}
