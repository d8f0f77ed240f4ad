// How others come into a meeting: a code for phones, its id, passcode, numbers and link, to be copied or sent.
#pragma once

#include "data/models/meeting_model.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// Follows the meeting while it is open. `known`: what is shown until its details have come.
void showShareMeetingDialog(GtkWidget* context, const std::string& meetingId,
                            const std::optional<MeetingModel>& known = std::nullopt);

/// Begins a mail with the text. Without a program for mails, it copies the text and tells the user.
Task<void> shareText(ui::Component& asking, std::string subject, std::string text,
                     guint32 pressedAt = gtk_get_current_event_time());

}  // namespace app
