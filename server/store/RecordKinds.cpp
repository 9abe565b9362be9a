#include "server/store/RecordKinds.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "server/store/Database.h"

#include <boost/crc.hpp>
#include <sqlite3.h>

namespace game::server::RecordKinds {

namespace {

std::string_view TextOf(sqlite3_value* value) {
    auto* text = reinterpret_cast<const char*>(sqlite3_value_text(value));
    return {text ? text : "", std::size_t(sqlite3_value_bytes(value))};
}

std::int64_t ChecksumOf(std::int64_t player, std::string_view topic, std::string_view record) {
    const std::string number = std::to_string(player);
    boost::crc_32_type sum;
    for (const std::string_view part : {std::string_view(number), topic, record}) {
        sum.process_bytes(part.data(), part.size());
        sum.process_byte('\n');
    }
    return sum.checksum();
}

constexpr std::string_view kChecksumField = "\"checksum\":";

// Removes the checksum from the saved text, and returns it; nothing if there is none.
std::optional<std::int64_t> TakeChecksum(std::string& record) {
    const std::size_t field = record.rfind(kChecksumField);
    if (field == record.npos || field == 0 || !record.ends_with('}')) return {};
    const std::size_t digits = field + kChecksumField.size();
    const auto checksum = engine::ParseNumber<std::int64_t>(
        std::string_view(record).substr(digits, record.size() - digits - 1));
    if (!checksum) return {};
    const bool followsComma = record[field - 1] == ',';
    record.resize(followsComma ? field - 1 : field);
    record += '}';
    return checksum;
}

// Of what an earlier version has saved, only the JSON is checked: the steps from that version to this one may
// still change it into what is read now.
bool IsReadable(const NewRecord& now, std::string_view text, std::int64_t version) {
    struct AnyRecord {
        std::int64_t checksum = 0;
        FIELDS(checksum)
    } any;
    const bool isEarlier = version < Database::LatestVersion();
    return text.starts_with('{') && engine::ReadJsonInto(isEarlier ? engine::JsonRef(any) : now.record, text);
}

bool IsSound(std::int64_t player, std::string_view topic, std::string_view saved, std::int64_t version) {
    if (topic.ends_with(" damaged")) return true; // already found, and put aside under this name
    std::string record(saved);
    const auto checksum = TakeChecksum(record);
    if (checksum && checksum != ChecksumOf(player, topic, record)) return false;
    const auto kind = All().find(topic);
    if (kind == All().end()) return true; // nobody reads it, and its name fits the checksum
    return IsReadable(kind->second(), saved, version);
}

// ---- as SQL calls them. No exception may pass through that; only missing memory could throw one

void Sound(sqlite3_context* context, int, sqlite3_value** values) {
    const bool isSound = IsSound(sqlite3_value_int64(values[0]), TextOf(values[1]), TextOf(values[2]),
                                 sqlite3_value_int64(values[3]));
    sqlite3_result_int(context, isSound);
}

void Summed(sqlite3_context* context, int, sqlite3_value** values) {
    std::string record(TextOf(values[2]));
    if (record.starts_with('{'))
        record = WithChecksum(sqlite3_value_int64(values[0]), TextOf(values[1]), record);
    sqlite3_result_text64(context, record.data(), record.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}

}

Kinds& All() {
    static Kinds kinds;
    return kinds;
}

std::string WithChecksum(std::int64_t player, std::string_view topic, std::string_view record) {
    const std::string_view unclosed = record.substr(0, record.size() - 1);
    const bool isEmpty = record.size() <= 2; // "{}"
    return engine::Concat(unclosed, isEmpty ? "" : ",", kChecksumField, ChecksumOf(player, topic, record),
                          '}');
}

std::string WithoutChecksum(std::string record) {
    TakeChecksum(record);
    return record;
}

void AddSqlFunctions(sqlite3* connection) {
    constexpr int kFlags = SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS;
    sqlite3_create_function_v2(connection, "sound", 4, kFlags, nullptr, Sound, nullptr, nullptr, nullptr);
    sqlite3_create_function_v2(connection, "summed", 3, kFlags, nullptr, Summed, nullptr, nullptr, nullptr);
}

}
