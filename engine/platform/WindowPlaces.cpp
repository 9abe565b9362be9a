#include "engine/platform/WindowPlaces.h"

#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"

namespace engine {

namespace {

constexpr float kWithoutFrame = 0.92f; // of a screen's height

bool Holds(const Window::Area& screen, const Window::Place& place) {
    const int x = place.x + place.width / 2 - screen.x, y = place.y + place.height / 2 - screen.y;
    return x >= 0 && y >= 0 && x < screen.width && y < screen.height;
}

// In the same shape.
void Scale(Window::Place& place, const Window::Area& screen, float most) {
    const float scale = std::min({most, float(screen.width) / float(place.width),
                                  float(screen.height) * kWithoutFrame / float(place.height)});
    place.width = int(std::lround(float(place.width) * scale));
    place.height = int(std::lround(float(place.height) * scale));
}

}

WindowPlaces::WindowPlaces(std::filesystem::path given) : file(std::move(given)) {
    std::error_code none;
    if (!std::filesystem::exists(file, none)) return;
    if (const JsonResult read = ReadJson(ReadFile(file).value_or(""), all); !read)
        LogWarning(file.string(), ": ", read.error);
    std::erase_if(all, [](const Kept& each) {
        const auto isFull = [&](const Window::Area& screen) { // earlier games kept a full screen's size
            return each.place.width >= screen.width && each.place.height >= screen.height;
        };
        return std::min(each.place.width, each.place.height) < 1 || std::ranges::any_of(each.screens, isFull);
    });
}

Window::Place WindowPlaces::On(const Screens& now) const {
    const auto kept = std::ranges::find(all, now, &Kept::screens);
    if (kept != all.end()) return kept->place;
    if (now.empty()) return {};
    if (all.empty()) {
        const Window::Area& screen = now.front();
        Window::Place place;
        Scale(place, screen, std::numeric_limits<float>::max());
        place.x = screen.x + (screen.width - place.width) / 2;
        place.y = screen.y + (screen.height - place.height) / 2;
        return place;
    }
    Window::Place place = all.back().place;
    auto screen = std::ranges::find_if(now, [&](const Window::Area& each) { return Holds(each, place); });
    if (screen == now.end()) screen = now.begin();
    Scale(place, *screen, 1);
    place.x = std::clamp(place.x, screen->x, screen->x + screen->width - place.width);
    place.y = std::clamp(place.y, screen->y, screen->y + screen->height - place.height);
    return place;
}

void WindowPlaces::Keep(const Screens& now, const Place& place) {
    constexpr std::size_t kMost = 20;
    std::erase_if(all, [&](const Kept& each) { return each.screens == now; });
    all.push_back({now, place});
    if (all.size() > kMost) all.erase(all.begin());
    if (!file.empty()) WriteFile(file, WriteReadableJson(all), engine::Keep::Copy);
}

Window::Place WindowPlaces::Begin() {
    screens = lastScreens = Window::Screens();
    known = On(screens);
    last = known;
    return known;
}

// Nothing while it is the window manager's. A maximised one is as large as before underneath.
std::optional<Window::Place> WindowPlaces::Look(Window& window) const {
    std::optional<Place> place = window.Where();
    if (!place || !place->isMaximized) return place;
    place = known;
    place->isMaximized = true;
    return place;
}

void WindowPlaces::Follow(Window& window) {
    const auto place = Look(window);
    Screens now = Window::Screens();
    // The window manager has its own work with new screens, which come with their panels one by one.
    const bool isAtRest = place == last && now == lastScreens;
    last = place;
    lastScreens = std::move(now);
    if (!place || !isAtRest) return;
    if (lastScreens == screens) {
        if (*place != known) Keep(screens, known = *place);
        return;
    }
    screens = lastScreens;
    known = On(screens);
    if (!place->isMaximized) window.Put(known);
}

void WindowPlaces::End(Window& window) {
    const auto place = Look(window);
    if (place && *place != known && Window::Screens() == screens) Keep(screens, known = *place);
}

}
