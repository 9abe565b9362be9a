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

struct Outline {
    std::vector<std::string> includes;
    std::unordered_set<std::string_view> words, declared, offered;  // `offered`: in no class
    std::set<std::string_view> scopes, calls, ofEngine, ofStandard; // Clock::…, FindRow<…, engine::…, std::…
};

bool IsLetter(char letter) { return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_'; }

// Behind a text or comment that begins here; nothing when none does.
std::size_t SkipText(std::string_view code, std::size_t at) {
    if (code.substr(at, 2) == "//") return code.find('\n', at);
    if (code.substr(at, 2) == "R\"") {
        const std::size_t open = code.find('(', at);
        const std::string end = engine::Concat(')', code.substr(at + 2, open - at - 2), '"');
        return code.find(end, open) + end.size();
    }
    if (code[at] != '"' && code[at] != '\'') return 0;
    const char end = code[at];
    while (code[++at] != end)
        if (code[at] == '\\') at++;
    return at + 1;
}

// Whether a function's name stands behind the type of what it returns.
bool IsDeclared(std::string_view code, std::size_t at, std::string_view before) {
    if (at < 3 || code[at - 1] != ' ' || before.ends_with("return") || before == "co_await") return false;
    const char type = code[at - 2], end = code[at - 3];
    if (type == '*' || type == '&') return IsLetter(end) || end == '>' || end == '*';
    return IsLetter(type) || (type == '>' && end != ' ' && end != '-');
}

Outline Read(const std::string& text) {
    Outline outline;
    const std::string_view code = text;
    std::string_view before, scope;
    for (std::size_t at = 0; at < code.size();) {
        if (code.substr(at, 9) == "#include ") {
            const std::size_t end = code.find_first_of("\">", at + 10);
            outline.includes.emplace_back(code.substr(at + 10, end - at - 10));
            at = end + 1;
        } else if (const std::size_t behind = SkipText(code, at)) {
            at = behind;
        } else if (IsLetter(code[at])) {
            const bool isNumber = std::isdigit(static_cast<unsigned char>(code[at])); // 1'000, but not u'0'
            std::size_t end = at;
            while (end < code.size() &&
                   (IsLetter(code[end]) || (isNumber && code[end] == '\'' && IsLetter(code[end + 1]))))
                end++;
            const std::string_view word = code.substr(at, end - at);
            outline.words.insert(word);
            const bool isType = before == "class" || before == "struct" || before == "using" ||
                                before == "namespace" || before == "typename" || before == "enum";
            const bool isFunction = scope.empty() && std::isupper(static_cast<unsigned char>(word[0])) &&
                                    (code[end] == '(' || code[end] == '<');
            if (isType || (isFunction && IsDeclared(code, at, before))) {
                outline.declared.insert(word);
                const bool isIndented = code[code.rfind('\n', at) + 1] == ' '; // npos + 1: the first line
                if (!isIndented) outline.offered.insert(word);
            } else if (isFunction && (at == 0 || std::string_view(".>:~").find(code[at - 1]) == code.npos)) {
                outline.calls.insert(word);
            }
            if (at > 0 && code[at - 1] == '<' && code[end] == '>') outline.calls.insert(word); // Module<…>
            if (scope == "engine") outline.ofEngine.insert(word);
            if (scope == "std") outline.ofStandard.insert(word);
            const bool isScope = code.substr(end, 2) == "::";
            if (isScope) outline.scopes.insert(word);
            scope = isScope ? word : "";
            if (!isType || !isScope) before = word; // namespace game::LocalizeKey
            at = isScope ? end + 2 : end;
        } else {
            if (code[at] != ' ') scope = {};
            at++;
        }
    }
    return outline;
}

TEST(House, IncludesWhatItUses) {
    const std::vector<SourceFile> sources =
        SourcesOf({"engine", "common", "game", "server", "app", "tools", "tests"});
    std::unordered_map<std::string, Outline> files;
    std::unordered_set<std::string_view> known; // names that headers declare
    for (const auto& [file, text] : sources) {
        Outline& outline = files[file] = Read(text);
        for (std::string& include : outline.includes) { // some name a neighbour
            const auto beside = (std::filesystem::path(file).parent_path() / include).lexically_normal();
            if (std::filesystem::exists(PROJECT_FOLDER / beside)) include = beside.string();
        }
        if (file.ends_with(".h")) known.insert(outline.offered.begin(), outline.offered.end());
    }

    for (const char* ofOthers : {"std", "Field"}) known.erase(ofOthers); // too

    std::vector<std::string> wrong;
    for (const auto& [file, text] : sources) {
        if (!file.ends_with(".cpp")) continue;
        const Outline& own = files.at(file);
        std::vector<std::string> reached = own.includes;
        reached.push_back("engine/base/Standard.h");
        std::vector<const Outline*> headers;
        std::unordered_set<std::string> seen;
        for (std::size_t i = 0; i < reached.size(); i++) {
            const auto header = files.find(reached[i]);
            if (!seen.insert(reached[i]).second || header == files.end()) continue;
            headers.push_back(&header->second);
            reached.insert(reached.end(), header->second.includes.begin(), header->second.includes.end());
        }
        const auto isMissing = [&](std::string_view name) {
            return std::ranges::none_of(headers, [&](auto* header) { return header->words.contains(name); });
        };
        for (const auto* names : {&own.scopes, &own.calls})
            for (const std::string_view name : *names)
                if (known.contains(name) && !own.declared.contains(name) && isMissing(name))
                    wrong.push_back(engine::Concat(file, ": ", name));
        for (const std::string_view name : own.ofEngine)
            if (isMissing(name)) wrong.push_back(engine::Concat(file, ": engine::", name));
        for (const auto& [header, names] : kStandardNames)
            if (!seen.contains(std::string(header)) &&
                std::ranges::any_of(names, [&](auto name) { return own.ofStandard.contains(name); }))
                wrong.push_back(engine::Concat(file, ": <", header, '>'));
    }
    EXPECT_THAT(wrong, testing::IsEmpty());
}

}
