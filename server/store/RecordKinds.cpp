#include "server/store/RecordKinds.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"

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

std::int64_t SumOf(std::int64_t player, std::string_view topic, std::string_view record) {
    const std::string number = std::to_string(player);
    boost::crc_32_type sum;
    for (const std::string_view part : {std::string_view(number), topic, record}) {
        sum.process_bytes(part.data(), part.size());
        sum.process_byte('\n');
    }
    return sum.checksum();
}

constexpr std::string_view kSum = "\"checksum\":"; // the last field

// Takes it out of the record.
std::optional<std::int64_t> TakeSum(std::string& record) {
    const std::size_t at = record.rfind(kSum);
    if (at == record.npos || at == 0 || !record.ends_with('}')) return {};
    const std::size_t digits = at + kSum.size();
    const auto sum = engine::ParseNumber<std::int64_t>(
        std::string_view(record).substr(digits, record.size() - digits - 1));
    if (sum) record.replace(record[at - 1] == ',' ? at - 1 : at, record.npos, "}");
    return sum;
}

// As with what can't be read, a topic that nobody knows is left alone, such as that of a record put aside.
void Sound(sqlite3_context* context, int, sqlite3_value** values) {
    if (!All().contains(TextOf(values[1]))) return sqlite3_result_int(context, true);
    std::string record(TextOf(values[2]));
    const auto sum = TakeSum(record);
    sqlite3_result_int(context,
                       !sum || sum == SumOf(sqlite3_value_int64(values[0]), TextOf(values[1]), record));
}

}

const Kinds& All() { return Known(); }

bool Add(const char* topic, NewRecord (*make)()) { return Known().emplace(topic, make).second; }

std::string WithSum(std::int64_t player, std::string_view topic, std::string_view record) {
    return engine::Concat(record.substr(0, record.size() - 1), record.size() > 2 ? "," : "", kSum,
                          SumOf(player, topic, record), '}');
}

std::string WithoutSum(std::string record) {
    TakeSum(record);
    return record;
}

void Teach(sqlite3* connection) {
    constexpr int kKind = SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS;
    sqlite3_create_function_v2(connection, "readable", 2, kKind, nullptr, Readable, nullptr, nullptr,
                               nullptr);
    sqlite3_create_function_v2(connection, "sound", 3, kKind, nullptr, Sound, nullptr, nullptr, nullptr);
}

}
