#include "game/ui/framework/widgets/Wording.h"

#include "engine/base/Localization.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(Wording)

void Wording::Say(Text& text, std::function<std::string()> words) {
    text.SetText(words());
    Object& owner = text.Owner();
    auto* wording = owner.Get<Wording>();
    if (!wording) wording = &owner.Add<Wording>();
    wording->words = std::move(words);
    // The text is on the same object, and the connection ends with this component.
    wording->languageChanges =
        Localization::changed.Add([wording, &text] { text.SetText(wording->words()); });
}

}
