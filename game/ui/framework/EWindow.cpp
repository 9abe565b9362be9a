#include "game/ui/framework/EWindow.h"

namespace game {

namespace {

struct WindowRow {
    const char *name, *path, *comment;
};
constexpr WindowRow kRows[] = {
#define WINDOW(name, path, comment) {#name, path, comment},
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

}
