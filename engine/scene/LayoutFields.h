// Reads the fields of components from XML. Internal to the layout loader.
#pragma once
#include "engine/base/Fields.h"
#include "engine/scene/Layout.h"

#include <map>
#include <pugixml.hpp>
#include <set>

namespace engine {

struct Layout::File : std::enable_shared_from_this<Layout::File> {
    std::string path, text;
    pugi::xml_document document;
    pugi::xml_node theme;                                                // what the file defines
    std::map<std::string_view, std::vector<pugi::xml_node>> definitions; // by name

    bool Read(); // the text
    // The definition with this tag and name; for styles also of this element, or of none.
    pugi::xml_node Find(std::string_view tag, std::string_view name, std::string_view forElement = {}) const;
};

struct LayoutPlace {
    LayoutPlace(const Layout::File& file, pugi::xml_node node) : file(&file), node(node) {}
    void Report(std::string_view problem) const;
    const Layout::File* file;
    pugi::xml_node node;
};

// An element, style or colour of this file, else of the theme.
std::optional<LayoutPlace> FindDefinition(const Layout::File& file, const char* tag, std::string_view name,
                                          std::string_view forElement = {});
void ReportLayoutProblem(const Layout::File& file, std::size_t offset, std::string_view problem);
std::vector<std::string_view> SplitWords(std::string_view text);

class Component;

class LayoutFields final : public FieldVisitor {
public:
    // With a part's name, only the attributes that name it: "part.field".
    LayoutFields(const LayoutPlace& place, Object& object, Object& top, std::string_view part = {});

    // What is left for the component, if it has such fields. References start from its object.
    void Read(Component& component);
    bool Has(const char* name) const { return Text(name).has_value(); }
    void Consume();      // what was read so far isn't offered to further components
    void ReportUnread(); // an attribute that nobody wanted is a mistake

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
    struct Level {
        pugi::xml_node node;
        pugi::xml_node nextItem;             // of a list of elements
        std::vector<std::string_view> words; // of a list in an attribute
        std::size_t nextWord = 0;
        bool isWords = false, isItems = false;
        std::vector<const char*> known; // attributes and child elements that were asked for
    };
    struct Attribute { // of the first level
        std::string_view name;
        const char* value;
        enum { Offered, Taken, Consumed } state = Offered;
    };

    bool Enter(const char* name) override;
    bool EnterList(const char* name, std::size_t& size) override;
    bool EnterMap(const char* name, std::vector<std::string>& keys) override;
    void Leave() override;
    bool Presence(const char* name, bool& present) override;
    void Reference(const char* name, EntityId& id, FindOnObject find) override;
    void Choice(const char* name, std::int32_t& value, std::span<const char* const> names) override;

    Attribute* Find(const char* name) const;
    bool Concerns(const std::set<std::string, std::less<>>& names) const;
    std::optional<std::string_view> Text(const char* name) const; // without taking it
    std::optional<std::string_view> Take(const char* name);
    template <class T> void ReadNumber(const char* name, T& value);
    bool ReadNumbers(const char* name, float* numbers, int least, int most);
    void Report(const char* name, std::string_view text, std::string_view expected);
    void ReportUnknown(const Level& level);

    LayoutPlace place;
    std::string_view part;
    Object *object, *top;
    std::vector<Level> levels;
    mutable std::vector<Attribute> attributes;
    std::set<std::string, std::less<>>* asked = nullptr; // notes which fields there are
};

}
