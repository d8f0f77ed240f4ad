// Somebody who is muted can talk while they hold Space, anywhere in the meeting's page, unless they are typing.
#pragma once

#include "providers/room/room_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

class PushToTalk : public ui::Component {
 public:
  explicit PushToTalk(ui::El page);
  ~PushToTalk() override;

 private:
  void listenTo(GtkWidget* window);
  void stopListening();
  static gboolean onKey(GtkWidget* window, GdkEventKey* key, gpointer self);
  static void onFocus(GtkWidget* window, GtkWidget* next, gpointer self);
  /// Returns whether the key was meant for this. Nothing else gets it then.
  bool press();
  bool release();
  /// Until the key is up.
  void lookAtKey();
  bool isForPage() const;

  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<LocalMedia> media_ = localMediaProvider();
  ui::WidgetMark window_;
  bool held_ = false, talking_ = false, wasOn_ = false;
  bool interrupted_ = false;  // a field has gone by itself, and the user may still be typing
  Timer typing_;              // runs after each letter, also one that no field has got
  Timer holding_;
  guint16 key_ = 0;  // Space, as the keyboard names it
  Timer looking_;
  PassingLayer sign_;
};

}  // namespace app
