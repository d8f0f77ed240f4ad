// Shows how far the upload of the user's own film is, which everybody will watch. It is no dialog, because an upload
// may take an hour, and the meeting goes on.
#pragma once

#include "providers/room/shared_media_upload.h"
#include "ui/widgets/common/common.h"

namespace app {

class UploadBar : public ui::Component {
 public:
  explicit UploadBar(const std::string& meetingId);

 private:
  void show(const SharedMediaUploadState& upload);

  const std::shared_ptr<SharedMediaUpload> upload_;
  const ui::El title_ = ui::paragraph("", "strong"), film_ = ui::text("", "upload-film"), percent_ = ui::text("");
  const ui::El progress_ = gtk_progress_bar_new();
  ui::El end_;
};

}  // namespace app
