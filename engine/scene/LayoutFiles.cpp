/*
 * Loads layout files, keeps them parsed by path, and finds the definitions that elements refer to.
 * OpenLayoutFile is the way in: it asks the source or the package for the text, parses it once and
 * remembers the result, even a failure. Each file indexes its own theme by name; the common theme
 * is gathered from several files when a definition is first missing in the layout itself. All this
 * lives in one library object that SetSource replaces as a whole, while the list of problems is
 * separate and lasts until it is taken.
 */
#include "engine/scene/LayoutFiles.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"

namespace engine {

static std::vector<std::string> problems;

static void ReportProblem(const Layout::File& file, std::size_t offset, std::string_view problem) {
    // Further problems are still logged, but the list for TakeProblems stops growing.
    constexpr std::size_t kMostProblems = 1000;
    offset = std::min(offset, file.text.size());
    const auto place = file.text.begin() + std::ptrdiff_t(offset);
    // The line is counted from the line breaks before the offset, so the file's text has to be
    // kept unchanged after parsing.
    const auto line = 1 + std::count(file.text.begin(), place, '\n');
    std::string text = Concat(file.path, ".xml:", line, ": ", problem);
    LogError(text);
    if (problems.size() < kMostProblems) problems.push_back(std::move(text));
}

void LayoutPlace::Report(std::string_view problem) const {
    ReportProblem(*file, std::size_t(std::max<std::ptrdiff_t>(node.offset_debug(), 0)), problem);
}

std::vector<std::string> Layout::TakeProblems() { return std::exchange(problems, {}); }

// ---- one file

bool Layout::File::Parse() {
    // load_buffer works on a copy of its own, so `text` stays as it was and offsets into it remain
    // right.
    const pugi::xml_parse_result result = document.load_buffer(text.data(), text.size());
    if (!result) {
        ReportProblem(*this, std::size_t(result.offset), result.description());
        return false;
    }
    const pugi::xml_node root = document.document_element();
    // A file without a theme gets an empty node here, and the loop below has nothing to do.
    theme = std::string_view(root.name()) == "theme" ? root : root.child("theme");
    for (pugi::xml_node node : theme.children())
        definitions.byName[node.attribute("name").value()].emplace_back(*this, node);
    return true;
}

std::optional<LayoutPlace> LayoutDefinitions::Find(std::string_view tag, std::string_view name,
                                                   std::string_view forElement) const {
    const auto named = byName.find(name);
    if (named == byName.end()) return {};
    std::optional<LayoutPlace> forAll;
    for (const LayoutPlace& place : named->second) {
        if (tag != place.node.name()) continue;
        const std::string_view element = place.node.attribute("for").value();
        // An exact match wins wherever it stands. With "quiet" defined first for all and then for
        // "button", a button gets the second and any other element the first. Among equals the
        // earlier one is taken.
        if (element == forElement) return place;
        if (element.empty() && !forAll) forAll = place;
    }
    return forAll;
}

// ---- all files

namespace {

struct LayoutLibrary {
    Layout::Source source; // none: the package's files
    std::map<std::string, std::shared_ptr<const Layout::File>, std::less<>> files; // null: it can't be read
    // What theme.xml and the folder Theme define is for all layouts.
    std::vector<std::shared_ptr<const Layout::File>> theme;
    LayoutDefinitions definitions; // of all these
    bool isThemeRead = false;      // when a definition is first looked for
};
LayoutLibrary& Library() {
    static LayoutLibrary library;
    return library;
}

std::optional<std::string> ReadPackaged(std::string_view path) {
    // Some paths come from tables, which any server may have sent.
    if (path.starts_with('/') || path.find("..") != path.npos) return {};
    return ReadFile(Assets::PackageFolder() / "layouts" / (std::string(path) + ".xml"));
}

std::shared_ptr<const Layout::File> ReadLayoutFile(std::string_view path) {
    std::optional<std::string> text = Library().source ? Library().source(path) : ReadPackaged(path);
    if (!text) return nullptr;
    const auto file = std::make_shared<Layout::File>();
    file->path = path;
    file->text = std::move(*text);
    // A file with broken XML ends up null like a missing one, but Parse has reported it.
    return file->Parse() ? file : nullptr;
}

}

std::shared_ptr<const Layout::File> OpenLayoutFile(std::string_view path) {
    auto& files = Library().files;
    // This may be null: a file that failed isn't tried or reported again until SetSource is
    // called.
    if (const auto known = files.find(path); known != files.end()) return known->second;
    const std::shared_ptr<const Layout::File> file = ReadLayoutFile(path);
    files.emplace(path, file);
    return file;
}

// Files, theme and definitions have to go together, because definitions hold nodes of those files.
// A place found earlier must not be used afterwards unless its file is still held.
void Layout::SetSource(Source source) { Library() = {.source = std::move(source)}; }

// This reads and parses the file, so one with broken XML doesn't exist either.
bool Layout::Exists(std::string_view path) { return OpenLayoutFile(path) != nullptr; }

// ---- the theme

namespace {

// Those of the package; another source needn't have them.
std::vector<std::string> ThemePaths() {
    std::vector<std::string> paths{"theme"};
    std::error_code none; // without the folder, theme.xml is all
    for (const auto& file :
         std::filesystem::directory_iterator(Assets::PackageFolder() / "layouts/Theme", none))
        if (file.path().extension() == ".xml") paths.push_back("Theme/" + file.path().stem().string());
    // Folders are listed in no fixed order, yet the first of two equal definitions wins. Sorting
    // makes that the same everywhere, with theme.xml kept in front.
    std::sort(paths.begin() + 1, paths.end());
    return paths;
}

void ReportIfDefinedBefore(const LayoutPlace& place, const char* name) {
    const std::string_view element = place.node.attribute("for").value();
    for (const auto& earlier : Library().theme) {
        const auto same = earlier->definitions.Find(place.node.name(), name, element);
        // Find may fall back to a definition for all elements. That is no duplicate of one for
        // "button", so the "for" values are compared again.
        if (same && element == same->node.attribute("for").value())
            place.Report(Concat("\"", name, "\" is in ", earlier->path, ".xml too"));
    }
}

void ReadTheme() {
    // Holds even if no theme file can be read, so the folder is searched once for each source.
    Library().isThemeRead = true;
    for (const std::string& path : ThemePaths()) {
        const auto file = OpenLayoutFile(path);
        if (!file) continue;
        for (pugi::xml_node node : file->theme.children()) {
            const LayoutPlace place(*file, node);
            const char* name = node.attribute("name").value();
            ReportIfDefinedBefore(place, name);
            Library().definitions.byName[name].push_back(place);
        }
        // Added only after its definitions were checked, so that the file isn't compared with
        // itself.
        Library().theme.push_back(file);
    }
}

}

std::optional<LayoutPlace> FindDefinition(const Layout::File& file, std::string_view tag,
                                          std::string_view name, std::string_view forElement) {
    // Anything found in the layout hides the theme's: its "quiet" for all elements is used for a
    // button even if the theme has a "quiet" just for buttons.
    if (const auto own = file.definitions.Find(tag, name, forElement)) return own;
    if (!Library().isThemeRead) ReadTheme();
    return Library().definitions.Find(tag, name, forElement);
}

}
