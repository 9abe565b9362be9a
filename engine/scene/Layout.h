// Trees of objects described by XML files: windows, cells, scenes, effects.
//
//     <object name="lamp" position="0 3 0">          lower case: an object
//         <Light color="value" range="4"/>           upper case: a component, attributes are its fields
//         <button name="off" style="quiet" text="lamp_off"/>   an element that theme.xml defines
//         <use layout="Cell/Bulb" name="bulb"/>      another layout file
//     </object>
//
// An element may be based on another, whose styles it has too, and may name styles that hold for it from the
// start. An element's attributes go to the first component of its definition that has such a field, else to
// the object itself: name, active, tag, layer, position, rotation, scale. Children go to the definition's
// object with slot="true" if there is one. A field that refers to another object holds its name or path.
// Lists are written as words, or as a child element of the field's name with one element for each item.
// "label.color" is an attribute of the part called label.
//
// What theme.xml and the files of the folder Theme define is for all layouts. Elements, styles and colours of
// one alone are in a <theme> inside its root element; they go before the others. Mistakes are logged with
// file and line, and the rest is built.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Object;
class Scene;

class Layout {
public:
    // Parsed once and kept. Null (and logged) when the file is missing or is no XML.
    static std::shared_ptr<const Layout> Get(std::string_view path);
    static bool Exists(std::string_view path);

    // Adds the layout's root object. `active` replaces what the file says.
    Object* Build(Object* parent, std::optional<bool> active = {}) const;
    void BuildScene(Scene& scene) const; // every child of the file's root element becomes a root object

    // ---- where layouts come from; see LayoutFiles.cpp
    // Gives the text of a file in place of the asset folder, by its path without ending: "Window/Shop".
    using Source = std::function<std::optional<std::string>(std::string_view path)>;
    static void SetSource(Source source); // forgets what was parsed
    // What was wrong so far, as "file:line: text": for checks and tests.
    static std::vector<std::string> TakeProblems();

    struct File;
    explicit Layout(std::shared_ptr<const File> file) : file(std::move(file)) {}

private:
    std::shared_ptr<const File> file;
};

// A new copy of a layout; null when it can't be built.
Object* Instantiate(std::string_view path, Object* parent = nullptr, std::optional<bool> active = {});

// Gives an object the attributes of a style for no element in particular: the theme's, or one of a layout
// around it.
void ApplyStyle(Object& object, std::string_view style);

}
