#include "common/wire/NetMsgHelper.h"

#include "common/records/ServerLine.h"
#include "engine/base/Compress.h"
#include "engine/base/Digest.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

namespace game::NetMsgHelper {

// ---- JSON and payloads

namespace {

constexpr std::string_view kScrambleKey = "q7#Vd}2m;Zt!xE5&Kc*8rP^gW1~Lu%Ha4|Ny@J6j<Bo?S9:Tf3";

// Signs of Base64 that mean something in addresses, and what stands for them.
constexpr std::string_view kBase64 = "+/=", kSubstitutes = "-_.";

constexpr std::size_t kLargestReply = 8 << 20;    // bytes
constexpr std::size_t kLargestRequest = 64 << 10; // bytes

// Done twice, it gives back what there was.
void Scramble(std::string& bytes) {
    for (std::size_t i = 0; i < bytes.size(); i++) bytes[i] ^= kScrambleKey[i % kScrambleKey.size()];
}

// Puts the sign at the same place of `to` for each sign of `from`.
std::string Substitute(std::string text, std::string_view from, std::string_view to) {
    for (char& c : text) {
        const std::size_t place = from.find(c);
        if (place != from.npos) c = to[place];
    }
    return text;
}

std::optional<std::string> Decode(std::string_view payload, std::size_t largest) {
    auto bytes = engine::FromBase64(Substitute(std::string(payload), kSubstitutes, kBase64));
    if (!bytes) return {};
    Scramble(*bytes);
    return engine::Gunzip(*bytes, largest);
}

}

std::string GetEncryptedData(std::string_view json) {
    std::string bytes = engine::Gzip(json);
    Scramble(bytes);
    return Substitute(engine::ToBase64(bytes), kBase64, kSubstitutes);
}

std::optional<std::string> DecodePayload(std::string_view payload) { return Decode(payload, kLargestReply); }
std::optional<std::string> DecodeRequest(std::string_view payload) {
    return Decode(payload, kLargestRequest);
}

std::string GetDecryptedData(std::string_view payload) {
    if (payload.empty()) return {};
    if (auto json = DecodePayload(payload)) return *json;
    engine::LogError("Get decrypted data error: ", payload.size(), " characters are no payload");
    return std::string(payload);
}

// ---- records

namespace {

// Holds all that a server has sent to bounds: numbers to what can be added up, and texts to what their place
// on the screen has room for. The name of its field tells what a text is; these names are sent, and so stay.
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
        // Letters and news, which are shown with room for any length, and what nobody reads.
        for (const char* free : {"content", "token", "url", "avatarUrl"})
            if (field == free) return;

        constexpr std::size_t kLongestParagraph = 1000;
        const bool isParagraph = field == "clubIntroduce" || field == "clubAnnouncement";
        const std::size_t longest = isParagraph ? kLongestParagraph : kLongestLine;
        const auto isPlain = [](char letter) { return letter >= ' ' && letter <= '~'; };
        const bool isFine = text.size() <= longest && std::ranges::all_of(text, isPlain); // as most are
        if (!isFine) text = ServerLine(text, longest);

        const bool isName = field == "name" || field.ends_with("Name");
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

engine::JsonResult Read(engine::RecordRef value, std::string_view json, int mostValues,
                        std::size_t longestText) {
    return engine::ReadJsonInto(value, json,
                                {.size = kLargestReply,
                                 .depth = 32,
                                 .values = mostValues,
                                 .text = longestText,
                                 .list = kLongestList});
}

}

std::string detail::Serialize(engine::RecordRef value) {
    try {
        return engine::detail::WriteJson(value, false);
    } catch (const engine::Fault& fault) {
        engine::LogError("Serialize failed: ", fault.what());
        return {};
    }
}

bool detail::Deserialize(engine::RecordRef value, std::string_view json, std::size_t longestText,
                         bool isEnvelope) {
    const engine::JsonResult result = Read(value, json, 100'000, longestText);
    if (!result) {
        engine::LogError("Deserialize failed: ", result.error);
        return false;
    }
    HoldToBounds hold;
    if (!isEnvelope) value.visit(value.record, hold);
    return true;
}

bool detail::ReadRequest(engine::RecordRef value, std::string_view json, std::size_t longestText) {
    const engine::JsonResult result = Read(value, json, 10'000, longestText);
    if (!result) engine::LogInfo("A request can't be read: ", result.error);
    return bool(result);
}

}
