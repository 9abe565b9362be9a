#include "engine/scene/Layout.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/scene/LayoutFields.h"
#include "engine/scene/Scene.h"

namespace engine {

namespace {

constexpr int kMaxNesting = 64;

struct Library {
    Layout::Source source;
    std::map<std::string, std::shared_ptr<const Layout::File>, std::less<>> files;
    std::vector<std::shared_ptr<const Layout::File>> theme; // theme.xml and those of the folder Theme
    std::unordered_map<std::string_view, std::vector<LayoutPlace>> definitions; // of all these, by name
};
Library& Files() {
    static Library library;
    return library;
}

std::optional<std::string> ReadPackaged(std::string_view path) {
    if (path.starts_with('/') || path.find("..") != path.npos) return {}; // tables name some
    return ReadFile(Assets::PackageFolder() / "layouts" / (std::string(path) + ".xml"));
}

std::shared_ptr<const Layout::File> OpenFile(std::string_view path) {
    Library& library = Files();
    if (auto found = library.files.find(path); found != library.files.end()) return found->second;
    std::optional<std::string> text = library.source ? library.source(path) : ReadPackaged(path);
    std::shared_ptr<Layout::File> file;
    if (text) {
        file = std::make_shared<Layout::File>();
        file->path = std::string(path);
        file->text = std::move(*text);
        if (!file->Read()) file = nullptr;
    }
    return library.files[std::string(path)] = file;
}

void ReadTheme() {
    std::vector<std::string> paths{"theme"};
    std::error_code none;
    for (const auto& file :
         std::filesystem::directory_iterator(Assets::PackageFolder() / "layouts/Theme", none))
        if (file.path().extension() == ".xml") paths.push_back("Theme/" + file.path().stem().string());
    std::sort(paths.begin() + 1, paths.end());
    auto& theme = Files().theme;
    for (const std::string& path : paths) {
        auto file = OpenFile(path);
        if (!file) continue;
        for (pugi::xml_node node : file->theme.children()) {
            const char* name = node.attribute("name").value();
            std::string_view element = node.attribute("for").value();
            for (auto& earlier : theme) {
                auto same = earlier->Find(node.name(), name, element);
                if (same && element == same.attribute("for").value())
                    LayoutPlace(*file, node)
                        .Report(Concat("\"", name, "\" is in ", earlier->path, ".xml too"));
            }
            Files().definitions[name].push_back({*file, node});
        }
        theme.push_back(std::move(file));
    }
}

bool IsComponentName(const char* name) { return name[0] >= 'A' && name[0] <= 'Z'; }

// On the root of a layout that defines styles of its own, for ApplyStyle.
class OwnStyles final : public Component {
public:
    std::shared_ptr<const Layout::File> file;
};

}

std::optional<LayoutPlace> FindDefinition(const Layout::File& file, const char* tag, std::string_view name,
                                          std::string_view forElement) {
    if (pugi::xml_node found = file.Find(tag, name, forElement)) return LayoutPlace(file, found);
    if (Files().theme.empty()) ReadTheme();
    const auto named = Files().definitions.find(name);
    if (named == Files().definitions.end()) return {};
    std::optional<LayoutPlace> general;
    for (const LayoutPlace& place : named->second) {
        if (std::string_view(tag) != place.node.name()) continue;
        const std::string_view element = place.node.attribute("for").value();
        if (forElement == element) return place;
        if (element.empty() && !general) general = place;
    }
    return general;
}

namespace {

// Builds all objects and components first, then reads their fields: these may refer to later objects.
class Builder {
    using Components = std::vector<Component*>;

public:
    Builder() { jobs.reserve(100); }
    Object& Build(const LayoutPlace& place, Object* parent) {
        Object& root = Object::Create("", parent, false);
        top = &root;
        Fill(place, root);
        return root;
    }

    // The active flag of the root, which stays off until everything is in place.
    bool ReadFields() {
        bool rootActive = true;
        for (auto& [place, object, components, isComponent] : jobs) {
            if (!place.node.first_attribute() && !place.node.first_child()) continue;
            ReadAttributes({place, *object, *top}, *object, *components, isComponent ? nullptr : &rootActive);
            if (!isComponent) ReadParts(place, *object, rootActive);
        }
        return rootActive;
    }

