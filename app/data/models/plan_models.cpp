/*
 * Reads and writes plan records, with codecs of its own for grants, limits and local times, whose
 * incoming form can vary. These specialisations must stand before the record definitions that may
 * use them. Lookups give nothing for an unknown key, but the classes differ in how they treat
 * negative limits.
 */
#include "data/models/plan_models.h"

#include <glib.h>

#include <memory>

#include "data/records/define_record.h"

namespace app {

template <>
struct Codec<FeatureGrant> {
  static bool read(const Value& from, FeatureGrant& to, Reading reading) {
    const auto* text = from.as<std::string>();
    // Null passes this check and ends as denied below; only values of another kind fail.
    if (!text && !from.isNull()) {
      reading.problem = "a grant is of another kind";
      return false;
    }
    const auto is = [&](const char* name) { return text && g_ascii_strcasecmp(text->c_str(), name) == 0; };
    // ASCII case is ignored, so "full" allows; null and unknown words deny.
    to = is("FULL") ? FeatureGrant::allowed : is("LIMITED") ? FeatureGrant::limited : FeatureGrant::denied;
    return true;
  }
  static Value write(FeatureGrant from) {
    return from == FeatureGrant::allowed ? "FULL" : from == FeatureGrant::limited ? "LIMITED" : "NONE";
  }
};

template <>
struct Codec<EffectiveLimit> {
  static bool read(const Value& from, EffectiveLimit& to, Reading reading) {
    // Both 25 and an object whose "effective" is 25 read as 25; writing gives the plain number.
    const Value* inner = from.at("effective");
    return Codec<std::int64_t>::read(inner ? *inner : from, to.value, reading);
  }
  static Value write(const EffectiveLimit& from) { return from.value; }
};

template <>
struct Codec<LocalTime> {
  static bool read(const Value& from, LocalTime& to, Reading) {
    const auto* text = from.as<std::string>();
    if (!text) return false;
    // The local zone applies only when the text names none.
    const std::unique_ptr<GTimeZone, void (*)(GTimeZone*)> zone(g_time_zone_new_local(), g_time_zone_unref);
    // A bare date has ten characters, and GLib's parser needs a time part: "2026-12-24" becomes
    // "2026-12-24T00:00:00".
    const auto whole = text->size() == 10 ? *text + "T00:00:00" : *text;
    GDateTime* time = g_date_time_new_from_iso8601(whole.c_str(), zone.get());
    if (!time) return false;
    // Fractions of a second are dropped.
    to.time = Time(std::chrono::seconds(g_date_time_to_unix(time)));
    g_date_time_unref(time);
    return true;
  }
  static Value write(const LocalTime& from) { return toServerTime(from.time); }
};

DEFINE_RECORD(Plan)
DEFINE_RECORD(MySubscription)
DEFINE_RECORD(PlanLimits)
DEFINE_RECORD(PlanLimitRefusal)

namespace {

std::optional<std::int64_t> numberAt(const PlanNumbers& numbers, const std::string& key) {
  const auto found = numbers.find(key);
  return found == numbers.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace

std::optional<std::int64_t> Plan::limit(const std::string& metricKey) const { return numberAt(limits, metricKey); }

std::optional<std::int64_t> MySubscription::limit(const std::string& metricKey) const {
  const auto found = limits.find(metricKey);
  // A negative value is returned as it stands, unlike in PlanLimits::limit.
  return found == limits.end() ? std::nullopt : std::optional(found->second.value);
}

std::optional<std::int64_t> MySubscription::used(const std::string& metricKey) const {
  return numberAt(usage, metricKey);
}

std::optional<std::int64_t> PlanLimits::limit(const std::string& metricKey) const {
  const auto found = limits.find(metricKey);
  // A negative limit means none, while 0 stays 0, which allows() relies on.
  return found == limits.end() || found->second.value < 0 ? std::nullopt : std::optional(found->second.value);
}

bool PlanLimits::allows(const std::string& key) const {
  const auto feature = features.find(key);
  // An empty limit compares unequal to 0, so a key found in neither map is allowed.
  return limit(key) != 0 && (feature == features.end() || feature->second != "NONE");
}

std::optional<PlanLimitRefusal> PlanLimitRefusal::from(const ApiException& failure) {
  // A nonempty metricKey is what marks a failure as a plan refusal.
  const auto* metricKey = failure.fields.get<std::string>("metricKey");
  if (!metricKey || metricKey->empty()) return std::nullopt;
  return fromJson(failure.fields).value();
}

}  // namespace app
