#include "game/ui/framework/widgets/Writer.h"

#include "engine/base/Log.h"
#include "engine/text/Markup.h"
#include "game/core/util/LocalizeKey.h"
#include "game/net/Session.h"
#include "game/ui/framework/widgets/Wording.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(Writer)
DEFINE_FIELDS(Writer, sign, seal)

void Writer::Show(const Letter& letter, Text& title, Text& content) {
    const std::string stranger = EscapeMarkup(Session::Stranger()); // empty for the game's own server
    const bool isOfMakers = stranger.empty();
    seal->SetActive(isOfMakers);
    Wording::Say(title, [isOfMakers, own = letter.title] {
        return isOfMakers ? own : LocalizeKey::Get("server_letter");
    });
    Wording::Say(sign->Need<Text>(), [isOfMakers, stranger, own = letter.name] {
        return isOfMakers ? own : LocalizeKey::Format("server_writes", stranger);
    });
    if (isOfMakers) return content.SetText(letter.content);
    // Of its markup only links remain: sizes and colours could make another heading, or another signature.
    constexpr const char* kLinkColour = "#4a2fc4";
    content.SetText(
        Concat("<b>", EscapeMarkup(letter.title), "</b>\n\n", OnlyLinks(letter.content, kLinkColour)));
}

}
