#include "engine/scene/LayoutFields.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/math/Curve.h"
#include "engine/scene/Object.h"

namespace engine {

namespace {
std::vector<std::string> problems;
constexpr std::size_t kMostProblems = 1000;

template <class T> bool ParseFinite(std::string_view text, T& value) {
    std::optional<T> parsed = ParseNumber<T>(text);
    if (!parsed || !std::isfinite(double(*parsed))) return false;
    value = *parsed;
    return true;
}
}

void ReportLayoutProblem(const Layout::File& file, std::size_t offset, std::string_view problem) {
    offset = std::min(offset, file.text.size());
    auto line = 1 + std::count(file.text.begin(), file.text.begin() + std::ptrdiff_t(offset), '\n');
    std::string text = Concat(file.path, ".xml:", line, ": ", problem);
    LogError(text);
    if (problems.size() < kMostProblems) problems.push_back(std::move(text));
}

std::vector<std::string> Layout::TakeProblems() { return std::exchange(problems, {}); }

void LayoutPlace::Report(std::string_view problem) const {
    ReportLayoutProblem(*file, std::size_t(std::max<std::ptrdiff_t>(node.offset_debug(), 0)), problem);
}

bool Layout::File::Read() {
    auto result = document.load_buffer(text.data(), text.size());
    if (!result) {
        ReportLayoutProblem(*this, std::size_t(result.offset), result.description());
        return false;
    }
    pugi::xml_node root = document.document_element();
    theme = std::string_view(root.name()) == "theme" ? root : root.child("theme");
    for (pugi::xml_node node : theme.children()) definitions[node.attribute("name").value()].push_back(node);
    return true;
}

pugi::xml_node Layout::File::Find(std::string_view tag, std::string_view name,
                                  std::string_view forElement) const {
    auto named = definitions.find(name);
    if (named == definitions.end()) return {};
    pugi::xml_node general;
    for (pugi::xml_node node : named->second) {
        if (tag != node.name()) continue;
        std::string_view element = node.attribute("for").value();
        if (element == forElement) return node;
        if (element.empty()) general = node;
    }
    return general;
}

std::vector<std::string_view> SplitWords(std::string_view text) {
    std::vector<std::string_view> words;
    // Words that hold blanks are parted by semicolons.
    const char* separators = text.find(';') == text.npos ? " \t\r\n" : ";";
    std::size_t at = 0;
    while (at <= text.size()) {
        std::size_t end = std::min(text.find_first_of(separators, at), text.size());
        std::string_view word = text.substr(at, end - at);
        while (!word.empty() && std::isspace(static_cast<unsigned char>(word.front()))) word.remove_prefix(1);
        while (!word.empty() && std::isspace(static_cast<unsigned char>(word.back()))) word.remove_suffix(1);
        if (!word.empty()) words.push_back(word);
        at = end + 1;
    }
    return words;
}

LayoutFields::LayoutFields(const LayoutPlace& place, Object& object, Object& top, std::string_view part)
    : place(place), part(part), object(&object), top(&top) {
    static constexpr std::string_view kForTheLoader[] = {"name", "style", "slot", "layout", "base", "for"};
    levels.push_back({place.node});
    for (pugi::xml_attribute attribute : place.node.attributes()) {
        std::string_view name = attribute.name();
        const std::size_t dot = name.find('.');
        if (dot == name.npos ? !part.empty() : name.substr(0, dot) != part) continue;
        if (dot != name.npos) name.remove_prefix(dot + 1);
        if (std::ranges::count(kForTheLoader, name) == 0) attributes.push_back({name, attribute.value()});
    }
}

// Most components have none of the fields in question: it is noted once for each type what it asks for.
void LayoutFields::Read(Component& component) {
    struct Known {
        std::set<std::string, std::less<>> names;
        bool isComplete = false;
    };
    static std::unordered_map<const ComponentType*, Known> types;
    Known& known = types[&component.Type()];
    if (known.isComplete && !Concerns(known.names)) return;
    object = &component.Owner();
    asked = known.isComplete ? nullptr : &known.names;
    known.isComplete |= RunGuarded(component.Type().name, [&] { component.VisitFields(*this); });
    asked = nullptr;
    Consume();
}

bool LayoutFields::Concerns(const std::set<std::string, std::less<>>& names) const {
    const auto isAsked = [&](const Attribute& it) {
        return it.state == Attribute::Offered && names.contains(it.name);
    };
    const auto isEntered = [&](pugi::xml_node child) {
        return names.contains(std::string_view(child.name()));
    };
    return std::ranges::any_of(attributes, isAsked) || std::ranges::any_of(place.node.children(), isEntered);
}

LayoutFields::Attribute* LayoutFields::Find(const char* name) const {
    for (Attribute& attribute : attributes)
        if (*attribute.name.data() == *name && attribute.name == name) return &attribute;
    return nullptr;
}

void LayoutFields::Consume() {
    for (Attribute& attribute : attributes)
        if (attribute.state == Attribute::Taken) attribute.state = Attribute::Consumed;
}

void LayoutFields::ReportUnread() {
    Consume();
    if (std::isupper(static_cast<unsigned char>(place.node.name()[0]))) ReportUnknown(levels.front());
    for (const Attribute& attribute : attributes)
        if (attribute.state == Attribute::Offered)
            place.Report(Concat("<", place.node.name(), "> has no field \"", part, part.empty() ? "" : ".",
                                attribute.name, "\""));
}

// Of a record inside a component; or, on the first level, of the component's own child elements.
void LayoutFields::ReportUnknown(const Level& level) {
    auto report = [&](const char* name) {
        if (std::ranges::count(level.known, std::string_view(name)) == 0)
            LayoutPlace(*place.file, level.node)
                .Report(Concat("<", level.node.name(), "> has no field \"", name, "\""));
    };
    if (levels.size() > 1)
        for (pugi::xml_attribute attribute : level.node.attributes()) report(attribute.name());
    for (pugi::xml_node child : level.node.children()) report(child.name());
}

std::optional<std::string_view> LayoutFields::Text(const char* name) const {
    const Level& level = levels.back();
    if (level.isWords) {
        if (level.nextWord < level.words.size()) return level.words[level.nextWord];
        return std::nullopt;
    }
    if (level.isItems) return level.nextItem.attribute("value").value();
    if (levels.size() == 1) {
        if (asked) asked->insert(name);
        const Attribute* own = Find(name);
        return own && own->state != Attribute::Consumed ? std::optional(own->value) : std::nullopt;
    }
    pugi::xml_attribute attribute = level.node.attribute(name);
    return attribute ? std::optional(attribute.value()) : std::nullopt;
}

std::optional<std::string_view> LayoutFields::Take(const char* name) {
    auto text = Text(name);
    Level& level = levels.back();
    if (level.isWords)
        level.nextWord++;
    else if (level.isItems)
        level.nextItem = level.nextItem.next_sibling();
    else if (text && levels.size() == 1)
        Find(name)->state = Attribute::Taken;
    else if (text)
        level.known.push_back(name);
    return text;
}

void LayoutFields::Report(const char* name, std::string_view text, std::string_view expected) {
    place.Report(Concat(name ? name : "item", "=\"", text, "\" is not ", expected));
}

template <class T> void LayoutFields::ReadNumber(const char* name, T& value) {
    auto text = Take(name);
    if (text && !ParseFinite(*text, value)) Report(name, *text, "a number in range");
}

bool LayoutFields::ReadNumbers(const char* name, float* numbers, int least, int most) {
    auto text = Take(name);
    if (!text) return false;
    auto words = SplitWords(*text);
    bool good = int(words.size()) >= least && int(words.size()) <= most;
    for (std::size_t i = 0; good && i < words.size(); i++) good = ParseFinite(words[i], numbers[i]);
    if (!good) Report(name, *text, Concat(most, " numbers"));
    return good;
}

void LayoutFields::operator()(const char* name, bool& value) {
    auto text = Take(name);
    if (!text) return;
    if (*text == "true" || *text == "false")
        value = *text == "true";
    else
        Report(name, *text, "true or false");
}
void LayoutFields::operator()(const char* name, std::int32_t& value) { ReadNumber(name, value); }
void LayoutFields::operator()(const char* name, std::int64_t& value) { ReadNumber(name, value); }
void LayoutFields::operator()(const char* name, float& value) { ReadNumber(name, value); }
void LayoutFields::operator()(const char* name, double& value) { ReadNumber(name, value); }
void LayoutFields::operator()(const char* name, std::string& value) {
    if (auto text = Take(name)) value = *text;
}

// One number stands for all.
void LayoutFields::operator()(const char* name, Vec2& value) {
    float n[2];
    auto text = Text(name);
    bool single = text && SplitWords(*text).size() == 1;
    if (ReadNumbers(name, n, 1, 2)) value = {n[0], single ? n[0] : n[1]};
}
void LayoutFields::operator()(const char* name, Vec3& value) {
    float n[3] = {};
    auto text = Text(name);
    bool single = text && SplitWords(*text).size() == 1;
    if (ReadNumbers(name, n, 1, 3)) value = single ? Vec3{n[0], n[0], n[0]} : Vec3{n[0], n[1], n[2]};
}
void LayoutFields::operator()(const char* name, Vec4& value) {
    float n[4] = {};
    auto text = Text(name);
    std::size_t count = text ? SplitWords(*text).size() : 0;
    if (!ReadNumbers(name, n, 1, 4)) return;
    // Insets are often alike in pairs: top and bottom, left and right.
    if (count == 1)
        value = {n[0], n[0], n[0], n[0]};
    else if (count == 2)
        value = {n[0], n[1], n[0], n[1]};
    else if (count == 3)
        value = {n[0], n[1], n[2], n[1]};
    else
        value = {n[0], n[1], n[2], n[3]};
}
void LayoutFields::operator()(const char* name, Quat& value) {
    float n[3];
    if (ReadNumbers(name, n, 3, 3)) value = Quat::Euler({n[0], n[1], n[2]});
}

void LayoutFields::operator()(const char* name, Color& value) {
    auto text = Take(name);
    if (!text) return;
    if (auto color = ParseColor(*text)) {
        value = *color;
        return;
    }
    // "outline", or "outline 0.5" with its own alpha.
    auto words = SplitWords(*text);
    auto entry = words.empty() ? std::nullopt : FindDefinition(*place.file, "color", words[0]);
    auto named = entry ? ParseColor(entry->node.attribute("value").value()) : std::nullopt;
    float alpha = 1;
    if (named && words.size() <= 2 && (words.size() < 2 || ParseFinite(words[1], alpha)))
        value = named->WithAlpha(named->a * alpha);
    else
        Report(name, *text, "a colour");
}

// "0 0; 0.5 1; 1 0" joins points by straight lines; with four numbers each, the last two are tangents.
void LayoutFields::operator()(const char* name, Curve& value) {
    auto text = Take(name);
    if (!text) return;
    std::vector<Vec2> points;
    std::vector<Curve::Key> keys;
    bool good = true;
    const std::string ended = Concat(*text, ";");
    for (std::string_view key : SplitWords(ended)) {
        auto words = SplitWords(key);
        float n[4] = {};
        good = good && (words.size() == 2 || words.size() == 4);
        for (std::size_t i = 0; good && i < words.size(); i++) good = ParseFinite(words[i], n[i]);
        if (!good) break;
        if (words.size() == 2) points.push_back({n[0], n[1]});
        keys.push_back({n[0], n[1], n[2], n[3]});
        good = keys.size() < 2 || keys[keys.size() - 2].time < n[0];
    }
    good = good && (points.empty() || points.size() == keys.size());
    if (good)
        value = points.empty() ? Curve(std::move(keys)) : Curve::Lines(std::move(points));
    else
        Report(name, *text, "a curve");
}

void LayoutFields::Choice(const char* name, std::int32_t& value, std::span<const char* const> names) {
    auto text = Take(name);
    if (!text) return;
    for (std::size_t i = 0; i < names.size(); i++)
        if (*text == names[i]) {
            value = std::int32_t(i);
            return;
        }
    std::string all;
    for (const char* known : names) all += all.empty() ? known : Concat(", ", known);
    Report(name, *text, "one of " + all);
}

bool LayoutFields::Enter(const char* name) {
    Level& level = levels.back();
    pugi::xml_node node;
    if (level.isItems) {
        node = level.nextItem;
        level.nextItem = node.next_sibling();
    } else if (name) {
        if (asked && levels.size() == 1) asked->insert(name);
        node = level.node.child(name);
        level.known.push_back(name);
    }
    if (!node) return false;
    levels.push_back({node});
    return true;
}

bool LayoutFields::EnterList(const char* name, std::size_t& size) {
    if (auto text = Take(name)) {
        Level level;
        level.words = SplitWords(*text);
        level.isWords = true;
        size = level.words.size();
        levels.push_back(std::move(level));
        return true;
    }
    pugi::xml_node node = name ? levels.back().node.child(name) : pugi::xml_node();
    if (!node) return false;
    levels.back().known.push_back(name);
    auto items = node.children();
    Level level{node, node.first_child()};
    level.isItems = true;
    size = std::size_t(std::distance(items.begin(), items.end()));
    levels.push_back(std::move(level));
    return true;
}

bool LayoutFields::EnterMap(const char* name, std::vector<std::string>& keys) {
    if (!Enter(name)) return false;
    keys.clear();
    for (pugi::xml_attribute attribute : levels.back().node.attributes()) keys.push_back(attribute.name());
    return true;
}

void LayoutFields::Leave() {
    if (!levels.back().isWords && !levels.back().isItems) ReportUnknown(levels.back());
    levels.pop_back();
}

bool LayoutFields::Presence(const char* name, bool& present) {
    if (!Text(name) && !(name && levels.back().node.child(name))) return false;
    present = true;
    return true;
}

void LayoutFields::Reference(const char* name, EntityId& id, FindOnObject find) {
    auto text = Take(name);
    if (!text) return;
    Object* target = object;
    std::string_view path = *text;
    while (target && path.starts_with("../")) {
        target = target->Parent();
        path.remove_prefix(3);
    }
    if (target && path != ".") {
        Object* near = target->Find(path);
        target = near ? near : path.find('/') == path.npos ? top->FindDeep(path) : top->Find(path);
        if (!target && top->name == path) target = top;
    }
    Entity* found = target ? find(*target) : nullptr;
    if (found)
        id = found->Id();
    else
        Report(name, *text, target ? "an object with the needed component" : "the name of an object");
}

}
