// Chooses whom to write to.
#pragma once

#include "providers/chat/chat_people.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// The person's chat id, or an empty text for everyone. Nothing if the user chose nobody.
Task<std::optional<std::string>> showNewChatPicker(GtkWidget* opener, std::vector<ChatPerson> people,
                                                   std::string current);

}  // namespace app
