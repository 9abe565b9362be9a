#include "game/ui/framework/EWindow.h"

#include <map>

namespace game {

namespace {

// Filled before the program starts, so that it is made when first asked for.
std::map<EWindow, WindowEntry>& Entries() {
    static std::map<EWindow, WindowEntry> entries;
    return entries;
}

WindowEntry EntryOf(EWindow id) {
    const auto found = Entries().find(id);
    return found == Entries().end() ? WindowEntry{} : found->second;
}

}

const WindowEntry& ListWindow(EWindow id, const WindowEntry& entry) { return Entries()[id] = entry; }

std::vector<EWindow> WindowIds() {
    std::vector<EWindow> all;
    for (const auto& [id, entry] : Entries()) all.push_back(id);
    return all;
}

const char* NameOf(EWindow id) { return EntryOf(id).name; }
const char* GetString(EWindow id) { return EntryOf(id).layout; }
const char* GetCommentString(EWindow id) { return EntryOf(id).comment; }
bool IsPopup(EWindow id) { return EntryOf(id).kind == EWindowKind::Popup; }

std::optional<EWindow> FindWindow(std::string_view layout) {
    constexpr std::string_view kFolder = "Window/";
    if (!layout.starts_with(kFolder)) return {};
    layout.remove_prefix(kFolder.size());
    for (const auto& [id, entry] : Entries())
        if (entry.layout && layout == entry.layout) return id;
    return {};
}

}
