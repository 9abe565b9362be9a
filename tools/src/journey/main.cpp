// Goes through the game as a new player does, by touches alone, and leaves a picture of every place.
#include "game/ui/framework/UIManager.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Stage.h"

#include <cstdio>

using namespace engine;
using namespace game;

namespace {

constexpr const char* kUsage = "usage: tools/journey DIR [--size 1080x1920] [--language English]\n"
                               "Begins as a new player: signs in and opens every page of the game by touches, "
                               "and puts\npictures into DIR. Ends with 0 when all places were reached.\n";

// What leads to a place: a control of the window in front.
struct Step {
    EWindow place;
    const char* control = nullptr; // pressed there, to go on to the next
};

constexpr Step kWay[] = {
    {EWindow::License, "agree"},
    {EWindow::Login, "guest"},
    {EWindow::ChooseLevel, "back"},
};

WindowBase* Shown(EWindow id) {
    WindowBase* front = UIManager::Instance().Front();
    return front && front->WindowId() == id && front->IsInteractable() ? front : nullptr;
}

Object* Control(EWindow place, const char* name) {
    WindowBase* window = Shown(place);
    Object* control = window ? window->Owner().FindDeep(name) : nullptr;
    return control && control->IsActive() ? control : nullptr;
}

bool Go(Stage& stage) {
    constexpr float kPatience = 20, kSettled = 1; // seconds
    for (const Step& step : kWay) {
        const auto isThere = [&] { return Control(step.place, step.control) != nullptr; };
        if (!stage.RunUntil(isThere, kPatience)) {
            stage.TakePicture("lost");
            std::fprintf(stderr, "%s wasn't reached, or has no %s.\n", NameOf(step.place), step.control);
            return false;
        }
        stage.Run(kSettled);
        stage.TakePicture(NameOf(step.place));
        if (Object* control = Control(step.place, step.control)) stage.Tap(*control);
    }
    return true;
}

}

int main(int count, char** words) try {
    std::optional<Offscreen::Size> size = Offscreen::Size();
    std::string language = "English";
    bool valid = count > 1 && count % 2 == 0;
    for (int i = 2; i < count && valid; i += 2) {
        const std::string_view word = words[i];
        if (word == "--size")
            valid = bool(size = Offscreen::ParseSize(words[i + 1]));
        else if (word == "--language")
            language = words[i + 1];
        else
            valid = false;
    }
    if (!valid) {
        std::fputs(kUsage, stderr);
        return 2;
    }
    Stage stage(words[1], *size);
    StageServers servers;
    servers.StartAsNewPlayer(language);
    return Go(stage) ? 0 : 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