    // An attribute "label.color" is the colour of the part with that name.
    void ReadParts(const LayoutPlace& place, Object& object, bool& rootActive) {
        std::vector<std::string_view> names;
        for (pugi::xml_attribute attribute : place.node.attributes()) {
            std::string_view name = attribute.name();
            std::size_t dot = name.find('.');
            if (dot == name.npos || std::find(names.begin(), names.end(), name.substr(0, dot)) != names.end())
                continue;
            names.push_back(name.substr(0, dot));
            Object* part = object.FindDeep(names.back());
            if (part)
                ReadAttributes({place, *part, top ? *top : object, names.back()}, *part,
                               part->AllInChildren<Component>(), &rootActive);
            else
                place.Report(Concat("<", place.node.name(), "> has no part \"", names.back(), "\""));
        }
    }

    // Without `rootActive`, only the components read.
    void ReadAttributes(LayoutFields fields, Object& object, const std::vector<Component*>& components,
                        bool* rootActive) {
        for (Component* component : components) fields.Read(*component);
        if (rootActive) ReadObject(fields, object, *rootActive);
        fields.ReportUnread();
    }

private:
    struct Job {
        LayoutPlace place;
        Object* object;
        std::shared_ptr<Components> components; // of all its jobs
        bool isComponent;
    };

    void ReadObject(LayoutFields& fields, Object& object, bool& rootActive) {
        fields("tag", object.tag);
        fields("layer", object.layer);
        Vec3 position = object.LocalPosition(), rotation, scale = object.LocalScale();
        bool active = &object == top ? rootActive : object.IsActiveSelf();
        fields("position", position);
        if (fields.Has("rotation")) {
            fields("rotation", rotation);
            object.SetLocalRotation(Quat::Euler(rotation));
        }
        fields("scale", scale);
        fields("active", active);
        object.SetLocalPosition(position);
        object.SetLocalScale(scale);
        if (&object == top)
            rootActive = active;
        else
            object.SetActive(active);
        fields.Consume();
    }

    void Fill(const LayoutPlace& place, Object& object) {
        if (depth == kMaxNesting) return place.Report("nested too deeply: does it contain itself?");
        depth++;
        Object* slot = &object;
        std::string_view element = place.node.name();
        if (place.file->theme.parent() == place.node)
            object.Add<OwnStyles>().file = place.file->shared_from_this();
        if (element == "use") {
            const char* path = place.node.attribute("layout").value();
            if (auto file = OpenFile(path))
                slot = Expand({*file, file->document.document_element()}, object);
            else
                place.Report(Concat("there is no layout \"", path, "\""));
        } else if (element != "object" && element != "scene") {
            if (auto definition = FindDefinition(*place.file, "element", element))
                slot = Expand(*definition, object);
            else
                place.Report(Concat("unknown element <", element, ">"));
        }
        // Named now, since fields refer to objects by name.
        if (auto name = place.node.attribute("name")) object.name = name.value();
        const auto candidates = std::make_shared<Components>(object.AllInChildren<Component>());
        AddStyles(place, element, object, candidates);
        const auto own = candidates->empty() ? std::make_shared<Components>() : candidates;
        jobs.push_back({place, &object, own, false});
        AddContent(place, object, *slot);
        if (own != candidates)
            for (auto& component : object.Components()) own->push_back(component.get());
        depth--;
    }

    void AddStyles(const LayoutPlace& place, std::string_view element, Object& object,
                   const std::shared_ptr<Components>& candidates) {
        for (std::string_view name : SplitWords(place.node.attribute("style").value())) {
            if (auto style = FindStyle(*place.file, name, element))
                jobs.push_back({*style, &object, candidates, false});
            else
                place.Report(Concat("<", element, "> has no style \"", name, "\""));
        }
    }

    // One of the element, or of what that is based on.
    static std::optional<LayoutPlace> FindStyle(const Layout::File& file, std::string_view name,
                                                std::string_view element) {
        for (int bases = 0; !element.empty() && bases < kMaxNesting; bases++) {
            if (auto style = FindDefinition(file, "style", name, element)) return style;
            auto definition = FindDefinition(file, "element", element);
            element = definition ? definition->node.attribute("base").value() : "";
        }
        return {};
    }

