// Offers the meetings that were joined on this device below the field for a meeting's id.
#pragma once

#include "services/storage_service.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// Those that fit what has been typed, each once, six at most.
std::vector<RecentMeeting> recentSuggestions(const std::vector<RecentMeeting>& recent, const std::string& typed);

/// Opens with a click on the field or the arrow down, and follows the typing.
class RecentMeetingsMenu : public ui::Component {
 public:
  using Choose = std::function<void(const RecentMeeting&)>;
  RecentMeetingsMenu(ui::TextField& field, Choose choose);
  ~RecentMeetingsMenu() override { close(); }

 private:
  void open();
  void close();
  void refresh();
  void closeUnlessUsed();
  bool handleKey(const GdkEventKey& key);

  ui::TextField& field_;
  const Choose choose_;
  const std::shared_ptr<StorageService> storage_ = storageServiceProvider();
  ui::El list_, all_;            // while it is open
  std::function<void()> close_;  // the same
  Timer focusSettles_;
};

}  // namespace app
