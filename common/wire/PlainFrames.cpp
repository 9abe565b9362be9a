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

// The value of a frame's own `data`, as it stands there; empty when it has none.
std::string_view DataOf(std::string_view frame) {
    int depth = 0;
    std::size_t data = frame.npos;
    for (std::size_t i = 0; i < frame.size(); i++) {
        const char c = frame[i];
        if (c == '"') {
            const std::size_t text = i++;
            while (i < frame.size() && frame[i] != '"') i += frame[i] == '\\' ? 2 : 1;
            const std::size_t next = frame.find_first_not_of(kBlanks, i + 1);
            if (depth == 1 && next != frame.npos && frame[next] == ':' &&
                frame.substr(text, i + 1 - text) == kData)
                data = next + 1;
            continue;
        }
        const bool closes = c == '}' || c == ']';
        if (depth == 1 && data != frame.npos && (closes || c == ','))
            return engine::Trim(frame.substr(data, i - data));
        depth += (c == '{' || c == '[') - closes;
    }
    return {};
}

void Replace(std::string& frame, std::string_view data, std::string_view by) {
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
    const auto text = DecodePayload(data.substr(1, data.size() - 2));
    if (text && IsRecord(*text)) Replace(frame, data, *text);
    return frame;
}

std::string FromPlainFrame(std::string frame) {
    if (!IsPlainFrame(frame) || !IsRecord(frame)) return frame;
    const std::string_view data = DataOf(frame);
    if (data.starts_with('{')) Replace(frame, data, engine::Concat('"', GetEncryptedData(data), '"'));
    return frame;
}

}
