// Frames to and from the match server whose `data` is a plain record instead of a scrambled one: makers can
// read those on their way.
#pragma once
#include <string>

namespace game::NetMsgHelper {

// The payload as JSON for a frame's `data`: a plain record as it is, a scrambled one as a string.
std::string FrameData(const std::string& payload);

bool IsPlainFrame(std::string_view frame);
// Both return the text unchanged when it is no frame, or already has the wanted form.
std::string ToPlainFrame(std::string frame);
std::string FromPlainFrame(std::string frame);

}
