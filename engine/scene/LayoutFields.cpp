/*
 * Turns the attributes and child elements of one layout element into values of component fields.
 * Read sends this visitor through a component's fields; each overload takes the text of its field,
 * parses it, and writes the value only if the text is good, so that a mistake is reported and the
 * old value stays. A stack of levels tells where names are looked up: in the element's own
 * attribute list, in a record's node, or at the next item of a list. The components of an element
 * are read in turn, and ReportUnread comes last, since only then is it known what nobody wanted.
 */
#include "engine/scene/LayoutFields.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/math/Curve.h"
#include "engine/scene/Object.h"

namespace engine {

// Leaves the value as it was when it returns false, which the callers rely on to keep defaults.
// Infinity and NaN are refused even where the number parser takes them.
template <class T> static bool ParseFinite(std::string_view text, T& value) {
    const std::optional<T> parsed = ParseNumber<T>(text);
    if (!parsed || !std::isfinite(double(*parsed))) return false;
    value = *parsed;
    return true;
}

static std::string_view WithoutBlanks(std::string_view word) {
    const auto isBlank = [](char c) { return std::isspace(static_cast<unsigned char>(c)) != 0; };
    while (!word.empty() && isBlank(word.front())) word.remove_prefix(1);
    while (!word.empty() && isBlank(word.back())) word.remove_suffix(1);
    return word;
}

// The words are views into the given text, which has to outlive them. Empty words are dropped: "a;
// b c;" gives "a" and "b c", as the semicolon keeps blanks from parting words.
std::vector<std::string_view> SplitWords(std::string_view text, const char* separators) {
    std::vector<std::string_view> words;
    if (!separators) separators = text.find(';') == text.npos ? " \t\r\n" : ";";
    std::size_t begin = 0;
    while (begin <= text.size()) {
        const std::size_t end = std::min(text.find_first_of(separators, begin), text.size());
        const std::string_view word = WithoutBlanks(text.substr(begin, end - begin));
        if (!word.empty()) words.push_back(word);
        begin = end + 1;
    }
    return words;
}

// ---- an element, and the components that take their fields from it

LayoutFields::LayoutFields(const LayoutPlace& place, Object& object, Object& top, std::string_view part)
    : place(place), part(part), object(&object), top(&top) {
    static constexpr std::string_view kForTheLoader[] = {"name", "style", "slot", "layout", "base", "for"};
    levels.push_back({place.node});
    for (pugi::xml_attribute attribute : place.node.attributes()) {
        std::string_view name = attribute.name();
        const std::size_t dot = name.find('.');
        const std::string_view partOfName = dot == name.npos ? "" : name.substr(0, dot);
        // With the part "label", "label.color" passes and is kept as "color", while a plain
        // "color" is left out. Without a part it is the other way round.
        if (partOfName != part) continue;
        if (dot != name.npos) name.remove_prefix(dot + 1);
        if (std::ranges::count(kForTheLoader, name) == 0) attributes.push_back({name, attribute.value()});
    }
}

void LayoutFields::Read(Component& component) {
    // Most components have none of the fields in question. So the first one of each type notes which it has,
    // and later ones are only visited for these.
    struct KnownFields {
        Names names;
        bool isComplete = false;
    };
    // Shared by all elements and kept for the whole run. References into an unordered_map survive
    // later insertions, so `asked` may point into an entry during the visit.
    static std::unordered_map<const ComponentType*, KnownFields> types;
    KnownFields& known = types[&component.Type()];
    if (known.isComplete && !Concerns(known.names)) return;
    object = &component.Owner();
    asked = known.isComplete ? nullptr : &known.names;
    const bool isVisited = RunGuarded(component.Type().name, [&] { component.VisitFields(*this); });
    // A visit that broke off may have noted only some of the names. The type stays incomplete
    // then, and the next component of it is visited in full again.
    if (isVisited) known.isComplete = true;
    asked = nullptr;
    Consume();
}

// Child elements have no state like that of attributes, so one with a fitting name leads to a
// visit for every component that knows it.
bool LayoutFields::Concerns(const Names& names) const {
    const auto isWanted = [&](const Attribute& attribute) {
        return attribute.state == Attribute::Offered && names.contains(attribute.name);
    };
    const auto isEntered = [&](pugi::xml_node child) {
        return names.contains(std::string_view(child.name()));
    };
    return std::ranges::any_of(attributes, isWanted) || std::ranges::any_of(place.node.children(), isEntered);
}

// Between Take and this call an attribute can still be read again, so one component may ask twice
// for the same name. Afterwards Text acts as if it were missing.
void LayoutFields::Consume() {
    for (Attribute& attribute : attributes)
        if (attribute.state == Attribute::Taken) attribute.state = Attribute::Consumed;
}

void LayoutFields::ReportUnread() {
    Consume();
    const bool isComponent = std::isupper(static_cast<unsigned char>(place.node.name()[0]));
    // The own element's attributes aren't checked by this call but by the loop below, because
    // several components and parts may have shared them.
    if (isComponent) ReportUnknown(levels.front()); // other elements may have objects as children
    for (const Attribute& attribute : attributes)
        if (attribute.state == Attribute::Offered)
            place.Report(Concat("<", place.node.name(), "> has no field \"", part, part.empty() ? "" : ".",
                                attribute.name, "\""));
}

// Child elements that no field has asked for. In a record, also attributes.
void LayoutFields::ReportUnknown(const Level& level) {
    const auto report = [&](const char* name) {
        if (std::ranges::count(level.known, std::string_view(name)) == 0)
            LayoutPlace(*place.file, level.node)
                .Report(Concat("<", level.node.name(), "> has no field \"", name, "\""));
    };
    // For the own element this is skipped, since its attributes are tracked by their state and not
    // in `known`.
    if (!IsOwnElement())
        for (pugi::xml_attribute attribute : level.node.attributes()) report(attribute.name());
    for (pugi::xml_node child : level.node.children()) report(child.name());
}

// ---- the text of a field; `name` is null for the items of a list

LayoutFields::Attribute* LayoutFields::Find(const char* name) {
    const auto found = std::ranges::find(attributes, std::string_view(name), &Attribute::name);
    return found == attributes.end() ? nullptr : &*found;
}

std::optional<std::string_view> LayoutFields::Text(const char* name) {
    const Level& level = levels.back();
    // A list ignores the name and gives the item whose turn it is. Asking for more items than
    // EnterList counted makes at() throw.
    if (level.isList) return level.items.at(level.nextItem).text;
    if (IsOwnElement()) {
        // Noted before the search, so that a field the element doesn't set is known for the type
        // as well.
        if (asked) asked->insert(name);
        const Attribute* own = Find(name);
        if (!own || own->state == Attribute::Consumed) return {};
        return own->value;
    }
    const pugi::xml_attribute attribute = level.node.attribute(name);
    if (!attribute) return {};
    return attribute.value();
}

// In a list this moves on to the next item, so it must be called once for each. In a record
// `known` keeps the pointer and not a copy: the name has to stay valid until Leave has compared
// it.
std::optional<std::string_view> LayoutFields::Take(const char* name) {
    const auto text = Text(name);
    Level& level = levels.back();
    if (level.isList)
        level.nextItem++;
    else if (text && IsOwnElement())
        Find(name)->state = Attribute::Taken; // it is there, since it has a text
    else if (text)
        level.known.push_back(name);
    return text;
}

void LayoutFields::Report(const char* name, std::string_view text, std::string_view expected) {
    place.Report(Concat(name ? name : "item", "=\"", text, "\" is not ", expected));
}

// ---- numbers and words

template <class T> void LayoutFields::ReadNumber(const char* name, T& value) {
    const auto text = Take(name);
    if (text && !ParseFinite(*text, value)) Report(name, *text, "a number in range");
}

// Some of `numbers` may be overwritten before a bad word is found, so callers must not use them
// when the result is 0. With a `least` of 1 or more, an empty text is a mistake too.
int LayoutFields::ReadNumbers(const char* name, std::span<float> numbers, int least) {
    const auto text = Take(name);
    if (!text) return 0;
    const auto words = SplitWords(*text);
    const int count = int(words.size());
    bool isGood = count >= least && words.size() <= numbers.size();
    for (std::size_t i = 0; isGood && i < words.size(); i++) isGood = ParseFinite(words[i], numbers[i]);
    // The count returned is still 1, though all places are filled: "2" for a Vec3 gives 2 2 2.
    if (isGood && count == 1) std::ranges::fill(numbers, numbers[0]); // it stands for all
    if (isGood) return count;
    Report(name, *text, Concat(numbers.size(), " numbers"));
    return 0;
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

void LayoutFields::operator()(const char* name, Vec2& value) {
    float n[2];
    if (ReadNumbers(name, n, 1)) value = {n[0], n[1]};
}
void LayoutFields::operator()(const char* name, Vec3& value) {
    // The zeros matter when two numbers are given: "3 4" becomes 3 4 0.
    float n[3] = {};
    if (ReadNumbers(name, n, 1)) value = {n[0], n[1], n[2]};
}
// Four sides, from the top clockwise. Sides that aren't given are like those across.
void LayoutFields::operator()(const char* name, Vec4& value) {
    float n[4];
    const int count = ReadNumbers(name, n, 1);
    if (count == 0) return;
    // "1 2" becomes 1 2 1 2, and "1 2 3" becomes 1 2 3 2. A single number has filled all four
    // already, so the next line changes nothing for it.
    if (count == 2) n[2] = n[0];
    if (count < 4) n[3] = n[1];
    value = {n[0], n[1], n[2], n[3]};
}
void LayoutFields::operator()(const char* name, Quat& value) {
    float degrees[3];
    // All three angles are needed, as a single one for every axis would hardly be meant.
    if (ReadNumbers(name, degrees, 3)) value = Quat::Euler({degrees[0], degrees[1], degrees[2]});
}

// "#ff8000", or a colour of the theme: "outline", or "outline 0.5" with that part of its alpha.
void LayoutFields::operator()(const char* name, Color& value) {
    const auto text = Take(name);
    if (!text) return;
    if (const auto color = ParseColor(*text)) {
        value = *color;
        return;
    }
    const auto words = SplitWords(*text);
    // Reached only when the whole text is no colour by itself. The layout's own colours are found
    // before those of the theme.
    const auto entry = words.empty() ? std::nullopt : FindDefinition(*place.file, "color", words[0]);
    const auto named = entry ? ParseColor(entry->node.attribute("value").value()) : std::nullopt;
    float alpha = 1;
    // The factor multiplies the alpha of the named colour: 0.5 on an alpha of 0.8 gives 0.4. More
    // than two words are a mistake.
    const bool isAlphaGood = words.size() < 2 || (words.size() == 2 && ParseFinite(words[1], alpha));
    if (named && isAlphaGood)
        value = named->WithAlpha(named->a * alpha);
    else
        Report(name, *text, "a colour");
}

// "0 0; 0.5 1; 1 0" joins points by straight lines; with four numbers each, the last two are tangents.
static std::optional<Curve> ParseCurve(std::string_view text) {
    std::vector<Curve::Key> keys;
    std::vector<Vec2> points; // those without tangents
    // The separator is given here because a curve with one key, "0 0", has no semicolon and would
    // be split at its blank.
    for (std::string_view key : SplitWords(text, ";")) {
        const auto words = SplitWords(key);
        if (words.size() != 2 && words.size() != 4) return {};
        float n[4] = {};
        for (std::size_t i = 0; i < words.size(); i++)
            if (!ParseFinite(words[i], n[i])) return {};
        // Times must rise strictly, so "0 0; 0 1" is refused.
        const bool isLater = keys.empty() || keys.back().time < n[0];
        if (!isLater) return {};
        keys.push_back({n[0], n[1], n[2], n[3]});
        if (words.size() == 2) points.push_back({n[0], n[1]});
    }
    // Keys that all have tangents are used as they are. An empty text also ends here and gives a
    // curve without keys.
    if (points.empty()) return Curve(std::move(keys));
    // Every key is in `keys`, but only those of two numbers are in `points`, so different sizes
    // mean that both kinds were mixed.
    if (points.size() != keys.size()) return {};
    return Curve::Lines(std::move(points));
}

void LayoutFields::operator()(const char* name, Curve& value) {
    const auto text = Take(name);
    if (!text) return;
    if (auto curve = ParseCurve(*text))
        value = std::move(*curve);
    else
        Report(name, *text, "a curve");
}

void LayoutFields::Choice(const char* name, std::int32_t& value, std::span<const char* const> names) {
    const auto text = Take(name);
    if (!text) return;
    // The value is the position in `names`, so their order has to match the numbers that the field
    // uses. Upper and lower case differ.
    const auto found = std::ranges::find(names, *text);
    if (found != names.end()) {
        value = std::int32_t(found - names.begin());
        return;
    }
    std::string all;
    for (const char* known : names) all += all.empty() ? known : Concat(", ", known);
    Report(name, *text, "one of " + all);
}

// ---- records and lists

bool LayoutFields::Enter(const char* name) {
    Level& level = levels.back();
    pugi::xml_node node;
    if (level.isList) {
        // The item is used up even if it is a mere word without a node. The record is then
        // refused, and the next call gets the following item.
        node = level.items.at(level.nextItem++).node;
    } else {
        if (asked && IsOwnElement()) asked->insert(name);
        node = level.node.child(name);
        level.known.push_back(name);
    }
    if (!node) return false;
    // This may move the levels in memory, so `level` must not be used after it.
    levels.push_back({node});
    return true;
}

// A list stands in an attribute, as words, or is a child element with an element for each item.
bool LayoutFields::EnterList(const char* name, std::size_t& size) {
    Level list{.isList = true};
    // An attribute goes before a child element of the same name. An empty one still counts as a
    // list, with size 0, unlike a missing one, for which false is returned.
    if (const auto text = Take(name)) {
        for (std::string_view word : SplitWords(*text)) list.items.push_back({word, {}});
    } else {
        const pugi::xml_node node = levels.back().node.child(name);
        if (!node) return false;
        levels.back().known.push_back(name);
        // The names of the item elements don't matter. Simple values come from their "value"
        // attribute, records from the node.
        for (pugi::xml_node item : node.children())
            list.items.push_back({item.attribute("value").value(), item});
    }
    size = list.items.size();
    levels.push_back(std::move(list));
    return true;
}

// The attribute names of the child element are the keys. Those whose values aren't taken before
// Leave are reported as unknown.
bool LayoutFields::EnterMap(const char* name, std::vector<std::string>& keys) {
    if (!Enter(name)) return false;
    keys.clear();
    for (pugi::xml_attribute attribute : levels.back().node.attributes()) keys.push_back(attribute.name());
    return true;
}

void LayoutFields::Leave() {
    // Must come before the pop: with only the own element left, ReportUnknown would skip the
    // record's attributes. A list has no node to check.
    if (!levels.back().isList) ReportUnknown(levels.back());
    levels.pop_back();
}

// Only looks and takes nothing, so the field itself can still be read afterwards.
bool LayoutFields::Presence(const char* name, bool& present) {
    if (!Text(name) && !levels.back().node.child(name)) return false;
    present = true;
    return true;
}

// ---- references

void LayoutFields::Reference(const char* name, EntityId& id, FindOnObject find) {
    const auto text = Take(name);
    if (!text) return;
    // The target has to be in the tree by now, so an element's references can be read only once
    // the objects they name are built.
    Object* target = FindNamed(*text);
    const Entity* found = target ? find(*target) : nullptr;
    if (found)
        id = found->Id();
    else
        Report(name, *text, target ? "an object with the needed component" : "the name of an object");
}

// "../" leads to the parent, and "." is the object itself.
Object* LayoutFields::FindNamed(std::string_view path) const {
    Object* from = object;
    while (from && path.starts_with("../")) {
        from = from->Parent();
        path.remove_prefix(3);
    }
    // Null when "../" led above the root. After "../", a "." means the ancestor that was reached.
    if (!from || path == ".") return from;
    if (Object* near = from->Find(path)) return near;
    const bool isName = path.find('/') == path.npos;
    // Objects near the component win over those elsewhere in the layout. The "../" is gone by now,
    // so the rest of such a path is also tried from the top.
    if (Object* far = isName ? top->FindDeep(path) : top->Find(path)) return far;
    return top->name == path ? top : nullptr;
}

}
