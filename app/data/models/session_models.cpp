/*
 * Turns stored seconds and bytes into labels; a missing, zero or negative amount gives no label.
 */
#include "data/models/session_models.h"

#include <fmt/format.h>

#include "core/utils/date_time_utils.h"
#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(MeetingSessionInfo)
DEFINE_RECORD(Recording)
DEFINE_RECORD(LiveParticipant)

namespace {

std::optional<std::string> lengthLabel(std::int64_t seconds) {
  if (seconds <= 0) return std::nullopt;
  return lengthInDigits(std::chrono::seconds(seconds));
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
  // Stops at GB, the last unit, however large the number grows.
  for (; size >= 1024 && unit < 3; ++unit) size /= 1024;
  constexpr const char* kUnits[] = {"B", "KB", "MB", "GB"};
  // 1536 bytes give "1.5 KB"; plain bytes and values from 100 up get no decimal, so 153600 bytes
  // give "150 KB".
  return fmt::format("{:.{}f} {}", size, size >= 100 || unit == 0 ? 0 : 1, kUnits[unit]);
}

}  // namespace app
