#include "tools/stage/expectations/Expectations.h"

#include "engine/scene/World.h"
#include "game/core/state/GameFramework.h"

#include <regex>

using namespace engine;
using namespace game;

#define CALL(T) Make##T()
std::unique_ptr<Expectation> ALL_EXPECTATIONS(CALL);
#undef CALL

// Some words of each fault that waits to be mended. It isn't told until its line is taken out.
static constexpr std::initializer_list<const char*> kKnownFaults{};

static Expectations* current = nullptr; // there is only one at a time

Expectations::Expectations(const std::function<void(const std::string&)>& tell) : tell(tell) {
#define MAKER(T) Make##T
    for (const auto make : {ALL_EXPECTATIONS(MAKER)}) {
        all.push_back(make());
        all.back()->tell = [this](const std::string& fault) { TellIfNew(fault); };
    }
#undef MAKER
    current = this;
    LetThemWatchFrames();
}

Expectations::~Expectations() { current = nullptr; }

void Expectations::TellIfNew(const std::string& fault) {
    const auto isIn = [&](const char* words) { return fault.find(words) != fault.npos; };
    if (std::ranges::any_of(kKnownFaults, isIn)) return;
    // What doesn't make it another fault: numbers, the touch that has led there, texts but for one at the
    // end.
    static const std::regex kPassing("[0-9]+|\"[^\"]*\"(?= )|^.* leads to this: ");
    const std::string kind = std::regex_replace(fault, kPassing, "");
    const bool isNew = told.insert(kind).second;
    if (isNew) tell(fault);
}

// A step of the world can't be taken back. So it is added once, and asks whoever is there.
void Expectations::LetThemWatchFrames() {
    static bool isAdded = false;
    if (isAdded) return;
    isAdded = true;
    World::AddStep(Phase::Late, "expectations", [] {
        if (!current || !GameFramework::gameStateManager()) return;
        for (auto& expectation : current->all) expectation->EachFrame();
    });
}

void Expectations::Before(const Deed& deed) {
    for (auto& expectation : all) expectation->Before(deed);
}

void Expectations::After(const Deed& deed) {
    for (auto& expectation : all) expectation->After(deed);
}

void Expectations::AtRest() {
    for (auto& expectation : all) expectation->AtRest();
}
