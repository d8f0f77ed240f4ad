#include "data/models/session_models.h"

#include <fmt/format.h>

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(MeetingSessionInfo)
DEFINE_RECORD(Recording)
DEFINE_RECORD(LiveParticipant)

namespace {

std::optional<std::string> lengthLabel(std::int64_t seconds) {
  if (seconds <= 0) return std::nullopt;
  const auto hours = seconds / 3600, minutes = seconds / 60 % 60, rest = seconds % 60;
  return hours ? fmt::format("{}:{:02}:{:02}", hours, minutes, rest) : fmt::format("{}:{:02}", minutes, rest);
}

}  // namespace

std::optional<std::string> MeetingSessionInfo::durationLabel() const {
  return lengthLabel(durationSeconds.value_or(0));
}
std::optional<std::string> Recording::durationLabel() const { return lengthLabel(durationSeconds.value_or(0)); }

std::optional<std::string> Recording::sizeLabel() const {
  if (fileSize.value_or(0) < 1) return std::nullopt;
  double size = static_cast<double>(*fileSize);
  int unit = 0;
  for (; size >= 1024 && unit < 3; ++unit) size /= 1024;
  constexpr const char* kUnits[] = {"B", "KB", "MB", "GB"};
  return fmt::format("{:.{}f} {}", size, size >= 100 || unit == 0 ? 0 : 1, kUnits[unit]);
}

}  // namespace app
