// The game and the match server send each other JSON frames. What a frame is about stands in its `data`,
// which usually is a scrambled text (see NetMsgHelper.h). In a plain frame it is a readable record instead,
// so that makers can follow what is sent.
#pragma once
#include <string>

namespace game::NetMsgHelper {

// A payload as it has to stand in a frame's `data`: a readable record as it is, a scrambled one in quotes.
std::string FrameData(const std::string& payload);

// Whether the first `data` in the text is followed by a record. This is a quick look at each frame that
// arrives, which may still be damaged.
bool IsPlainFrame(std::string_view frame);
// Both return the text unchanged when it is no frame, or already has the wanted form.
std::string ToPlainFrame(std::string frame);
std::string FromPlainFrame(std::string frame);

}
