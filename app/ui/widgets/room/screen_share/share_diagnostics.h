// Writes into the log how a shared screen arrives while it fills the whole screen: for whoever looks into "it stays
// black".
#pragma once

#include "providers/room/room_provider.h"
#include "toolkit/async/latest.h"
#include "ui/widgets/common/common.h"

namespace app {

class ShareDiagnostics : public ui::Component {
 public:
  ShareDiagnostics(ui::El stage, std::string sharer);
  ~ShareDiagnostics() override;

 private:
  Task<void> follow();
  void write(const std::string& label) const;

  const std::string sharer_;  // by identity
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  Latest entries_;
  bool isFull_ = false;
};

}  // namespace app
