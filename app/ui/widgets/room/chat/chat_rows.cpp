#include "ui/widgets/room/chat/chat_rows.h"

#include "core/utils/date_time_utils.h"
#include "core/utils/server_time.h"
#include "l10n/dates.h"
#include "l10n/texts.h"

using namespace std::chrono;

namespace app {
namespace {

std::string nameOf(year_month_day day) {
  const auto age = sys_days(DateTimeUtils::localDay(system_clock::now())) - sys_days(day);
  if (age == days(0)) return texts.homeToday;
  if (age == days(1)) return texts.chat_yesterday;
  return formatDate(day, localPattern("yMMMMd"));
}

/// Asks for the local day only where a new one may begin. In every time zone that is at a full quarter of an hour.
class Days {
 public:
  year_month_day of(Time time) {
    const auto quarter = floor<duration<int, std::ratio<900>>>(time);
    if (std::exchange(quarter_, quarter) != quarter) day_ = DateTimeUtils::localDay(time);
    return day_;
  }

 private:
  std::optional<sys_time<duration<int, std::ratio<900>>>> quarter_;
  year_month_day day_;
};

/// The key stays the same when the server has taken a message that the user was sending.
std::string keyOf(const ChatMessageModel& message, bool isMine, std::size_t place) {
  if (isMine && message.clientMessageId) return *message.clientMessageId;
  return message.id ? std::to_string(*message.id) : "at " + std::to_string(place);
}

bool groupsWith(const ChatMessageModel& before, const ChatMessageModel& message) {
  return before.senderChatId == message.senderChatId && before.recipientChatId == message.recipientChatId &&
         before.sentAt && message.sentAt && floor<minutes>(*before.sentAt) == floor<minutes>(*message.sentAt);
}

}  // namespace

std::vector<ChatRow> chatRows(const ChatMessages& messages, const ChatState& chat, bool showsEvents) {
  std::vector<ChatRow> rows;
  rows.reserve(messages.size() + 30);  // and some headings
  year_month_day current{};            // that of the last message
  const ChatMessageModel* before = nullptr;
  Days days;
  for (const ChatMessage& said : messages) {
    const ChatMessage& message = chat.shown(said);
    if (!showsEvents && isHiddenSystemEvent(*message)) continue;
    const bool isMine = chat.isMine(*message);
    const std::string key = keyOf(*message, isMine, rows.size());
    const auto day = message->sentAt ? days.of(*message->sentAt) : current;
    if (std::exchange(current, day) != day) {
      rows.push_back({.key = "day before " + key, .day = nameOf(day)});
      before = nullptr;
    }
    rows.push_back(
        {.key = key, .message = message, .isMine = isMine, .isFirst = !before || !groupsWith(*before, *message)});
    before = message->isSystem() ? nullptr : message.get();
  }
  return rows;
}

}  // namespace app
