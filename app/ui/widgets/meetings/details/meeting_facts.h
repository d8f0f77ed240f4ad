// What there is to know of a meeting, one thing after another, for all forms of its details.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/models/meeting_model.h"

namespace app {

struct MeetingFact {
  const char* symbol;
  const char* name;
  std::string value;
  bool leftToRight = false;      // an id, a link or a number
  const char* copied = nullptr;  // the message after the value was copied; null: it can't be copied
  bool isOn = false;             // a setting
};
using MeetingFacts = std::vector<MeetingFact>;
std::string shownValue(const MeetingFact& fact);

/// Start, end and length; fewer for a meeting without a fixed time.
MeetingFacts timeFacts(const MeetingModel& meeting);
MeetingFact hostFact(const MeetingModel& meeting);
MeetingFact idFact(const MeetingModel& meeting);
MeetingFact linkFact(const MeetingModel& meeting);
std::optional<MeetingFact> passwordFact(const MeetingModel& meeting);
/// The PIN comes last; nothing where nobody can dial in.
MeetingFacts phoneFacts(const MeetingModel& meeting, const std::vector<std::string>& dialInNumbers);
/// What the host has chosen.
MeetingFacts settingFacts(const MeetingModel& meeting, bool hasWaitingRooms);

/// How a meeting's status is shown: a word, its sign, and the class of its colours.
struct MeetingStatusLook {
  const char *name, *symbol, *look;
};
MeetingStatusLook statusLook(const MeetingModel& meeting);

}  // namespace app
