// Frames to and from the match server whose `data` is a plain record instead of a scrambled one: makers can
// read those on their way.
#pragma once
#include <string>

namespace game::NetMsgHelper {

// A payload as a frame has it: a text, or the record itself.
std::string FrameData(const std::string& payload);

bool IsPlainFrame(std::string_view frame);
// Others are given back as they are, and so is whatever is no frame.
std::string ToPlainFrame(std::string frame);
std::string FromPlainFrame(std::string frame);

}
