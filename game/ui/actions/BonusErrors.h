#pragma once

namespace game {

enum class EErrorCode;

// For RequestFailure::answer: a gift that can't be had just now. What the server knows of all is asked anew.
bool AnswerBonusRefusal(EErrorCode code);

}
