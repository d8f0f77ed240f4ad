/*
 * Shows the chat of a past meeting, read only, and exports it as a text file. A notifier loads the
 * messages, and each change of its state rebuilds the body as a list, a spinner, a note that there
 * is nothing, or an error with a retry button. The page can stand alone or in a dialog, where
 * going back closes it.
 */
#include "ui/pages/meetings/meeting_chat_history_page.h"

#include "core/utils/hand_over.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/room/chat/chat_message_row.h"
#include "ui/widgets/settings/settings_frame.h"

using namespace ui;

namespace app {

void MeetingChatHistoryPage::showAsDialog(GtkWidget* context, const PastChat& chat, const std::string& title) {
  const auto dialog = [&](Close<bool> close) {
    auto* card = new Custom;
    card->clipRadius = 16;
    // Going back closes the dialog without an answer, and nobody waits for one.
    card->root().add(make<MeetingChatHistoryPage>(chat, title, [close] { close(std::nullopt); }));
    return card->root().css("card").role(ATK_ROLE_DIALOG).label(title.empty() ? texts.chat_historyTitle : title);
  };
  const auto place = [](Size window, El) {
    // Nine tenths of the window, from 420 to 820, but never more than the window has. At 800 the
    // dialog is 720 high; at 400 the 360 is raised to 420 and then cut to 400.
    const int height = std::min(std::clamp(window.height * 9 / 10, 420, 820), window.height);
    return Rect{(window.width - 560) / 2, (window.height - height) / 2, 560, height};
  };
  std::ignore = ask<bool>(context, dialog, {.place = place, .barrier = "dim"});
}

MeetingChatHistoryPage::MeetingChatHistoryPage(PastChat chat, std::string title, Action goBack)
    : chat_(std::move(chat)), title_(std::move(title)), history_(std::make_shared<ChatHistoryNotifier>(chat_)) {
  // Without a way back there is no button, and the header gets null in its place.
  const El back = goBack ? iconButton("arrow_back", texts.commonGoBack, "", goBack).id("back") : nullptr;
  const El save = iconButton("download", texts.common_export, "", [this] { return exportChat(); }).id("export");
  setRoot(column(0, {settingsHeader(title_.empty() ? texts.chat_historyTitle : title_, back, save), body_})
              .css("page chat-history")
              .id("chat-history"));
  watch(root(), history_, [this](const AccountData<ChatMessages>& now) { show(now); });
}

void MeetingChatHistoryPage::show(const AccountData<ChatMessages>& chat) {
  // The old content goes first, as every state adds its own. A value wins over an error, and a
  // chat that is empty or has only hidden events counts as having no messages.
  body_.clear();
  // For most meetings the service keeps at least who came and went, but that isn't shown here.
  if (chat.value && !std::ranges::all_of(*chat.value, [](const auto& one) { return isHiddenSystemEvent(*one); })) {
    body_.add(messages(*chat.value));
    return;
  }
  El centre;
  if (chat.value) {
    centre = text(texts.chat_noMessages, "secondary");
  } else if (chat.error.empty()) {
    centre = spinner();
  } else {
    centre = column(8, {text(texts.recentFailedToLoad),
                        button(texts.commonRetry, "quiet", [this] { history_->load(); }).id("retry").align(kCenter)});
  }
  body_.add(centre.expand(true, true).align(kCenter, kCenter));
}

El MeetingChatHistoryPage::messages(const ChatMessages& said) {
  const UserModel* user = authNotifierProvider()->state().user();
  // Built as "u:42" for user 42, to tell the user's own messages from the others; it is empty when
  // nobody is signed in.
  const std::string me = user ? "u:" + std::to_string(user->id) : "";
  auto* list = new LongList(LongList::Opens::atEnd);
  showChatRows(*list, chatRows(said, {.myChatId = me}, false),
               std::make_shared<ChatPlace>(ChatPlace{.myChatId = me, .links = chatLinksProvider(chat_.meetingId)}));
  const El note = row(8, {icon("lock", 16), text(texts.chat_readOnlyEnded)}).css("chat-read-only").align(kCenter);
  return column(0, {scroll(limitWidth(720, list->root().css("chat-rows"))), divider(), note}).expand(true, true);
}

Task<void> MeetingChatHistoryPage::exportChat() {
  try {
    const auto transcript = co_await history_->transcript();
    if (transcript) {
      // Only this path returns early. A missing transcript and a caught error both go on to the
      // message at the end.
      co_await exportTextFile(transcriptName(chat_, title_), *transcript);
      co_return;
    }
  } catch (const std::runtime_error& error) {
    g_warning("The chat could not be saved: %s", error.what());
  }
  showAppToast(root(), texts.common_exportFailed);
}

}  // namespace app
