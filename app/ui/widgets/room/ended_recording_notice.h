// Tells where a recording was saved that ended with its meeting, or by itself.
#pragma once

#include "providers/room/local_recording_provider.h"

namespace app {

/// Belongs to the window: the meeting's page may be gone by then.
class EndedRecordingNotice {
 public:
  explicit EndedRecordingNotice(GtkWidget* root);

 private:
  void show();

  GtkWidget* const root_;
  const std::shared_ptr<ValueNotifier<std::optional<EndedRecording>>> ended_ = endedRecordingProvider();
  Timer soon_;
  Subscription changes_;
};

}  // namespace app
