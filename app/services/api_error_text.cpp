/*
 * Picks the text for a failed call from candidates in a fixed order: the wording for a plan limit,
 * the failure's own message, then the caller's words. A blank candidate gives way to the next.
 */
#include "services/api_error_text.h"

#include "core/utils/text.h"
#include "data/models/plan_models.h"

namespace app {

static std::string planLimitText(const ApiException& failure) {
  const auto refusal = PlanLimitRefusal::from(failure);
  if (!refusal) return "";
  const auto& [metric, limit, requested, message] = *refusal;
  // A negative limit makes no sensible sentence, so the refusal's own message stands in.
  if (limit < 0) return message;
  if (metric == "tenant.meetings.concurrent.max") return texts.planLimit_concurrentMeetings(limit);
  if (metric == "meeting.participants.max") return texts.planLimit_participants(limit);
  if (metric == "recording.storage.gb" && requested >= 0) return texts.planLimit_storage(requested, limit);
  if (metric == "tenant.hosts.max") return texts.planLimit_hosts(limit);
  if (metric == "meeting.cohosts.max") return texts.planLimit_coHosts(limit);
  return message;
}

std::string apiErrorText(const ApiException& failure, const std::string& otherwise) {
  for (const std::string& text : {planLimitText(failure), failure.message}) {
    if (!trimmed(text).empty()) return text;
  }
  return otherwise;
}

}  // namespace app
