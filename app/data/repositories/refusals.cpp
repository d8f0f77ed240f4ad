/*
 * Gives a failed call a message fit to be shown, chosen by its status. serverText() looks for a
 * text from the service, and worded() prefers it to its own for most statuses. A 401 and the
 * server errors 500, 502 and 503 get fixed texts whatever the service says.
 */
#include "data/repositories/refusals.h"

#include "data/models/plan_models.h"
#include "l10n/in_english.h"

namespace app {
namespace {

/// What the service says; empty if it says nothing, or if something on the way sent a page.
std::string serverText(const Value& body) {
  // The first text that isn't empty wins: an empty "message" beside "error": "Full" gives "Full".
  for (const char* key : {"message", "error", "details"}) {
    if (const auto* text = body.get<std::string>(key); text && !text->empty()) return *text;
  }
  const auto* text = body.as<std::string>();
  return text && !text->starts_with('<') ? *text : "";
}

}  // namespace

ApiException worded(ApiException failure, const RefusalTexts& words) {
  const auto says = serverText(failure.fields);
  const auto orElse = [&](const std::string& text) { return says.empty() ? text : says; };
  switch (failure.status) {
    case 0:
      // Status 0 means no HTTP status came with the failure. Its message stays unless the reply
      // was unreadable and the caller named what it was doing.
      if (failure.code == "unreadable" && words.unexpected) {
        failure.message = inEnglish(std::string("Unexpected error while ") + words.unexpected + ": " + failure.message,
                                    texts.failure_unexpected);
      }
      return failure;
    case 400:
      failure.message = orElse(inEnglish(words.invalid, texts.failure_invalid));
      return failure;
    case 401:
      failure.message = texts.failure_notAuthorized;
      return failure;
    case 402:
      // Only a refusal that reads as a plan limit gets the code; any other 402 keeps its own.
      if (PlanLimitRefusal::from(failure)) failure.code = "plan_limit";
      failure.message = orElse(texts.failure_notInPlan);
      return failure;
    case 403:
      failure.message = orElse(inEnglish(words.forbidden, texts.failure_forbidden));
      return failure;
    case 404:
      failure.message = orElse(texts.failure_notFound);
      return failure;
    case 409:
      failure.message = orElse(inEnglish(words.conflict, texts.failure_conflict));
      return failure;
    case 422:
      failure.message = orElse(inEnglish(words.rejected, texts.failure_invalid));
      return failure;
    case 500:
    case 502:
    case 503:
      failure.message = texts.failure_server;
      return failure;
    default:
      failure.message = orElse(words.isTranslated ? words.failed : inEnglish(words.failed));
      return failure;
  }
}

}  // namespace app
