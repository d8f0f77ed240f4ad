// The user's own room as it is set up, with the ways into it.
#pragma once

#include "providers/meetings/personal_room_provider.h"
#include "providers/preferences/user_settings_provider.h"
#include "providers/server_config_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

class PersonalRoomTab : public ui::Component {
 public:
  PersonalRoomTab();

 private:
  void refresh();
  ui::El details(const MeetingModel& room);
  ui::El security(const MeetingModel& room);
  ui::El buttons();
  Task<void> renewPin();

  const std::shared_ptr<PersonalRoomNotifier> room_ = personalRoomProvider();
  const std::shared_ptr<ServerConfigNotifier> server_ = serverConfigProvider();
  const std::shared_ptr<UserSettingsNotifier> settings_ = userSettingsProvider();
  const ui::El details_, buttons_, loading_, reason_, failure_;
};

}  // namespace app
