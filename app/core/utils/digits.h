#pragma once

#include <glib.h>

#include <string>

namespace app {

/// Whether it only tells in which direction to read, or takes no room: these marks come along with what people copy
/// from Arabic texts, and nobody sees them.
bool isUnseenMark(gunichar letter);

/// "135" for "১৩৫" or "१३५": the keyboards of some countries write digits of their own. Without unseen marks; all else
/// stays as it is.
std::string plainDigits(const std::string& text);

}  // namespace app
