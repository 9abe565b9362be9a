// Reads the fields of components from the attributes and child elements of a layout's element. Internal to
// the layout loader; Layout.h describes the format.
#pragma once
#include "engine/base/Fields.h"
#include "engine/scene/LayoutFiles.h"

#include <set>

namespace engine {

// Each without blanks around it. By default, they are parted by semicolons if there are any, else by blanks.
std::vector<std::string_view> SplitWords(std::string_view text, const char* separators = nullptr);

class Component;

// Several components may take their fields from the same element, one after another: what the first one has
// read isn't offered to the next.
class LayoutFields final : public FieldVisitor {
public:
    // With a part's name, only attributes that name it: "part.field". References by name are looked for below
    // `object`, then below `top`.
    LayoutFields(const LayoutPlace& place, Object& object, Object& top, std::string_view part = {});

    // What is left for the component, if it has such fields. References start from its object.
    void Read(Component& component);
    bool Has(const char* name) { return Text(name).has_value(); }
    void Consume();      // what was read since the last call isn't offered any more
    void ReportUnread(); // at the end: an attribute that nobody wanted is a mistake

    using FieldVisitor::operator();
    void operator()(const char* name, bool& value) override;
    void operator()(const char* name, std::int32_t& value) override;
    void operator()(const char* name, std::int64_t& value) override;
    void operator()(const char* name, float& value) override;
    void operator()(const char* name, double& value) override;
    void operator()(const char* name, std::string& value) override;
    void operator()(const char* name, Vec2& value) override;
    void operator()(const char* name, Vec3& value) override;
    void operator()(const char* name, Vec4& value) override;
    void operator()(const char* name, Quat& value) override;
    void operator()(const char* name, Color& value) override;
    void operator()(const char* name, Curve& value) override;

private:
    using Names = std::set<std::string, std::less<>>;

    struct Item {
        std::string_view text;
        pugi::xml_node node; // empty for a word of an attribute
    };
    // What is being read: the component's own element, or below it a record or a list.
    struct Level {
        pugi::xml_node node;
        bool isList = false;
        std::vector<Item> items; // of a list, whose fields have no names
        std::size_t nextItem = 0;
        std::vector<const char*> known; // attributes and child elements that were asked for
    };
    struct Attribute { // of the component's own element
        std::string_view name;
        const char* value;
        enum { Offered, Taken, Consumed } state = Offered; // Taken until Consume is called
    };

    // FieldVisitor says what these return.
    bool Enter(const char* name) override;
    bool EnterList(const char* name, std::size_t& size) override;
    bool EnterMap(const char* name, std::vector<std::string>& keys) override;
    void Leave() override;
    bool Presence(const char* name, bool& present) override;
    void Reference(const char* name, EntityId& id, FindOnObject find) override;
    void Choice(const char* name, std::int32_t& value, std::span<const char* const> names) override;

    bool IsOwnElement() const { return levels.size() == 1; }
    Attribute* Find(const char* name);
    bool Concerns(const Names& names) const;
    std::optional<std::string_view> Text(const char* name); // without taking it
    std::optional<std::string_view> Take(const char* name);
    template <class T> void ReadNumber(const char* name, T& value);
    // Tells how many there were, 0 if they are missing or wrong.
    int ReadNumbers(const char* name, std::span<float> numbers, int least);
    Object* FindNamed(std::string_view path) const;
    void Report(const char* name, std::string_view text, std::string_view expected);
    void ReportUnknown(const Level& level);

    LayoutPlace place;
    std::string_view part;
    Object *object, *top;      // of the component that is read; of the layout
    std::vector<Level> levels; // the first one is the component's own element
    std::vector<Attribute> attributes;
    Names* asked = nullptr; // if set, notes which fields the component has
};

}
