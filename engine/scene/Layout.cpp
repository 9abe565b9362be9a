#include "engine/scene/Layout.h"

#include "engine/base/Log.h"
#include "engine/scene/LayoutFields.h"
#include "engine/scene/LayoutFiles.h"
#include "engine/scene/Scene.h"

namespace engine {

namespace {

using Components = std::vector<Component*>;

// On the root of a layout that defines styles of its own, for ApplyStyle.
class OwnStyles final : public Component {
public:
    std::shared_ptr<const Layout::File> file;
};

class AttributeReader {
public:
    // `top` is the root of the layout that is being built; null where a style alone is applied.
    explicit AttributeReader(Object* top) : top(top) {}

    void ReadComponent(const LayoutPlace& place, Component& component) {
        LayoutFields fields(place, component.Owner(), TopOf(component.Owner()));
        fields.Read(component);
        fields.ReportUnread();
    }

    // Those of an element or style. Each goes to the first of the components that has such a field, else to
    // the object itself, and "label.color" to the part called label.
    void ReadElement(const LayoutPlace& place, Object& object, const Components& components) {
        ReadInto(object, components, {place, object, TopOf(object)});
        std::vector<std::string_view> parts;
        for (pugi::xml_attribute attribute : place.node.attributes()) {
            const std::string_view name = attribute.name();
            const std::size_t dot = name.find('.');
            if (dot == name.npos) continue;
            const std::string_view partName = name.substr(0, dot);
            if (std::ranges::count(parts, partName) > 0) continue; // all of a part are read together
            parts.push_back(partName);
            if (Object* part = object.FindDeep(partName))
                ReadInto(*part, part->AllInChildren<Component>(), {place, *part, TopOf(object), partName});
            else
                place.Report(Concat("<", place.node.name(), "> has no part \"", partName, "\""));
        }
    }

    // What the attributes say of the top. It stays switched off until everything is in place.
    bool IsTopActive() const { return isTopActive; }

private:
    Object& TopOf(Object& object) const { return top ? *top : object; }

    void ReadInto(Object& object, const Components& components, LayoutFields fields) {
        for (Component* component : components) fields.Read(*component);
        ReadObject(object, fields);
        fields.ReportUnread();
    }

    void ReadObject(Object& object, LayoutFields& fields) {
        fields("tag", object.tag);
        fields("layer", object.layer);
        Vec3 position = object.LocalPosition(), scale = object.LocalScale();
        fields("position", position);
        if (fields.Has("rotation")) {
            Vec3 degrees;
            fields("rotation", degrees);
            object.SetLocalRotation(Quat::Euler(degrees));
        }
        fields("scale", scale);
        object.SetLocalPosition(position);
        object.SetLocalScale(scale);
        if (&object == top) {
            fields("active", isTopActive);
        } else {
            bool isActive = object.IsActiveSelf();
            fields("active", isActive);
            object.SetActive(isActive);
        }
        fields.Consume();
    }

    Object* const top;
    bool isTopActive = true;
};

// Makes all objects and components before it reads their attributes, since these may refer to later ones.
// Each element first gets what its definition says, then its styles, its own attributes, and what stands in
// it.
class LayoutBuilder {
public:
    LayoutBuilder(const LayoutPlace& place, Object* parent) : top(Object::Create("", parent, false)) {
        jobs.reserve(100);
        Definition none{&top, 0};
        Fill(top, place, none);
    }

    Object& Top() const { return top; }

    // Tells whether the top should be switched on.
    bool ReadAttributes() {
        AttributeReader reader(&top);
        for (const Job& job : jobs) {
            const bool isEmpty = !job.place.node.first_attribute() && !job.place.node.first_child();
            if (isEmpty) continue;
            if (job.component)
                reader.ReadComponent(job.place, *job.component);
            else
                reader.ReadElement(job.place, *job.object, *job.components);
        }
        return reader.IsTopActive();
    }

private:
    static constexpr int kMostNested = 64;

    // An element whose attributes are to be read: those of a component, or else of an object.
    struct Job {
        LayoutPlace place;
        Component* component = nullptr;
        Object* object = nullptr;
        std::shared_ptr<const Components> components = {}; // of the object: those that may have the fields
    };

    // A file or an element of a theme, while it is added.
    struct Definition {
        Object* slot; // where its user's children go: the object itself, unless one within says slot="true"
        int depth;    // how many others it is in
    };

    void Fill(Object& object, const LayoutPlace& place, Definition& around) {
        if (around.depth == kMostNested) return place.Report("nested too deeply: does it contain itself?");
        const bool isRootWithTheme = place.file->theme.parent() == place.node;
        if (isRootWithTheme) object.Add<OwnStyles>().file = place.file->shared_from_this();
        Object& childParent = AddDefinition(object, place, around.depth + 1);
        // Named now, since fields refer to objects by name.
        if (const auto name = place.node.attribute("name")) object.name = name.value();

        const auto defined = std::make_shared<Components>(object.AllInChildren<Component>());
        AddStyles(object, place, place.node.name(), defined);
        // Without a definition, its attributes go to the components that stand in it, which are added next.
        const auto own = defined->empty() ? std::make_shared<Components>() : defined;
        jobs.push_back({.place = place, .object = &object, .components = own});
        AddContent(object, place, childParent, around);
        if (own != defined)
            for (auto& component : object.Components()) own->push_back(component.get());
    }

