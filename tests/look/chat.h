// The chat of a meeting, with something of everything in it.
#pragma once

#include "look/screens.h"
#include "providers/chat/chat_provider.h"

/// What the user "u:1" reads in the meeting "standup".
app::ChatState sampleChat();
/// A chat of this many short messages from several people.
app::ChatState longChat(int count);
/// A chat of this many photos from a camera, which take time and memory to decode.
app::ChatState largePhotos(int count);

/// A chat without a server, which shows what it is given.
struct SampleChat : app::ChatNotifier {
  using ChatNotifier::ChatNotifier;
  using ChatNotifier::set;
};
/// The page's chat. It stands in for all meetings' until the page goes.
inline std::shared_ptr<SampleChat> shownChat() {
  return std::static_pointer_cast<SampleChat>(app::chatNotifierProvider("standup"));
}
ui::El withChat(const app::ChatState& chat, const std::function<ui::El()>& page);

std::vector<Screen> chatScreens();
