// A message's photos, one at a time, as large as the window.
#pragma once

#include "providers/chat/chat_files.h"
#include "toolkit/widgets/element.h"

namespace app {

void showChatGallery(GtkWidget* context, std::vector<ChatAttachment> photos, std::size_t first,
                     std::shared_ptr<ChatLinks> links);

}  // namespace app
