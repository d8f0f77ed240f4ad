// A film in a message. A press opens it as large as the window.
#pragma once

#include "providers/chat/chat_files.h"
#include "toolkit/widgets/element.h"

namespace app {

ui::El chatFilm(const ChatAttachment& film, const std::shared_ptr<ChatLinks>& links);

}  // namespace app