    // Takes over a definition's components, children and attributes. Gives the object for further children.
    Object* Expand(const LayoutPlace& definition, Object& object) {
        Object* slot = &object;
        if (std::string_view(definition.node.name()) == "element") {
            if (const char* base = definition.node.attribute("base").value(); *base) {
                if (auto found = FindDefinition(*definition.file, "element", base))
                    slot = Expand(*found, object);
                else
                    definition.Report(Concat("unknown base \"", base, "\""));
            }
            slots.push_back(slot);
            AddContent(definition, object, *slot);
            AddStyles(definition, definition.node.attribute("name").value(), object,
                      std::make_shared<Components>(object.AllInChildren<Component>()));
        } else {
            slots.push_back(slot);
            Fill(definition, object);
        }
        slot = slots.back();
        slots.pop_back();
        return slot;
    }

    void AddContent(const LayoutPlace& place, Object& object, Object& childParent) {
        for (pugi::xml_node node : place.node.children()) {
            if (node == place.file->theme) continue;
            LayoutPlace inner{*place.file, node};
            if (!IsComponentName(node.name())) {
                Object& child = Object::Create("", &childParent);
                Fill(inner, child);
                if (node.attribute("slot").as_bool() && !slots.empty()) slots.back() = &child;
                continue;
            }
            const ComponentType* type = FindComponentType(node.name());
            if (!type) {
                inner.Report(Concat("unknown component <", node.name(), ">"));
                continue;
            }
            // One that the definition brought is changed, not doubled.
            Component* component = nullptr;
            for (auto& present : object.Components())
                if (&present->Type() == type) component = present.get();
            if (!component) component = &object.Add(*type);
            jobs.push_back({inner, &object, std::make_shared<Components>(1, component), true});
        }
    }

    std::vector<Job> jobs;
    std::vector<Object*> slots; // of the definitions being expanded
    Object* top = nullptr;
    int depth = 0;
};

Object* BuildAt(const LayoutPlace& place, Object* parent, Scene* scene, std::optional<bool> active) {
    Builder builder;
    Object& root = builder.Build(place, parent);
    if (scene) scene->Adopt(root);
    bool fileActive = builder.ReadFields();
    Handle<Object> alive(root);
    root.SetActive(active.value_or(fileActive));
    return alive.Get();
}

}

void ApplyStyle(Object& object, std::string_view style) {
    std::optional<LayoutPlace> place;
    for (Object* at = &object; at && !place; at = at->Parent())
        if (auto* own = at->Get<OwnStyles>())
            if (auto found = own->file->Find("style", style)) place.emplace(*own->file, found);
    static const Layout::File none;
    if (!place) place = FindDefinition(none, "style", style);
    if (!place) return LogError("the theme has no style \"", style, "\"");
    Builder builder;
    bool unused = true;
    builder.ReadAttributes({*place, object, object}, object, object.AllInChildren<Component>(), &unused);
    builder.ReadParts(*place, object, unused);
}

void Layout::SetSource(Source source) {
    Files().source = std::move(source);
    Files().files.clear();
    Files().theme.clear();
    Files().definitions.clear();
}

std::shared_ptr<const Layout> Layout::Get(std::string_view path) {
    auto file = OpenFile(path);
    if (!file) {
        LogError("there is no layout \"", path, "\"");
        return nullptr;
    }
    return std::make_shared<const Layout>(file);
}

bool Layout::Exists(std::string_view path) { return OpenFile(path) != nullptr; }

Object* Layout::Build(Object* parent, std::optional<bool> active) const {
    return BuildAt({*file, file->document.document_element()}, parent, nullptr, active);
}

void Layout::BuildScene(Scene& scene) const {
    for (pugi::xml_node node : file->document.document_element().children())
        if (node.type() == pugi::node_element && node != file->theme)
            BuildAt({*file, node}, nullptr, &scene, {});
}

Object* Instantiate(std::string_view path, Object* parent, std::optional<bool> active) {
    auto layout = Layout::Get(path);
    return layout ? layout->Build(parent, active) : nullptr;
}

}
