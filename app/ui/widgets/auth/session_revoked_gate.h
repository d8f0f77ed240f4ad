#pragma once

#include "core/network/session.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// Tells the user when the server has ended the session, above all pages of the window that holds
/// `root`.
class SessionRevokedGate {
 public:
  explicit SessionRevokedGate(GtkWidget* root);

 private:
  Subscription revocations_;
};

}  // namespace app
