#include "server/store/RecordKinds.h"

#include <boost/crc.hpp>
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

void Checksum(sqlite3_context* context, int count, sqlite3_value** values) {
    boost::crc_32_type sum;
    for (int i = 0; i < count; i++) {
        const std::string_view text = TextOf(values[i]);
        sum.process_bytes(text.data(), text.size());
        sum.process_byte('\n');
    }
    sqlite3_result_int64(context, sum.checksum());
}

}

const Kinds& All() { return Known(); }

bool Add(const char* topic, NewRecord (*make)()) { return Known().emplace(topic, make).second; }

void Teach(sqlite3* connection) {
    constexpr int kKind = SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS;
    sqlite3_create_function_v2(connection, "readable", 2, kKind, nullptr, Readable, nullptr, nullptr,
                               nullptr);
    sqlite3_create_function_v2(connection, "checksum", -1, kKind, nullptr, Checksum, nullptr, nullptr,
                               nullptr);
}

}
