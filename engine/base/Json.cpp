#include "engine/base/Json.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/PlainNumbers.h"
#include "engine/base/Text.h"

#include <charconv>
#include <nlohmann/json.hpp>
#include <unicode/utf16.h>

namespace engine {

namespace {

using Node = nlohmann::json;

// ---- writing

class JsonWriter final : public FieldVisitor {
public:
    explicit JsonWriter(bool isReadable) : isReadable(isReadable) {}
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
        const char end = ends.back();
        ends.pop_back();
        const bool isEmpty = isFirst;
        if (!isEmpty) NewLine();
        text += end;
        isFirst = false;
    }
    bool Presence(const char* name, bool& isPresent) override {
        if (!isPresent) Begin(name) += "null";
        return true;
    }

    // Writes what stands before a value. Gives `text`, to which the value is added.
    std::string& Begin(const char* name) {
        if (!isFirst) text += ',';
        if (!ends.empty()) NewLine();
        isFirst = false;
        if (name) {
            Quote(name);
            text += isReadable ? ": " : ":";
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
        if (isReadable) text.append("\n").append(4 * ends.size(), ' ');
    }
    void Quote(std::string_view value) {
        const bool isPlain =
            std::ranges::all_of(value, [](char c) { return c >= 0x20 && c < 0x7f && c != '"' && c != '\\'; });
        if (isPlain) { // by far the most, and quicker like this
            text.append("\"").append(value).append("\"");
            return;
        }
        const PlainNumbers plain;
        const bool isAscii = !isReadable;
        text += Node(value).dump(-1, ' ', isAscii, Node::error_handler_t::replace);
    }
    template <class T> void Real(const char* name, T value) {
        if (!std::isfinite(value))
            throw Fault(Concat("JSON can't hold the number ", value, " of ", name ? name : "a list"));
        detail::AppendText(Begin(name), value);
    }

    const bool isReadable;
    bool isFirst = true; // the next value, in its list or object
    std::string ends;    // closing brackets still to come
};

// ---- reading

class JsonReader final : public FieldVisitor {
public:
    // What is read is the only element of a list, `document`, so that it can be of any type.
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
        const Node* node;           // a list or object
        std::size_t index = 0;      // of the next list element
        const char* name = nullptr; // of the field being read
    };

    bool Enter(const char* name) override {
        const Node* node = Next(name);
        if (!node) return false;
        levels.push_back({&Expect(node, node->is_object(), "an object")});
        return true;
    }
    bool EnterList(const char* name, std::size_t& size) override {
        const Node* node = Next(name);
        if (!node) return false;
        CheckCount(Expect(node, node->is_array(), "a list"));
        levels.push_back({node});
        size = node->size();
        return true;
    }
    bool EnterMap(const char* name, std::vector<std::string>& keys) override {
        const Node* node = Next(name);
        if (!node) return false;
        CheckCount(Expect(node, node->is_object(), "an object"));
        keys.clear();
        for (auto& [key, value] : node->items()) {
            CheckLength(key);
            keys.push_back(key);
        }
        levels.push_back({node});
        return true;
    }
    void Leave() override { levels.pop_back(); }
    bool Presence(const char* name, bool& isPresent) override {
        const Node* node = Find(name);
        if (!node) return false;
        isPresent = !node->is_null();
        if (!isPresent) Next(name); // a null has been read with this; a value is still to come
        return true;
    }

    // The field of this name or, without a name, the next list element; null when there is none.
    const Node* Find(const char* name) const {
        const Level& level = levels.back();
        if (!name) return level.index < level.node->size() ? &(*level.node)[level.index] : nullptr;
        auto found = level.node->find(name);
        return found == level.node->end() ? nullptr : &*found;
    }
    // Goes on to that value, and gives it; null when the field keeps what it has.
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
            const double real = node->get<double>();
            Expect(node, real == std::floor(real), "a whole number");
            constexpr double kLeast = double(std::numeric_limits<T>::min()); // exact, unlike the greatest
            fits = real >= kLeast && real < -kLeast;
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
    // Throws, with the path of the field that is being read: "parts[1].id: …".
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

// Looks at the text before anything is built. The parser itself can't stop in time: with a callback that
// tells it to, it takes quadratic time for long lists.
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
        const bool isOpening = c == '[' || c == '{', isClosing = c == ']' || c == '}';
        if (isOpening) depth++;
        if (isClosing) depth--;
        if (isOpening || c == ',') values++;
        if (depth > limits.depth) throw std::runtime_error("nested too deeply");
        if (values > limits.values) throw std::runtime_error("too many values");
    }
}

constexpr std::size_t kEscapeLength = 6; // of "\\ud83d"

// The UTF-16 unit that such an escape at this place stands for; 0 when there is none.
unsigned EscapedUnit(std::string_view text, std::size_t at) {
    if (at + kEscapeLength > text.size() || text[at] != '\\' || text[at + 1] != 'u') return 0;
    unsigned unit = 0;
    const char *digits = text.data() + at + 2, *end = text.data() + at + kEscapeLength;
    return std::from_chars(digits, end, unit, 16).ptr == end ? unit : 0;
}

// Texts that were cut within a character end in half of a surrogate pair, which the parser refuses.
std::string ReplaceHalfCharacters(std::string_view text) {
    std::string out(text);
    std::size_t at = text.find('\\');
    while (at != text.npos) {
        const unsigned unit = EscapedUnit(text, at);
        const bool isPair = U16_IS_LEAD(unit) && U16_IS_TRAIL(EscapedUnit(text, at + kEscapeLength));
        const bool isHalf = U16_IS_SURROGATE(unit) && !isPair;
        if (isHalf) out.replace(at, kEscapeLength, "\\ufffd");     // as long, so that places stay the same
        const std::size_t length = isPair ? 2 * kEscapeLength : 2; // at least a backslash and what it escapes
        at = text.find('\\', at + length);
    }
    return out;
}

}

std::string detail::WriteJson(RecordRef value, bool isReadable) {
    JsonWriter writer(isReadable);
    value.visit(value.record, writer);
    if (isReadable) writer.text += '\n';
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
        return {std::string(FirstBytes(error.what(), kLongest))};
    }
    return {};
}

}
