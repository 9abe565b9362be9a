#include "engine/base/Json.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/PlainNumbers.h"

#include <charconv>
#include <nlohmann/json.hpp>

namespace engine {

namespace {

using Node = nlohmann::json;

class JsonWriter final : public FieldVisitor {
public:
    explicit JsonWriter(bool readable) : readable(readable) {}
    using FieldVisitor::operator();

    void operator()(const char* name, bool& value) override { Begin(name) += value ? "true" : "false"; }
    void operator()(const char* name, std::int32_t& value) override { Begin(name) += std::to_string(value); }
    void operator()(const char* name, std::int64_t& value) override { Begin(name) += std::to_string(value); }
    void operator()(const char* name, float& value) override { Real(name, value); }
    void operator()(const char* name, double& value) override { Real(name, value); }
    void operator()(const char* name, std::string& value) override {
        Begin(name);
        Quote(value);
    }

    std::string text;

private:
    bool Enter(const char* name) override { return Open(name, '{', '}'); }
    bool EnterList(const char* name, std::size_t&) override { return Open(name, '[', ']'); }
    bool EnterMap(const char* name, std::vector<std::string>&) override { return Open(name, '{', '}'); }
    void Leave() override {
        char end = ends.back();
        ends.pop_back();
        if (!isFirst) NewLine();
        text += end;
        isFirst = false;
    }
    bool Presence(const char* name, bool& present) override {
        if (!present) Begin(name) += "null";
        return true;
    }

    std::string& Begin(const char* name) {
        if (!isFirst) text += ',';
        if (!ends.empty()) NewLine();
        isFirst = false;
        if (name) {
            Quote(name);
            text += readable ? ": " : ":";
        }
        return text;
    }
    bool Open(const char* name, char start, char end) {
        Begin(name) += start;
        ends += end;
        isFirst = true;
        return true;
    }
    void NewLine() {
        if (readable) text.append("\n").append(4 * ends.size(), ' ');
    }
    void Quote(std::string_view value) {
        bool isPlain = std::all_of(value.begin(), value.end(),
                                   [](char c) { return c >= 0x20 && c < 0x7f && c != '"' && c != '\\'; });
        if (isPlain) {
            text.append("\"").append(value).append("\"");
        } else {
            const PlainNumbers plain;
            text += Node(value).dump(-1, ' ', !readable, Node::error_handler_t::replace);
        }
    }
    template <class T> void Real(const char* name, T value) {
        if (!std::isfinite(value))
            throw Fault(Concat("JSON can't hold the number ", value, " of ", name ? name : "a list"));
        char buffer[32];
        Begin(name).append(buffer, std::to_chars(buffer, buffer + sizeof buffer, value).ptr);
    }

    bool readable;
    bool isFirst = true;
    std::string ends; // closing brackets still to come
};

class JsonReader final : public FieldVisitor {
public:
    // The document is the only element of an outer list, so that it can be of any type.
    JsonReader(const Node& document, const JsonLimits& limits) : limits(limits) {
        levels.push_back({&document});
    }
    using FieldVisitor::operator();

    void operator()(const char* name, bool& value) override {
        if (const Node* node = Next(name)) value = Expect(node, node->is_boolean(), "a boolean").get<bool>();
    }
    void operator()(const char* name, std::int32_t& value) override { Integer(name, value); }
    void operator()(const char* name, std::int64_t& value) override { Integer(name, value); }
    void operator()(const char* name, float& value) override {
        double wide = value;
        (*this)(name, wide);
        const float narrow = float(wide); // the largest one is written a little larger than it is
        if (!std::isfinite(narrow)) Fail("the number is out of range");
        value = narrow;
    }
    void operator()(const char* name, double& value) override {
        if (const Node* node = Next(name)) value = Expect(node, node->is_number(), "a number").get<double>();
    }
    void operator()(const char* name, std::string& value) override {
        const Node* node = Next(name);
        if (!node) return;
        const auto& text = Expect(node, node->is_string(), "a text").get_ref<const std::string&>();
        CheckLength(text);
        value = text;
    }

private:
    struct Level {
        const Node* node;
        std::size_t index = 0;      // of the next list element
        const char* name = nullptr; // of the field being read
    };

    bool Enter(const char* name) override {
        const Node* node = Next(name);
        if (node) levels.push_back({&Expect(node, node->is_object(), "an object")});
        return node;
    }
    bool EnterList(const char* name, std::size_t& size) override {
        const Node* node = Next(name);
        if (!node) return false;
        levels.push_back({&Expect(node, node->is_array(), "a list")});
        CheckCount(*node);
        size = node->size();
        return true;
    }
    bool EnterMap(const char* name, std::vector<std::string>& keys) override {
        if (!Enter(name)) return false;
        CheckCount(*levels.back().node);
        keys.clear();
        for (auto& [key, node] : levels.back().node->items()) {
            CheckLength(key);
            keys.push_back(key);
        }
        return true;
    }
    void Leave() override { levels.pop_back(); }
    bool Presence(const char* name, bool& present) override {
        const Node* node = Find(name);
        present = node && !node->is_null();
        if (node && !present) Next(name);
        return node;
    }