    // What the element's name stands for. Gives the slot, like the next two.
    Object& AddDefinition(Object& object, const LayoutPlace& place, int depth) {
        const std::string_view element = place.node.name();
        if (element == "object" || element == "scene") return object;
        if (element == "use") {
            const char* path = place.node.attribute("layout").value();
            if (const auto file = OpenLayoutFile(path)) return AddFile(object, *file, depth);
            place.Report(Concat("there is no layout \"", path, "\""));
            return object;
        }
        if (const auto definition = FindDefinition(*place.file, "element", element))
            return AddElement(object, *definition, depth);
        place.Report(Concat("unknown element <", element, ">"));
        return object;
    }

    Object& AddFile(Object& object, const Layout::File& file, int depth) {
        Definition whole{&object, depth};
        Fill(object, {file, file.document.document_element()}, whole);
        return *whole.slot;
    }

    Object& AddElement(Object& object, const LayoutPlace& place, int depth) {
        Definition element{&object, depth};
        if (const char* base = place.node.attribute("base").value(); *base) {
            const auto found = FindDefinition(*place.file, "element", base);
            if (found && depth < kMostNested)
                element.slot = &AddElement(object, *found, depth + 1);
            else // or based on itself
                place.Report(Concat("unknown base \"", base, "\""));
        }
        AddContent(object, place, *element.slot, element);
        AddStyles(object, place, place.node.attribute("name").value(),
                  std::make_shared<const Components>(object.AllInChildren<Component>()));
        return *element.slot;
    }

    // Those that the element's attribute names.
    void AddStyles(Object& object, const LayoutPlace& place, std::string_view element,
                   const std::shared_ptr<const Components>& components) {
        for (std::string_view name : SplitWords(place.node.attribute("style").value())) {
            if (const auto style = FindStyle(*place.file, name, element))
                jobs.push_back({.place = *style, .object = &object, .components = components});
            else
                place.Report(Concat("<", element, "> has no style \"", name, "\""));
        }
    }

    // One of the element, or of what that is based on.
    static std::optional<LayoutPlace> FindStyle(const Layout::File& file, std::string_view name,
                                                std::string_view element) {
        for (int bases = 0; !element.empty() && bases < kMostNested; bases++) {
            if (const auto style = FindDefinition(file, "style", name, element)) return style;
            const auto definition = FindDefinition(file, "element", element);
            element = definition ? definition->node.attribute("base").value() : "";
        }
        return {};
    }

    void AddContent(Object& object, const LayoutPlace& place, Object& childParent, Definition& around) {
        for (pugi::xml_node node : place.node.children()) {
            if (node == place.file->theme) continue;
            const LayoutPlace inner(*place.file, node);
            const bool isComponent = node.name()[0] >= 'A' && node.name()[0] <= 'Z';
            if (isComponent) {
                AddComponent(object, inner);
                continue;
            }
            Object& child = Object::Create("", &childParent);
            Fill(child, inner, around);
            if (node.attribute("slot").as_bool()) around.slot = &child;
        }
    }

    void AddComponent(Object& object, const LayoutPlace& place) {
        const ComponentType* type = FindComponentType(place.node.name());
        if (!type) return place.Report(Concat("unknown component <", place.node.name(), ">"));
        // One that the definition has brought is changed, not doubled.
        Component* component = nullptr;
        for (auto& present : object.Components())
            if (&present->Type() == type) component = present.get();
        if (!component) component = &object.Add(*type);
        jobs.push_back({.place = place, .component = component});
    }

    Object& top;
    std::vector<Job> jobs; // in the order in which they are read
};

Object* BuildAt(const LayoutPlace& place, Object* parent, Scene* scene, std::optional<bool> active) {
    LayoutBuilder builder(place, parent);
    Object& top = builder.Top();
    if (scene) scene->Adopt(top);
    const bool isActive = builder.ReadAttributes();
    const Handle<Object> alive(top);
    top.SetActive(active.value_or(isActive)); // what awakes then may destroy it
    return alive.Get();
}

}

std::shared_ptr<const Layout> Layout::Get(std::string_view path) {
    const auto file = OpenLayoutFile(path);
    if (!file) {
        LogError("there is no layout \"", path, "\"");
        return nullptr;
    }
    return std::make_shared<const Layout>(file);
}

Object* Layout::Build(Object* parent, std::optional<bool> active) const {
    return BuildAt({*file, file->document.document_element()}, parent, nullptr, active);
}

void Layout::BuildScene(Scene& scene) const {
    for (pugi::xml_node node : file->document.document_element().children())
        if (node.type() == pugi::node_element && node != file->theme)
            BuildAt({*file, node}, nullptr, &scene, {});
}

Object* Instantiate(std::string_view path, Object* parent, std::optional<bool> active) {
    const auto layout = Layout::Get(path);
    return layout ? layout->Build(parent, active) : nullptr;
}

void ApplyStyle(Object& object, std::string_view style) {
    std::optional<LayoutPlace> place;
    for (Object* above = &object; above && !place; above = above->Parent())
        if (const auto* own = above->Get<OwnStyles>()) place = own->file->definitions.Find("style", style);
    static const Layout::File none;
    if (!place) place = FindDefinition(none, "style", style); // the theme's
    if (!place) return LogError("the theme has no style \"", style, "\"");
    AttributeReader(nullptr).ReadElement(*place, object, object.AllInChildren<Component>());
}

}
