#include "tools/src/journey/Guides.h"

#include "engine/base/Concat.h"
#include "game/ui/guide/GuideOverlay.h"
#include "tools/src/journey/Looks.h"
#include "tools/stage/Hands.h"

using namespace engine;
using namespace game;

const Object* FindLit() {
    GuideOverlay* guides = GuideOverlay::Current();
    const Object* masks = guides ? guides->Owner().FindDeep("masks") : nullptr;
    return masks && masks->IsActive() ? masks->FindDeep("centre") : nullptr;
}

bool TouchLit(Stage& stage, const char* picture) {
    constexpr float kPatience = 20, kSettled = 1; // seconds
    if (!stage.RunUntil([] { return FindLit(); }, kPatience))
        return Fail(stage, Concat("No guide points at ", picture));
    stage.Run(kSettled);
    stage.TakePicture(picture);
    const Object* lit = FindLit();
    if (!lit) return Fail(stage, Concat("The guide has left ", picture));
    stage.TapAndWait(*lit, kSettled);
    return true;
}

bool FollowNews(Stage& stage) {
    constexpr float kPatience = 2; // seconds
    const auto isSocialLit = [] {
        const Object *lit = FindLit(), *tabs = FindSeen("tabs");
        if (!lit || !tabs) return false;
        const Object& social = ChildOf(*tabs, int(ELobbyPage::Social));
        return (Stage::MiddleOf(*lit) - Stage::MiddleOf(social)).Length() < 5; // pixels
    };
    for (int news = 0; stage.RunUntil(isSocialLit, kPatience); news++) {
        if (news == 5) return Fail(stage, "The news have no end.");
        if (!TouchLit(stage, "news") || !GoTo(stage, ELobbyPage::LobbyPlay)) return false;
    }
    return true;
}
