/*
 * Shows an attached file as a tile and opens it outside the client when pressed. The addresses are
 * asked for at the press and not when the tile is built; addressToOpen() then picks one by the
 * kind of file, and a failure is told in a toast. The helpers for size, icon and address depend on
 * nothing but their arguments.
 */
#include "ui/widgets/room/chat/chat_file_tile.h"

#include <fmt/format.h>

#include <set>

#include "config/env_config.h"
#include "core/utils/hand_over.h"
#include "core/utils/text.h"
#include "core/utils/uri.h"
#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {
namespace {

bool hasAny(const std::string& text, std::initializer_list<const char*> words) {
  return std::ranges::any_of(words, [&](const char* word) { return text.contains(word); });
}

// The ending of the name decides when the type says nothing: "Plan.DOCX" is compared as ".docx". A
// name without a dot gives an empty ending, which isn't in the set.
bool isOfficeFile(const std::string& mimeType, const std::string& name) {
  if (hasAny(mimeType, {"officedocument", "msword", "ms-excel", "ms-powerpoint"})) return true;
  const auto dot = name.rfind('.');
  const std::string ending = dot == name.npos ? "" : lowerCase(name.substr(dot));
  return std::set<std::string>{".doc", ".docx", ".xls", ".xlsx", ".ppt", ".pptx"}.contains(ending);
}

class FileTile : public Component {
 public:
  FileTile(ChatAttachment file, std::shared_ptr<ChatLinks> links) : file_(std::move(file)), links_(std::move(links)) {
    const El what = column(0, {text(file_.fileName, "chat-file-name")}).align(kFill, kCenter).expand();
    if (file_.sizeBytes) what.add(text(fileSizeText(*file_.sizeBytes), "chat-file-size"));
    const El content = row(8, {icon(fileIcon(file_.mimeType.value_or("")), 26), what, icon("download", 18)});
    setRoot(pressable(content, file_.fileName, "chat-tile", [this] { return open(); })
                .id("chat-file")
                .tooltip(file_.fileName));
  }

 private:
  Task<void> open() {
    // Has to be read before the first co_await, because GTK knows the time of an event only while
    // it is being handled.
    const guint32 pressedAt = gtk_get_current_event_time();
    const auto links = co_await links_->of(file_);
    const std::string address = links ? addressToOpen(file_, *links, EnvConfig::current().officeViewerUrl) : "";
    if (!links) {
      showAppToast(root(), fileFailure(links.error()));
    } else if (!co_await openExternally(address, pressedAt)) {
      showAppToast(root(), texts.chat_accessDenied);
    }
  }
  const ChatAttachment file_;
  const std::shared_ptr<ChatLinks> links_;
};

}  // namespace

El chatFileTile(const ChatAttachment& file, const std::shared_ptr<ChatLinks>& links) {
  return make<FileTile>(file, links);
}

std::string fileSizeText(std::int64_t bytes) {
  constexpr std::int64_t kKilo = 1024, kMega = kKilo * kKilo;
  if (bytes < kKilo) return fmt::format("{} B", bytes);
  // Adding half a kilobyte rounds to the nearest: 1535 bytes give 1 KB, 1536 give 2 KB.
  if (bytes < kMega) return fmt::format("{} KB", (bytes + kKilo / 2) / kKilo);
  return fmt::format("{:.1f} MB", double(bytes) / kMega);
}

// The order counts. The newer office types all contain "officedocument", so tables and slides must
// be recognised before "document" is looked for, or they would get the icon of a text.
const char* fileIcon(const std::string& mimeType) {
  if (mimeType.starts_with("video/")) return "movie";
  if (mimeType.starts_with("audio/")) return "music_note";
  if (mimeType == "application/pdf") return "picture_as_pdf";
  if (hasAny(mimeType, {"spreadsheet", "excel"})) return "table";
  if (hasAny(mimeType, {"presentation", "powerpoint"})) return "slideshow";
  if (hasAny(mimeType, {"word", "document"})) return "description";
  if (hasAny(mimeType, {"zip", "compressed", "rar"})) return "folder_zip";
  return "draft";
}

std::string addressToOpen(const ChatAttachment& file, const ChatAttachmentLinks& links,
                          const std::string& officeViewer) {
  const std::string mimeType = file.mimeType.value_or(""), view = links.viewUrl.value_or(""),
                    download = links.downloadUrl.value_or("");
  const bool isOffice = isOfficeFile(mimeType, file.fileName);
  const bool isSeen = isOffice || mimeType == "application/pdf" || mimeType.starts_with("text/");
  // The view address is taken for kinds that can be looked at, and for others only if there is no
  // download address. A PDF that has only a download address gets that one, and a zip file with
  // both is downloaded.
  const std::string address = (isSeen && !view.empty()) || download.empty() ? view : download;
  if (!isOffice || officeViewer.empty() || address.empty()) return address;
  // The address is encoded because its own "?" and "&" would otherwise be read as parts of the
  // viewer's address. A viewer address that already has a "?" gets "&src=" added.
  return officeViewer + (officeViewer.contains('?') ? "&src=" : "?src=") + encodeUriComponent(address);
}

}  // namespace app
