// The ways from a widget to a page. Widgets know pages only by their locations; ui/pages.cpp says what stands there.
#pragma once

#include "core/router/navigation.h"
#include "toolkit/widgets/ui.h"

namespace app {

struct MeetingModel;
struct PastChat;

/// The lobby. `starting`: the user has just started the meeting. `typed`: what the user has entered
/// on the way, {"passcode": ..., "name": ...}. It goes with the user into the room, and nowhere else.
void openPreMeeting(const std::string& meetingId, bool starting = false, PageExtra typed = {});

// In a wide window a dialog above `context`, which goes with it; else a page.
void openScheduleMeeting(GtkWidget* context);
void openEditMeeting(GtkWidget* context, const MeetingModel& meeting);
void openMeetingDetails(GtkWidget* context, const std::string& meetingId);
void openMeetingChatHistory(GtkWidget* context, const PastChat& chat, const std::string& title = "");
void openEditProfile(GtkWidget* context);
void openChangePassword(GtkWidget* context);

}  // namespace app
