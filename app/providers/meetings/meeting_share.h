// The texts that invite people to a meeting, to be pasted into mails and chats.
#pragma once

#include <string>
#include <vector>

#include "data/models/meeting_model.h"
#include "data/models/user_model.h"

namespace app {

/// A link that brings its passcode along, so that nobody needs to type it.
std::string joinLink(const MeetingModel& meeting);

/// `dialInNumbers` are those of the service (ServerConfig); without any, nobody can dial in.
std::string buildMeetingShareText(const std::string& title, const std::string& id, const std::string& passcode,
                                  const std::string& pin, const std::vector<std::string>& dialInNumbers);
std::string meetingShareText(const MeetingModel& meeting, const std::vector<std::string>& dialInNumbers);

/// For the user's own room. `room` may be unknown: then the text has only what the user's profile tells.
std::string personalRoomShareText(const UserModel& user, const std::optional<MeetingModel>& room,
                                  const std::vector<std::string>& dialInNumbers);

/// The same for people who don't know the client.
std::string personalRoomInvitation(const UserModel& user, const std::optional<MeetingModel>& room,
                                   const std::vector<std::string>& dialInNumbers);

}  // namespace app
