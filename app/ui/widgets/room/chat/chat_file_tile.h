// A file in a message: what it is, how large, and a press to open it.
#pragma once

#include "providers/chat/chat_files.h"
#include "toolkit/widgets/element.h"

namespace app {

ui::El chatFileTile(const ChatAttachment& file, const std::shared_ptr<ChatLinks>& links);

/// "1023 B", "2 KB", "1.0 MB"
std::string fileSizeText(std::int64_t bytes);
const char* fileIcon(const std::string& mimeType);
/// Where a press leads: documents are looked at, other files downloaded. Empty if there is no address.
std::string addressToOpen(const ChatAttachment& file, const ChatAttachmentLinks& links,
                          const std::string& officeViewer);

}  // namespace app
