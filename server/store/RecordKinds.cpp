#include "server/store/RecordKinds.h"

#include <map>
#include <sqlite3.h>

namespace game::server::RecordKinds {

namespace {

using Kinds = std::map<std::string, bool (*)(std::string_view), std::less<>>;

Kinds& All() {
    static Kinds kinds;
    return kinds;
}

std::string_view TextOf(sqlite3_value* value) {
    auto* text = reinterpret_cast<const char*>(sqlite3_value_text(value));
    return {text ? text : "", std::size_t(sqlite3_value_bytes(value))};
}

void Readable(sqlite3_context* context, int, sqlite3_value** values) {
    const auto kind = All().find(TextOf(values[0]));
    sqlite3_result_int(context, kind == All().end() || kind->second(TextOf(values[1])));
}

}

bool Add(const char* topic, bool (*isReadable)(std::string_view)) {
    return All().emplace(topic, isReadable).second;
}

void Teach(sqlite3* connection) {
    sqlite3_create_function_v2(connection, "readable", 2, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr,
                               Readable, nullptr, nullptr, nullptr);
}

}
