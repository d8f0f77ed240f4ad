#include "ui/pages/settings/settings_choices.h"

#include <algorithm>

#include "l10n/texts.h"
#include "l10n/time_zones.h"
#include "providers/plan_limits_provider.h"
#include "providers/scheduling/schedule_form.h"

namespace app {

namespace {

/// Adds the stored number in its place among the others.
void addStored(std::vector<std::int64_t>& numbers, std::int64_t stored) {
  const auto place = std::ranges::lower_bound(numbers, stored);
  if (place == numbers.end() || *place != stored) numbers.insert(place, stored);
}

}  // namespace

Choices<std::optional<std::string>> languageChoices() {
  Choices<std::optional<std::string>> choices = {{std::nullopt, texts.settings_systemDefault}};
  for (const char* language : kLanguages) choices.emplace_back(language, languageName(language));
  return choices;
}

Choices<std::optional<std::string>> timeZoneChoices(const std::optional<std::string>& stored) {
  Choices<std::optional<std::string>> choices = {
      {std::nullopt, std::string(texts.settings_timeZoneAuto) + " — " + timeZoneLabel(TimeZone::ofDevice())}};
  auto names = timeZoneNames();
  if (stored && std::ranges::find(names, *stored) == names.end()) names.push_back(*stored);
  for (const std::string& name : names)
    choices.emplace_back(name, TimeZone::isKnown(name) ? timeZoneLabel(TimeZone{name}) : name);
  return choices;
}

Choices<std::int64_t> durationChoices(std::int64_t stored) {
  std::vector<std::int64_t> lengths = {15, 30, 45, 60, 90, 120};
  const auto longest = longestMeeting(planLimitsProvider()->state().value.value_or(PlanLimits())).count();
  std::erase_if(lengths, [=](std::int64_t minutes) { return minutes > longest && minutes > 15; });
  addStored(lengths, stored);
  Choices<std::int64_t> choices;
  for (const std::int64_t minutes : lengths) choices.emplace_back(minutes, texts.settings_minutes(minutes));
  return choices;
}

Choices<std::optional<std::int64_t>> retentionChoices(const std::optional<std::int64_t>& stored) {
  std::vector<std::int64_t> periods = {30, 60, 90, 180, 365};
  if (stored) addStored(periods, *stored);
  Choices<std::optional<std::int64_t>> choices = {{std::nullopt, texts.settings_retentionForever}};
  for (const std::int64_t days : periods) choices.emplace_back(days, texts.settings_retentionDays(days));
  return choices;
}

}  // namespace app
