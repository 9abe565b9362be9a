#include "common/wire/PlainFrames.h"

#include "common/records/CommonRecords.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace game::NetMsgHelper {

namespace {

constexpr std::string_view kData = "\"data\"", kBlanks = " \t\r\n";

bool IsRecord(std::string_view json) {
    constexpr engine::JsonLimits kLimits{.size = 1 << 20, .depth = 32, .values = 10'000};
    EmptyResponse none;
    return json.starts_with('{') && engine::ReadJsonInto(engine::JsonRef(none), json, kLimits);
}

// Where the text ends that begins with the quote at `begin`: after its closing quote.
std::size_t EndOfText(std::string_view json, std::size_t begin) {
    std::size_t i = begin + 1;
    while (i < json.size() && json[i] != '"') i += json[i] == '\\' ? 2 : 1;
    return i + 1;
}

// The value of a frame's own `data`, as it stands there, not that of a record within; empty when it has none.
// Only this part of a frame is changed: reading and writing it as a whole could lose fields that aren't known
// here. The frame must be JSON: see IsRecord.
std::string_view DataOf(std::string_view frame) {
    int depth = 0;                  // 1: in the frame itself
    std::size_t value = frame.npos; // where that of `data` begins, once it is found
    std::size_t i = 0;
    while (i < frame.size()) {
        const char c = frame[i];
        if (c == '"') {
            const std::size_t end = EndOfText(frame, i);
            const std::size_t next = frame.find_first_not_of(kBlanks, end);
            const bool isName = next != frame.npos && frame[next] == ':';
            if (depth == 1 && isName && frame.substr(i, end - i) == kData) value = next + 1;
            i = end;
            continue;
        }
        const bool opens = c == '{' || c == '[';
        const bool closes = c == '}' || c == ']';
        if (depth == 1 && value != frame.npos && (closes || c == ','))
            return engine::Trim(frame.substr(value, i - value));
        if (opens) depth++;
        if (closes) depth--;
        i++;
    }
    return {};
}

// `data`: that part of the frame, as DataOf returns it.
void ReplaceData(std::string& frame, std::string_view data, std::string_view by) {
    frame.replace(std::size_t(data.data() - frame.data()), data.size(), by);
}

}

std::string FrameData(const std::string& payload) {
    return payload.starts_with('{') ? payload : '"' + payload + '"';
}

bool IsPlainFrame(std::string_view frame) {
    const std::size_t name = frame.find(kData);
    if (name == frame.npos) return false;
    const std::size_t value = frame.find_first_not_of(" \t\r\n:", name + kData.size());
    return value != frame.npos && frame[value] == '{';
}

std::string ToPlainFrame(std::string frame) {
    const std::string_view data = IsRecord(frame) ? DataOf(frame) : "";
    if (!data.starts_with('"')) return frame;
    const std::string_view payload = data.substr(1, data.size() - 2); // without its quotes
    const auto record = DecodePayload(payload);
    if (record && IsRecord(*record)) ReplaceData(frame, data, *record);
    return frame;
}

std::string FromPlainFrame(std::string frame) {
    if (!IsPlainFrame(frame) || !IsRecord(frame)) return frame;
    const std::string_view data = DataOf(frame);
    if (data.starts_with('{')) ReplaceData(frame, data, engine::Concat('"', GetEncryptedData(data), '"'));
    return frame;
}

}
