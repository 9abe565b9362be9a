// Files of one folder are compiled together, and could live on each other's includes. Editors, and whoever
// adds a file, compile each by itself.
#include "engine/base/Log.h"
#include "tests/house/Sources.h"

#include <set>
#include <unordered_map>
#include <unordered_set>

namespace {

// Where common names of the standard library are. Those of engine/base/Standard.h are everywhere.
const std::map<std::string_view, std::vector<std::string_view>> kStandardNames = {
    {"any", {"any", "any_cast"}},
    {"charconv", {"from_chars", "to_chars"}},
    {"condition_variable", {"condition_variable", "condition_variable_any"}},
    {"cstring", {"memchr", "memcmp", "memcpy", "memmove", "memset", "strerror", "strlen"}},
    {"deque", {"deque"}},
    {"fstream", {"fstream", "ifstream", "ofstream"}},
    {"future", {"async", "future", "promise"}},
    {"iostream", {"cerr", "cin", "cout"}},
    {"list", {"list"}},
    {"numeric", {"accumulate", "inner_product", "iota", "partial_sum"}},
    {"queue", {"priority_queue", "queue"}},
    {"random", {"discrete_distribution", "mt19937", "random_device", "uniform_int_distribution"}},
    {"regex", {"regex", "regex_match", "regex_replace", "regex_search", "smatch"}},
    {"set", {"multiset", "set"}},
    {"typeindex", {"type_index"}},
    {"unordered_set", {"unordered_set"}},
    {"variant", {"get_if", "holds_alternative", "variant", "visit"}},
};

// The names of a file, as parts of its text. `Module<Shop>::Instance()->Buy(engine::Now())` has the calls
// Module and Shop, the scope engine, and engine's Now; members belong to what they are called on.
struct Outline {
    std::vector<std::string> includes;
    std::unordered_set<std::string_view> words;      // all of them
    std::unordered_set<std::string_view> declared;   // types and functions
    std::unordered_set<std::string_view> offered;    // those of them that are in no class
    std::set<std::string_view> scopes, calls;        // Clock::…, FindRow<…
    std::set<std::string_view> ofEngine, ofStandard; // engine::…, std::…
};

bool IsLetter(char letter) { return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_'; }

// Behind a text or comment that begins here; 0 when none does. Files compile, so each text has an end.
std::size_t SkipText(std::string_view code, std::size_t at) {
    if (code.substr(at, 2) == "//") return code.find('\n', at);
    if (code.substr(at, 2) == "R\"") {
        const std::size_t open = code.find('(', at);
        const std::string end = engine::Concat(')', code.substr(at + 2, open - at - 2), '"');
        return code.find(end, open) + end.size();
    }
    const char quote = code[at];
    if (quote != '"' && quote != '\'') return 0;
    std::size_t end = at + 1;
    while (code[end] != quote) end += code[end] == '\\' ? 2 : 1;
    return end + 1;
}

// Goes through a file word by word.
class OutlineReader {
public:
    explicit OutlineReader(std::string_view code) : code(code) {}

    Outline Read() {
        while (at < code.size()) {
            const std::size_t behindText = SkipText(code, at);
            if (code.substr(at, 9) == "#include ") {
                ReadInclude();
            } else if (behindText > 0) {
                at = behindText;
            } else if (IsLetter(code[at])) {
                ReadWord();
            } else {
                if (code[at] != ' ') scope = {};
                at++;
            }
        }
        return std::move(outline);
    }

private:
    void ReadInclude() {
        const std::size_t begin = at + 10, end = code.find_first_of("\">", begin);
        outline.includes.emplace_back(code.substr(begin, end - begin));
        at = end + 1;
    }
    void ReadWord() {
        const std::size_t end = EndOfWord();
        const std::string_view word = code.substr(at, end - at);
        const bool isType = before == "class" || before == "struct" || before == "using" ||
                            before == "namespace" || before == "typename" || before == "enum";
        const bool isFunction = scope.empty() && std::isupper(static_cast<unsigned char>(word[0])) &&
                                (code[end] == '(' || code[end] == '<');
        const char last = at > 0 ? code[at - 1] : '\n';
        const bool isMember = std::string_view(".>:~").find(last) != std::string_view::npos;
        const bool isArgument = last == '<' && code[end] == '>'; // Module<…>
        outline.words.insert(word);
        if (isType || (isFunction && IsBehindItsType()))
            NoteDeclaration(word);
        else if (isFunction && !isMember)
            outline.calls.insert(word);
        if (isArgument) outline.calls.insert(word);
        if (scope == "engine") outline.ofEngine.insert(word);
        if (scope == "std") outline.ofStandard.insert(word);

        const bool isScope = code.substr(end, 2) == "::";
        if (isScope) outline.scopes.insert(word);
        scope = isScope ? word : "";
        if (!isType || !isScope) before = word; // the whole of `namespace game::LocalizeKey` is declared
        at = isScope ? end + 2 : end;
    }
    std::size_t EndOfWord() const {
        const bool isNumber = std::isdigit(static_cast<unsigned char>(code[at])); // 1'000, but not u'0'
        std::size_t end = at;
        while (end < code.size() &&
               (IsLetter(code[end]) || (isNumber && code[end] == '\'' && IsLetter(code[end + 1]))))
            end++;
        return end;
    }
    // Whether a function's name stands behind the type of what it returns: then it is declared here.
    bool IsBehindItsType() const {
        if (at < 3 || code[at - 1] != ' ' || before.ends_with("return") || before == "co_await") return false;
        const char type = code[at - 2], end = code[at - 3];
        if (type == '*' || type == '&') return IsLetter(end) || end == '>' || end == '*';
        return IsLetter(type) || (type == '>' && end != ' ' && end != '-');
    }
    void NoteDeclaration(std::string_view name) {
        outline.declared.insert(name);
        const bool isIndented = code[code.rfind('\n', at) + 1] == ' '; // npos + 1: the first line
        if (!isIndented) outline.offered.insert(name);
    }

    const std::string_view code;
    std::size_t at = 0;
    std::string_view before; // the last word
    std::string_view scope;  // the word in front of "::", right before this place
    Outline outline;
};

using Outlines = std::unordered_map<std::string, Outline>; // by file

Outlines ReadOutlines(const std::vector<SourceFile>& sources) {
    Outlines files;
    for (const auto& [file, text] : sources) {
        Outline& outline = files[file] = OutlineReader(text).Read();
        for (std::string& include : outline.includes) { // some name a neighbour
            const auto beside = (std::filesystem::path(file).parent_path() / include).lexically_normal();
            if (std::filesystem::exists(PROJECT_FOLDER / beside)) include = beside.string();
        }
    }
    return files;
}

// All that a file includes, directly or by others.
struct Reach {
    std::unordered_set<std::string> names;
    std::vector<const Outline*> headers; // those of the project

    Reach(const Outline& file, const Outlines& files) {
        std::vector<std::string> waiting = file.includes;
        waiting.push_back("engine/base/Standard.h"); // is everywhere
        while (!waiting.empty()) {
            const std::string name = waiting.back();
            waiting.pop_back();
            const auto header = files.find(name);
            if (!names.insert(name).second || header == files.end()) continue;
            headers.push_back(&header->second);
            const std::vector<std::string>& includes = header->second.includes;
            waiting.insert(waiting.end(), includes.begin(), includes.end());
        }
    }
    bool Has(std::string_view word) const {
        return std::ranges::any_of(headers, [&](auto* header) { return header->words.contains(word); });
    }
};

// What a file uses without including it. `known`: what any header declares.
std::vector<std::string> MissingIn(const Outline& file, const Outlines& files,
                                   const std::unordered_set<std::string_view>& known) {
    const Reach reach(file, files);
    std::vector<std::string> missing;
    for (const auto* names : {&file.scopes, &file.calls})
        for (const std::string_view name : *names)
            if (known.contains(name) && !file.declared.contains(name) && !reach.Has(name))
                missing.emplace_back(name);
    for (const std::string_view name : file.ofEngine)
        if (!reach.Has(name)) missing.push_back(engine::Concat("engine::", name));
    for (const auto& [header, names] : kStandardNames) {
        const bool isUsed =
            std::ranges::any_of(names, [&](auto name) { return file.ofStandard.contains(name); });
        if (isUsed && !reach.names.contains(std::string(header)))
            missing.push_back(engine::Concat('<', header, '>'));
    }
    return missing;
}

TEST(House, IncludesWhatItUses) {
    const std::vector<SourceFile> sources = SourcesOf(kAllCode); // the outlines point into their texts
    const Outlines files = ReadOutlines(sources);
    std::unordered_set<std::string_view> known;
    for (const auto& [file, outline] : files)
        if (file.ends_with(".h")) known.insert(outline.offered.begin(), outline.offered.end());
    for (const char* ofOthers : {"std", "Field"}) known.erase(ofOthers); // libraries have them, too

    std::vector<std::string> wrong;
    for (const auto& [file, text] : sources)
        if (file.ends_with(".cpp"))
            for (const std::string& missing : MissingIn(files.at(file), files, known))
                wrong.push_back(engine::Concat(file, ": ", missing));
    EXPECT_THAT(wrong, testing::IsEmpty());
}

}
