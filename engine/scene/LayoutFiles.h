// The XML files of layouts, and what they define: elements, styles and colours. Internal to the layout
// loader; Layout.h describes the format.
#pragma once
#include "engine/scene/Layout.h"

#include <pugixml.hpp>
#include <unordered_map>

namespace engine {

// An element of a file.
struct LayoutPlace {
    LayoutPlace(const Layout::File& file, pugi::xml_node node) : file(&file), node(node) {}
    void Report(std::string_view problem) const; // with file and line; see Layout::TakeProblems
    const Layout::File* file;                    // stays until Layout::SetSource
    pugi::xml_node node;
};

struct LayoutDefinitions {
    std::unordered_map<std::string_view, std::vector<LayoutPlace>> byName;
    // The one with this tag ("element", "style" or "color") and name; nothing if there is none. Of several
    // styles, the one for this element comes before those for all.
    std::optional<LayoutPlace> Find(std::string_view tag, std::string_view name,
                                    std::string_view forElement = {}) const;
};

struct Layout::File : std::enable_shared_from_this<Layout::File> {
    std::string path; // as Layout::Get takes it
    std::string text;
    pugi::xml_document document;
    pugi::xml_node theme; // holds its definitions, if it has any
    LayoutDefinitions definitions;

    bool Parse(); // the text; false, and reported, when it is no XML
};

// Parsed once and kept; null when the file is missing or is no XML.
std::shared_ptr<const Layout::File> OpenLayoutFile(std::string_view path);

// The definition that holds in this file: its own, else that of the theme.
std::optional<LayoutPlace> FindDefinition(const Layout::File& file, std::string_view tag,
                                          std::string_view name, std::string_view forElement = {});

}
