// A sound in a message: plays right there.
#pragma once

#include "providers/chat/chat_sounds.h"
#include "ui/widgets/common/common.h"

namespace app {

ui::El chatSoundBar(std::shared_ptr<ChatSound> sound, const std::string& name);

}  // namespace app
