#include "common/wire/NetMsgHelper.h"

#include "common/records/ServerLine.h"
#include "common/wire/DecodeRequest.h"
#include "engine/base/Compress.h"
#include "engine/base/Digest.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

namespace game::NetMsgHelper {

namespace {

constexpr std::string_view kScrambleKey =
    "q7#Vd}2m;Zt!xE5&Kc*8rP^gW1~Lu%Ha4|Ny@J6j<Bo?S9:Tf3)Ri{C0+Xk=MwQ[e/Gp>D_h]Ub.A,vsYzFlI(nO'$-\"`";
constexpr std::size_t kKeyLength = 50;
constexpr std::string_view kBase64 = "+/=", kSubstitutes = "-_.";

constexpr std::size_t kLargestReply = 8 << 20;

void Scramble(std::string& bytes) { // and back
    for (std::size_t i = 0; i < bytes.size(); i++) bytes[i] ^= kScrambleKey[i % kKeyLength];
}

engine::JsonResult Read(engine::RecordRef value, std::string_view json, int mostValues,
                        std::size_t longestText) {
    return engine::ReadJsonInto(value, json,
                                {.size = kLargestReply,
                                 .depth = 32,
                                 .values = mostValues,
                                 .text = longestText,
                                 .list = kLongestList});
}

// Whatever a server writes is a line that its place has room for, except the words of letters and news, and
// a number that can be added to others.
class HoldToBounds final : public engine::FieldVisitor {
public:
    using FieldVisitor::operator();
    void operator()(const char*, bool&) override {}
    void operator()(const char*, std::int32_t& number) override { Hold(number); }
    void operator()(const char*, std::int64_t& number) override { Hold(number); }
    void operator()(const char*, float&) override {}
    void operator()(const char*, double&) override {}
    void operator()(const char* name, std::string& text) override {
        const std::string_view field = name ? name : "";
        for (const char* free : {"content", "token", "url", "avatarUrl"})
            if (field == free) return;
        constexpr std::size_t kParagraph = 1000;
        const bool isParagraph = field == "clubIntroduce" || field == "clubAnnouncement";
        const std::size_t most = isParagraph ? kParagraph : kLongestLine;
        const auto isPlain = [](char letter) { return letter >= ' ' && letter <= '~'; };
        if (text.size() > most || !std::ranges::all_of(text, isPlain)) text = ServerLine(text, most);
        const bool isName = field == "name" || field.ends_with("Name"); // which goes into sentences
        if (isName) text = ServerName(text);
    }

private:
    template <class T> static void Hold(T& number) {
        number = std::clamp(number, -kHighestAmount<T>, kHighestAmount<T>);
    }
    bool Enter(const char*) override { return true; }
    bool EnterList(const char*, std::size_t&) override { return true; }
    bool EnterMap(const char*, std::vector<std::string>&) override { return false; } // addresses
    void Leave() override {}
    bool Presence(const char*, bool&) override { return true; }
};

std::string Substitute(std::string text, std::string_view from, std::string_view to) {
    for (char& c : text)
        if (auto at = from.find(c); at != from.npos) c = to[at];
    return text;
}

std::optional<std::string> Decode(std::string_view payload, std::size_t limit) {
    auto bytes = engine::FromBase64(Substitute(std::string(payload), kSubstitutes, kBase64));
    if (!bytes) return {};
    Scramble(*bytes);
    return engine::Gunzip(*bytes, limit);
}

}

std::string GetEncryptedData(std::string_view json) {
    std::string bytes = engine::Gzip(json);
    Scramble(bytes);
    return Substitute(engine::ToBase64(bytes), kBase64, kSubstitutes);
}

std::optional<std::string> DecodePayload(std::string_view payload) { return Decode(payload, kLargestReply); }

std::optional<std::string> DecodeRequest(std::string_view payload) {
    constexpr std::size_t kLargest = 64 << 10;
    return Decode(payload, kLargest);
}

std::string GetDecryptedData(std::string_view payload) {
    if (payload.empty()) return {};
    if (auto json = DecodePayload(payload)) return *json;
    engine::LogError("Get decrypted data error: ", payload.size(), " characters are no payload");
    return std::string(payload);
}

std::string detail::Serialize(engine::RecordRef value) {
    try {
        return engine::detail::WriteJson(value, false);
    } catch (const engine::Fault& fault) {
        engine::LogError("Serialize failed: ", fault.what());
        return {};
    }
}

bool detail::Deserialize(engine::RecordRef value, std::string_view json, std::size_t longestText) {
    const auto result = Read(value, json, 100'000, longestText);
    if (!result) engine::LogError("Deserialize failed: ", result.error);
    HoldToBounds hold;
    if (result && longestText < kAnyLength) value.visit(value.record, hold);
    return bool(result);
}

bool detail::ReadRequest(engine::RecordRef value, std::string_view json, std::size_t longestText) {
    const auto result = Read(value, json, 10'000, longestText);
    if (!result) engine::LogInfo("A request can't be read: ", result.error);
    return bool(result);
}

}
