// Suggests people for what follows an "@". The keyboard stays in the field, which passes on its keys.
#pragma once

#include "providers/chat/chat_people.h"
#include "ui/widgets/common/common.h"

namespace app {

class MentionSuggestions : public ui::Component {
 public:
  MentionSuggestions(const std::string& meetingId, std::function<void(const ChatPerson&)> choose);

  /// None: nobody is being mentioned.
  void suggest(const std::optional<std::string>& name);
  bool isOpen() const { return !people_.empty(); }
  /// Takes Up, Down and Escape, and Enter and Tab to choose. False for all other keys.
  bool handleKey(guint key);

 private:
  void refresh();
  void mark(int index);

  const std::shared_ptr<ChatPeopleNotifier> all_;
  const std::function<void(const ChatPerson&)> choose_;
  std::optional<std::string> name_, refused_;
  std::vector<ChatPerson> people_;
  int marked_ = 0;
  const ui::El rows_ = ui::column(0);
};

}  // namespace app
