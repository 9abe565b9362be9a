#pragma once

namespace game {

enum class EErrorCode;

// For RequestFailure::answer: the gift isn't available now. Reloads the state of all bonuses.
bool AnswerBonusRefusal(EErrorCode code);

}