    const Node* Find(const char* name) const {
        const Level& level = levels.back();
        if (!name) return level.index < level.node->size() ? &(*level.node)[level.index] : nullptr;
        auto found = level.node->find(name);
        return found == level.node->end() ? nullptr : &*found;
    }
    // The value to read, or null when the field keeps what it has.
    const Node* Next(const char* name) {
        const Node* node = Find(name);
        levels.back().name = name;
        if (!name) levels.back().index++;
        return node && !node->is_null() ? node : nullptr;
    }
    template <class T> void Integer(const char* name, T& value) {
        const Node* node = Next(name);
        if (!node) return;
        Expect(node, node->is_number(), "a whole number");
        bool fits = false;
        if (node->is_number_unsigned()) {
            fits = std::in_range<T>(node->get<std::uint64_t>());
        } else if (node->is_number_integer()) {
            fits = std::in_range<T>(node->get<std::int64_t>());
        } else {
            double real = node->get<double>();
            Expect(node, real == std::floor(real), "a whole number");
            fits = real >= double(std::numeric_limits<T>::min()) &&
                   real < -double(std::numeric_limits<T>::min());
        }
        if (!fits) Fail(node->dump() + " is out of range");
        value = node->get<T>();
    }
    void CheckLength(const std::string& text) const {
        if (text.size() > limits.text) Fail("the text is too long");
    }
    void CheckCount(const Node& list) const {
        if (list.size() > limits.list && !list.begin()->is_number()) Fail("the list is too long");
    }
    const Node& Expect(const Node* node, bool isRight, const char* what) const {
        if (!isRight) Fail(Concat("expected ", what, ", found ", node->type_name()));
        return *node;
    }
    [[noreturn]] void Fail(const std::string& what) const {
        std::string path;
        for (auto& level : std::span(levels).subspan(1)) {
            if (level.name) {
                path += (path.empty() ? "" : ".") + std::string(level.name);
            } else {
                path += Concat('[', level.index - 1, ']');
            }
        }
        throw std::runtime_error(path.empty() ? what : path + ": " + what);
    }

    const JsonLimits limits;
    std::vector<Level> levels;
};

// Before anything is built. The parser can't tell: with a callback it takes quadratic time for long lists.
void CheckLimits(std::string_view text, const JsonLimits& limits) {
    if (text.size() > limits.size) throw std::runtime_error("the text is too long");
    int depth = 0, values = 0;
    bool isQuoted = false;
    for (std::size_t i = 0; i < text.size(); i++) {
        const char c = text[i];
        if (c == '"') isQuoted = !isQuoted;
        if (isQuoted) {
            if (c == '\\') i++;
            continue;
        }
        const bool opens = c == '[' || c == '{';
        depth += opens - (c == ']' || c == '}');
        values += opens || c == ',';
        if (depth > limits.depth) throw std::runtime_error("nested too deeply");
        if (values > limits.values) throw std::runtime_error("too many values");
    }
}

// Texts that were cut within a character end in half of a surrogate pair, which the parser refuses.
std::string ReplaceHalfCharacters(std::string_view text) {
    auto unitAt = [&](std::size_t at) {
        unsigned unit = 0;
        if (at + 6 > text.size() || text[at] != '\\' || text[at + 1] != 'u') return 0u;
        auto end = text.data() + at + 6;
        return std::from_chars(text.data() + at + 2, end, unit, 16).ptr == end ? unit : 0u;
    };
    std::string out(text);
    for (std::size_t at = text.find('\\'); at != text.npos; at = text.find('\\', at)) {
        unsigned unit = unitAt(at);
        bool isPair = unit >= 0xd800 && unit < 0xdc00 && unitAt(at + 6) >= 0xdc00 && unitAt(at + 6) < 0xe000;
        if (unit >= 0xd800 && unit < 0xe000 && !isPair) out.replace(at, 6, "\\ufffd");
        at += isPair ? 12 : 2;
    }
    return out;
}

}

std::string detail::WriteJson(RecordRef value, bool readable) {
    JsonWriter writer(readable);
    value.visit(value.record, writer);
    if (readable) writer.text += '\n';
    return std::move(writer.text);
}

JsonResult ReadJsonInto(RecordRef value, std::string_view text, const JsonLimits& limits) {
    const PlainNumbers plain;
    try {
        CheckLimits(text, limits);
        Node document = Node::array();
        document.push_back(Node::parse(ReplaceHalfCharacters(text)));
        JsonReader reader(document, limits);
        value.visit(value.record, reader);
    } catch (const std::exception& error) {
        constexpr std::size_t kLongest = 200; // it repeats what was read last
        std::string text = error.what();
        if (text.size() > kLongest) {
            std::size_t end = kLongest;
            while ((text[end] & 0xC0) == 0x80) end--; // within a character
            text.resize(end);
        }
        return {std::move(text)};
    }
    return {};
}

}
