// How all windows with bonuses go on when the server refuses one.
#pragma once

namespace game {

enum class EErrorCode;

// For RequestFailure::answer. After a refusal, the game asks anew which bonuses there are. It is always
// false, since the player is still to be told.
bool AnswerBonusRefusal(EErrorCode code);

}
