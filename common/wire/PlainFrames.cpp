#include "common/wire/PlainFrames.h"

#include "common/records/CommonRecords.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/base/PlainNumbers.h"

#include <nlohmann/json.hpp>

namespace game::NetMsgHelper {

namespace {

constexpr std::string_view kData = "\"data\"";

// Applies `change` to the frame's `data`. Returns the frame unchanged when `change` refuses that, or when it
// nests too deeply.
template <class Change> std::string ChangeData(std::string frame, const Change& change) {
    constexpr engine::JsonLimits kLimits{.size = 1 << 20, .depth = 32, .values = 100'000};
    EmptyResponse none;
    if (!engine::ReadJsonInto(engine::JsonRef(none), frame, kLimits)) return frame;
    const engine::PlainNumbers plain;
    nlohmann::ordered_json all = nlohmann::ordered_json::parse(frame, nullptr, false);
    if (!all.is_object() || !all.contains("data") || !change(all["data"])) return frame;
    return all.dump(-1, ' ', true, nlohmann::ordered_json::error_handler_t::replace);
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
    return ChangeData(std::move(frame), [](auto& data) {
        const auto text = data.is_string() ? DecodePayload(data.template get<std::string>()) : std::nullopt;
        if (text) data = std::decay_t<decltype(data)>::parse(*text, nullptr, false);
        return text && !data.is_discarded();
    });
}

std::string FromPlainFrame(std::string frame) {
    if (!IsPlainFrame(frame)) return frame;
    return ChangeData(std::move(frame), [](auto& data) {
        const bool isRecord = data.is_object();
        if (isRecord) data = GetEncryptedData(data.dump());
        return isRecord;
    });
}

}
