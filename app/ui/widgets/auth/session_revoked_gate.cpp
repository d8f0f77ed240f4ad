/*
 * Opens a dialog when the session is revoked, after resetting the flag; the reset's own `false` is
 * ignored.
 */
#include "ui/widgets/auth/session_revoked_gate.h"

#include "ui/widgets/common/session_ended_dialog.h"

namespace app {

SessionRevokedGate::SessionRevokedGate(GtkWidget* root)
    : revocations_(sessionRevokedProvider()->listen([root](bool revoked) {
        if (!revoked) return;
        sessionRevokedProvider()->set(false);
        spawn(showSessionEndedDialog(root));
      })) {}

}  // namespace app
