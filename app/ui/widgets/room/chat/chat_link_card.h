// What the page behind a link says of itself. Nothing is there until that is known.
#pragma once

#include "providers/chat/chat_files.h"
#include "toolkit/widgets/element.h"

namespace app {

ui::El chatLinkCard(const std::string& address, const std::shared_ptr<ChatLinks>& links);

}  // namespace app
