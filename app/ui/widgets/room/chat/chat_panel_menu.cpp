/*
 * Builds the menu behind the chat's "more" button and carries out what is chosen there. The
 * entries come from items(), which reads the current state of the notifiers, and each entry holds
 * the action it stands for. Two of them flip switches that save() reads as well, so the saved text
 * is filtered as the switches say. Permissions go to the people notifier, and a failure there or
 * in saving ends in a toast.
 */
#include "ui/widgets/room/chat/chat_panel_menu.h"

#include "core/utils/hand_over.h"
#include "core/utils/server_time.h"
#include "l10n/dates.h"
#include "providers/chat/chat_transcript.h"

using namespace ui;

namespace app {

ChatPanelMenu::ChatPanelMenu(const std::string& meetingId, Action onChosen)
    : chat_(chatNotifierProvider(meetingId)), people_(chatPeopleProvider(meetingId)) {
  // Calls onChosen ahead of the action, so the owner has been told before a save or a change of
  // permission starts.
  const auto choose = [onChosen = std::move(onChosen)](const Action& action) {
    onChosen();
    action();
  };
  setRoot(anchoredMenuButton(iconButton("more_horiz", texts.room_more, "", nullptr, 22).id("chat-menu"),
                             [this] { return items(); }, choose,
                             {.css = "room-menu chat-menu", .minWidth = 274, .maxWidth = 336}));
}

std::vector<MenuItem<Action>> ChatPanelMenu::items() {
  std::vector<MenuItem<Action>> items = {checkItem<Action>([this] { onlyBookmarks_->set(!onlyBookmarks_->state()); },
                                                           texts.chat_bookmarks, onlyBookmarks_->state()),
                                         checkItem<Action>([this] { showsEvents_->set(!showsEvents_->state()); },
                                                           texts.chat_showJoinLeaveEvents, showsEvents_->state()),
                                         checkItem<Action>([this] { return save(); }, texts.chat_saveChat, false)};
  if (!people_->state().isModerator) return items;
  const std::pair<const char*, const char*> permissions[] = {{"NO_ONE", texts.chat_permissionNoOne},
                                                             {"HOSTS_ONLY", texts.chat_permissionHostsOnly},
                                                             {"GROUP_ONLY", texts.chat_permissionGroupOnly},
                                                             {"EVERYONE", texts.chat_permissionEveryone}};
  // The index of the first permission, 3 at present. The divider and the heading are set through
  // it, so entries may be added above without moving them.
  const std::size_t first = items.size();
  for (const auto& [permission, label] : permissions)
    items.push_back(checkItem<Action>([this, permission] { return setPermission(permission); }, label,
                                      people_->state().permission == permission));
  items[first].look.divider = true;
  items[first].look.heading = texts.chat_permissionHeader;
  return items;
}

Task<void> ChatPanelMenu::save() {
  // Bookmarks and join or leave events count here too: with only bookmarks chosen and none set,
  // there is nothing to save and the toast says so.
  const auto messages = shownMessages(chat_->state(), onlyBookmarks_->state(), showsEvents_->state());
  if (messages.empty()) {
    showAppToast(root(), texts.chat_noMessages);
    co_return;
  }
  // Taken once, so that the file name and the transcript speak of the same moment.
  const Time now = serverNow();
  try {
    co_await exportTextFile("chat-" + formatDate(now, "yyyyMMdd-HHmm") + ".txt", chatTranscript(messages, now));
  } catch (const std::exception& error) {
    g_warning("The chat could not be saved: %s", error.what());
    showAppToast(root(), texts.chat_saveChatFailed);
  }
}

// The permission is taken by value, because the coroutine needs its own copy while it waits.
Task<void> ChatPanelMenu::setPermission(std::string permission) {
  if (!co_await people_->setPermission(permission)) showAppToast(root(), texts.chat_permissionUpdateFailed);
}

}  // namespace app
