#include "game/ui/framework/EWindow.h"

namespace game {

namespace {

struct WindowRow {
    const char* name;
    EWindowKind kind{};
    const char *path = nullptr, *comment = nullptr;
};
constexpr WindowRow kRows[] = {
#define WINDOW(name, kind, path, comment) {#name, EWindowKind::kind, path, comment},
    GAME_WINDOWS(WINDOW)
#undef WINDOW
};

WindowRow RowOf(EWindow id) {
    return std::size_t(id) < std::size(kRows) ? kRows[std::size_t(id)] : WindowRow{"unknown"};
}

}

const char* NameOf(EWindow id) { return RowOf(id).name; }
const char* GetString(EWindow id) { return RowOf(id).path; }
const char* GetCommentString(EWindow id) { return RowOf(id).comment; }
bool IsPopup(EWindow id) { return RowOf(id).kind == EWindowKind::Popup; }

std::optional<EWindow> FindWindow(std::string_view layout) {
    constexpr std::string_view kFolder = "Window/";
    if (!layout.starts_with(kFolder)) return {};
    layout.remove_prefix(kFolder.size());
    for (std::size_t i = 0; i < std::size(kRows); i++)
        if (kRows[i].path && layout == kRows[i].path) return EWindow(i);
    return {};
}

}
