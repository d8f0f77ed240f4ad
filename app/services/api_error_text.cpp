#include "services/api_error_text.h"

#include "l10n/texts.h"

namespace app {

std::string apiErrorText(const ApiException& failure) {
  const auto refusal = PlanLimitRefusal::from(failure);
  const std::string limit = refusal ? planLimitMessage(*refusal) : "";
  return limit.empty() ? failure.message : limit;
}

std::string planLimitMessage(const PlanLimitRefusal& refusal) {
  const auto& [metric, limit, requested, message] = refusal;
  if (limit < 0) return message;
  if (metric == "tenant.meetings.concurrent.max") return texts.planLimit_concurrentMeetings(limit);
  if (metric == "meeting.participants.max") return texts.planLimit_participants(limit);
  if (metric == "recording.storage.gb") return texts.planLimit_storage(requested, limit);
  if (metric == "tenant.hosts.max") return texts.planLimit_hosts(limit);
  if (metric == "meeting.cohosts.max") return texts.planLimit_coHosts(limit);
  return message;
}

}  // namespace app
