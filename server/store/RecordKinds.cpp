#include "server/store/RecordKinds.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "server/store/Database.h"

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
    if (sum) record.erase(record[at - 1] == ',' ? at - 1 : at).push_back('}');
    return sum;
}

// What an earlier version has saved only has to be JSON: its next steps may change what is read now.
bool IsReadable(const NewRecord& now, std::string_view text, std::int64_t version) {
    struct Any {
        std::int64_t checksum = 0;
        FIELDS(checksum)
    } any;
    return text.starts_with('{') &&
           engine::ReadJsonInto(version < Database::LatestVersion() ? engine::JsonRef(any) : now.record,
                                text);
}

// What was put aside is left alone. A topic that nobody knows may be another one, damaged: the sum tells.
void Sound(sqlite3_context* context, int, sqlite3_value** values) {
    const std::string_view topic = TextOf(values[1]), text = TextOf(values[2]);
    if (topic.ends_with(" damaged")) return sqlite3_result_int(context, true);
    std::string record(text);
    const auto sum = TakeSum(record);
    const bool isAsSaved = !sum || sum == SumOf(sqlite3_value_int64(values[0]), topic, record);
    const auto kind = All().find(topic);
    sqlite3_result_int(context,
                       isAsSaved && (kind == All().end() ||
                                     IsReadable(kind->second(), text, sqlite3_value_int64(values[3]))));
}

void Summed(sqlite3_context* context, int, sqlite3_value** values) {
    std::string record(TextOf(values[2]));
    if (record.starts_with('{')) record = WithSum(sqlite3_value_int64(values[0]), TextOf(values[1]), record);
    sqlite3_result_text64(context, record.data(), record.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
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
    sqlite3_create_function_v2(connection, "sound", 4, kKind, nullptr, Sound, nullptr, nullptr, nullptr);
    sqlite3_create_function_v2(connection, "summed", 3, kKind, nullptr, Summed, nullptr, nullptr, nullptr);
}

}
