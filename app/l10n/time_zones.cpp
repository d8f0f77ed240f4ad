/*
 * Converts between moments and wall-clock times, and builds the labels and lists that zones are
 * chosen from. ICU decides whether a name is a zone, GLib supplies its rules. rulesOf() keeps and
 * owns these rules until the program ends, in a map without a lock, so calls must stay on one
 * thread. A TimeZone without a name, or with one that has no rules, counts by its plain offset.
 */
#include "l10n/time_zones.h"

#include <fmt/format.h>
#include <glib.h>
#include <unicode/timezone.h>
#include <unicode/ucal.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <map>
#include <memory>

namespace app {
namespace {

using namespace std::chrono;

// Minutes east of UTC, and the cities that a label shows for them.
struct Offset {
  int minutes;
  const char* cities;
};
// timeZoneOffsets() hands these out in this order, so they must run from west to east. Each offset
// may stand here only once, as timeZoneLabel() takes the first match. Cities stand under their
// time outside summer time, such as Paris at 60.
constexpr std::array kOffsets = std::to_array<Offset>({
    {-660, "Midway/Pago Pago"},
    {-600, "Honolulu"},
    {-540, "Anchorage"},
    {-480, "Los Angeles/Vancouver"},
    {-420, "Denver/Phoenix"},
    {-360, "Chicago/Mexico City"},
    {-300, "New York/Toronto"},
    {-240, "Santiago/Caracas"},
    {-210, "St. John's"},
    {-180, "São Paulo/Buenos Aires"},
    {-120, "South Georgia"},
    {-60, "Azores"},
    {0, "London/Lisbon"},
    {60, "Paris/Berlin/Lagos"},
    {120, "Cairo/Johannesburg"},
    {180, "Moscow/Riyadh/Nairobi"},
    {210, "Tehran"},
    {240, "Dubai/Baku"},
    {270, "Kabul"},
    {300, "Karachi/Tashkent"},
    {330, "New Delhi/Mumbai"},
    {345, "Kathmandu"},
    {360, "Dhaka/Astana"},
    {390, "Yangon"},
    {420, "Bangkok/Jakarta"},
    {480, "Beijing/Singapore/Manila"},
    {540, "Tokyo/Seoul"},
    {570, "Adelaide/Darwin"},
    {600, "Sydney/Brisbane"},
    {660, "Nouméa/Honiara"},
    {720, "Auckland/Suva"},
    {780, "Apia/Nukuʻalofa"},
});

// The order matters: it decides between zones that have the same offset in timeZoneNames().
constexpr const char* kNames[] = {
    "Pacific/Midway",   "America/Los_Angeles", "America/Denver",   "America/Chicago",
    "America/New_York", "America/Sao_Paulo",   "Atlantic/Azores",  "UTC",
    "Europe/London",    "Europe/Paris",        "Europe/Berlin",    "Europe/Istanbul",
    "Europe/Moscow",    "Asia/Dubai",          "Asia/Karachi",     "Asia/Kolkata",
    "Asia/Kathmandu",   "Asia/Dhaka",          "Asia/Yangon",      "Asia/Bangkok",
    "Asia/Singapore",   "Asia/Shanghai",       "Asia/Tokyo",       "Asia/Seoul",
    "Australia/Perth",  "Australia/Sydney",    "Pacific/Auckland",
};

using Rules = std::unique_ptr<GTimeZone, decltype([](GTimeZone* zone) { g_time_zone_unref(zone); })>;

/// None if the system doesn't know the name. It keeps the rules of zones that are in use.
GTimeZone* rulesOf(const std::string& name) {
  static std::map<std::string, Rules> rules;
  // A name that isn't found keeps its empty entry, so the search is made only once. Entries are
  // never erased, so the pointers handed out stay valid.
  const auto [found, isNew] = rules.try_emplace(name);
  if (!isNew) return found->second.get();
  found->second.reset(g_time_zone_new_identifier(name.c_str()));
  // Systems may lack a zone's former names, such as Asia/Calcutta, which browsers still use. ICU has all of them.
  const auto id = icu::UnicodeString::fromUTF8(name);
  // Tries the equivalent names from the last to the first and stops at one that GLib can load. ICU
  // counts none for a name that it doesn't know.
  for (int i = icu::TimeZone::countEquivalentIDs(id); !found->second && i-- > 0;) {
    std::string other;
    icu::TimeZone::getEquivalentID(id, i).toUTF8String(other);
    found->second.reset(g_time_zone_new_identifier(other.c_str()));
  }
  return found->second.get();
}

// Drops odd seconds, which old local times have: New York's -17762 seconds before 1883 become -296
// minutes.
minutes offsetOf(GTimeZone* rules, int interval) { return minutes(g_time_zone_get_offset(rules, interval) / 60); }

std::string hostZone() {
  char16_t name[128];
  UErrorCode status = U_ZERO_ERROR;
  const auto length = ucal_getHostTimeZone(name, std::size(name), &status);
  // Names of zones are plain ASCII, so each unit can become one char.
  return U_SUCCESS(status) ? std::string(name, name + length) : "";
}

// The sign is written apart from the amount, as -30 minutes would lose it in the division:
// "-0:30". 120 gives "+2", or "+2:00" with alwaysMinutes.
std::string signedHours(minutes offset, bool alwaysMinutes) {
  const auto amount = abs(offset).count();
  const char sign = offset < 0min ? '-' : '+';
  if (amount % 60 == 0 && !alwaysMinutes) return fmt::format("{}{}", sign, amount / 60);
  return fmt::format("{}{}:{:02}", sign, amount / 60, amount % 60);
}

std::string cityOf(const std::string& name) {
  // Without a slash, rfind() gives npos, and adding 1 wraps it to 0, so "UTC" stays whole.
  // "America/New_York" becomes "New York".
  std::string city = name.substr(name.rfind('/') + 1);
  std::ranges::replace(city, '_', ' ');
  return city;
}

}  // namespace

TimeZone TimeZone::ofDevice() {
  const Rules local(g_time_zone_new_local());
  const std::string name = g_time_zone_get_identifier(local.get());
  if (isKnown(name)) return {.name = name};
  // The file of the local zone may be a copy without a name. ICU looks for one with the same rules.
  if (const auto found = hostZone(); isKnown(found)) return {.name = found};
  const auto now = system_clock::to_time_t(system_clock::now());
  // The offset is fixed from here on and doesn't follow a later change to or from summer time.
  return {.offset = offsetOf(local.get(), g_time_zone_find_interval(local.get(), G_TIME_TYPE_UNIVERSAL, now))};
}

bool TimeZone::isKnown(const std::string& name) {
  // GLib alone also takes "5" for a zone.
  const std::u16string wide(name.begin(), name.end());
  char16_t canonical[128];
  UBool isZone = false;
  UErrorCode status = U_ZERO_ERROR;
  ucal_getCanonicalTimeZoneID(wide.data(), wide.size(), canonical, std::size(canonical), &isZone, &status);
  // Both must agree: ICU turns down "5" and made-up zones such as "GMT+5", and without rules from
  // GLib no offset could be told. rulesOf() comes last, so names that ICU rejects don't fill its
  // map.
  return U_SUCCESS(status) && isZone && rulesOf(name);
}

minutes TimeZone::offsetAt(Time time) const {
  GTimeZone* rules = name.empty() ? nullptr : rulesOf(name);
  if (!rules) return offset;
  return offsetOf(rules, g_time_zone_find_interval(rules, G_TIME_TYPE_UNIVERSAL, system_clock::to_time_t(time)));
}

// Looks at 19 moments, 20 days apart, from half a year before to half a year after. For Berlin, 60
// and 120 are found, 90 is not.
bool TimeZone::everHas(minutes someOffset, Time time) const {
  // Some zones have another time for no longer than a month (Ramadan in Morocco).
  for (auto day = -180; day <= 180; day += 20)
    if (offsetAt(time + days(day)) == someOffset) return true;
  return false;
}

WallTime TimeZone::toWall(Time time) const {
  // The offset is that of the moment itself. Rounding down drops fractions of a second in the same
  // direction before 1970 as after it.
  return WallTime(floor<seconds>(time + offsetAt(time)).time_since_epoch());
}

TimeZone::Time TimeZone::toTime(WallTime wall) const {
  GTimeZone* rules = name.empty() ? nullptr : rulesOf(name);
  if (!rules) return Time(wall.time_since_epoch() - offset);
  gint64 shown = wall.time_since_epoch().count();
  // Changes `shown` if clocks skip that time. The daylight type picks the earlier of two moments
  // when a time comes twice, as summer time ends there.
  const int interval = g_time_zone_adjust_time(rules, G_TIME_TYPE_DAYLIGHT, &shown);
  // Must use `shown`, not `wall`: in Berlin a skipped 02:30 is 03:00 by now, and less the two
  // hours of the new interval it is 01:00 UTC.
  return Time(seconds(shown) - offsetOf(rules, interval));
}

std::string timeZoneLabel(const TimeZone& zone, TimeZone::Time time) {
  if (!zone.name.empty()) return fmt::format("(GMT{}) {}", signedHours(zone.offsetAt(time), true), cityOf(zone.name));
  // An offset that isn't in the table, such as 765, is labelled without cities: "GMT(+12:45)".
  const auto known = std::ranges::find(kOffsets, zone.offset.count(), &Offset::minutes);
  return fmt::format("GMT({}){}{}", signedHours(zone.offset, false), known == kOffsets.end() ? "" : ", ",
                     known == kOffsets.end() ? "" : known->cities);
}

const std::vector<TimeZone>& timeZoneOffsets() {
  // Built at the first call and kept, so the reference stays valid.
  static const auto zones = [] {
    std::vector<TimeZone> all;
    for (const auto& known : kOffsets) all.push_back({.offset = minutes(known.minutes)});
    return all;
  }();
  return zones;
}

std::vector<std::string> timeZoneNames(TimeZone::Time now) {
  std::vector<std::string> names(std::begin(kNames), std::end(kNames));
  // A name that this system has no rules for would count as offset 0 and be sorted to the wrong
  // place.
  std::erase_if(names, [](const std::string& name) { return !TimeZone::isKnown(name); });
  std::ranges::sort(names, {}, [now](const std::string& name) {
    // Equal offsets fall back to the place in kNames: UTC comes before London in winter, when both
    // have 0, and in summer London follows with 60.
    return std::pair(TimeZone{name}.offsetAt(now), std::ranges::find(kNames, name));
  });
  return names;
}

}  // namespace app
