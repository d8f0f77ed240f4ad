// What the organisation's plan allows, and how much of it is used.
#pragma once

#include <map>

#include "data/records/record.h"

namespace app {

/// By metric key: "tenant.hosts.max".
using PlanNumbers = std::map<std::string, std::int64_t>;

enum class FeatureGrant { denied, limited, allowed };
using FeatureGrants = std::map<std::string, FeatureGrant>;
/// As the service writes them: only "NONE" denies a feature.
using FeatureValues = std::map<std::string, std::string>;

/// An entry of the plan catalogue.
struct Plan {
  RECORD(Plan);
  FIELD(std::string, code, "");
  FIELD(std::string, name, "");
  FIELD(std::optional<std::string>, description);
  FIELD(std::int64_t, tierRank, 0);  ///< its place among the plans
  LENIENT_FIELD(bool, recommended, false);
  FIELD(std::optional<std::int64_t>, priceCents);  ///< for a month
  FIELD(std::optional<std::int64_t>, priceCentsAnnual);
  FIELD(std::optional<std::string>, currency);
  FIELD(std::optional<std::string>, billingPeriod);
  LENIENT_FIELD(PlanNumbers, limits);
  LENIENT_FIELD(FeatureGrants, features);

  std::optional<std::int64_t> limit(const std::string& metricKey) const;
};

/// A limit that applies to an organisation. The service sends a number, or an object that holds it.
struct EffectiveLimit {
  std::int64_t value = 0;
  bool operator==(const EffectiveLimit&) const = default;
};
using EffectiveLimits = std::map<std::string, EffectiveLimit>;

/// A time without a zone is local, and a date alone means the beginning of that day.
struct LocalTime {
  Time time;
  bool operator==(const LocalTime&) const = default;
};

/// The organisation's plan.
struct MySubscription {
  RECORD(MySubscription);
  FIELD(std::string, packageCode, "");
  FIELD(std::string, planName, "");
  FIELD(std::optional<std::string>, description);
  FIELD(std::optional<std::int64_t>, priceCents);
  FIELD(std::optional<std::string>, currency);
  FIELD(std::optional<std::string>, billingPeriod);
  FIELD(std::optional<std::string>, status);
  LENIENT_FIELD(std::optional<LocalTime>, startsAt);
  LENIENT_FIELD(std::optional<LocalTime>, endsAt);
  LENIENT_FIELD(EffectiveLimits, limits);
  LENIENT_FIELD(PlanNumbers, usage);

  std::optional<std::int64_t> limit(const std::string& metricKey) const;
  std::optional<std::int64_t> used(const std::string& metricKey) const;
  bool isActive() const { return !status || status == "ACTIVE"; }
};

/// What the organisation may use. What is not mentioned is neither limited nor denied.
struct PlanLimits {
  RECORD(PlanLimits);
  LENIENT_FIELD(EffectiveLimits, limits);
  LENIENT_FIELD(FeatureValues, features);

  /// None where the plan sets none.
  std::optional<std::int64_t> limit(const std::string& metricKey) const;
  /// A feature that isn't denied, or a metric whose limit is not 0.
  bool allows(const std::string& key) const;
};

/// What the service answers where a limit of the plan is reached.
struct PlanLimitRefusal {
  RECORD(PlanLimitRefusal);
  FIELD(std::string, metricKey);
  LENIENT_FIELD(std::int64_t, limit, -1);
  LENIENT_FIELD(std::int64_t, requested, -1);
  LENIENT_FIELD(std::string, message, "");

  /// None if the call failed for another reason.
  static std::optional<PlanLimitRefusal> from(const ApiException& failure);
};

}  // namespace app
