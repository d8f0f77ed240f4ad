/*
 * Writes moments, wall-clock times, days and weekdays as text through ICU. The date functions
 * first reduce their argument to a wall-clock time that is counted as if it were UTC, then hand it
 * to format(), so the offset of a zone is added just once, before the formatter sees the time.
 * Formatters and patterns are kept by language in static maps that have no lock, so calls must
 * stay on one thread. Where ICU reports an error, the text is empty, and firstWeekday() falls back
 * to Monday.
 */
#include "l10n/dates.h"

#include <glib.h>
#include <unicode/ucal.h>
#include <unicode/udat.h>
#include <unicode/udatpg.h>
#include <unicode/uloc.h>
#include <unicode/ustring.h>

#include <map>
#include <memory>
#include <utility>

#include "l10n/texts.h"
#include "l10n/time_zones.h"

namespace app {
namespace {

using Formatter = std::unique_ptr<UDateFormat, decltype([](UDateFormat* f) { udat_close(f); })>;
using Generator =
    std::unique_ptr<UDateTimePatternGenerator, decltype([](UDateTimePatternGenerator* g) { udatpg_close(g); })>;

// UTF-8 never has fewer bytes than UTF-16 has units, so the size of the text is room enough: "é"
// takes two bytes and one unit. The rest is cut off afterwards.
std::u16string toUtf16(std::string_view text) {
  std::u16string result(text.size(), u'\0');
  int32_t length = 0;
  UErrorCode status = U_ZERO_ERROR;
  u_strFromUTF8(result.data(), result.size(), &length, text.data(), text.size(), &status);
  result.resize(length);
  return result;
}

// One UTF-16 unit becomes at most three bytes, and a surrogate pair four for its two units, so
// three times the length always fits.
std::string toUtf8(const char16_t* text, int32_t length) {
  std::string result(length * 3, '\0');
  int32_t size = 0;
  UErrorCode status = U_ZERO_ERROR;
  u_strToUTF8(result.data(), result.size(), &size, text, length, &status);
  result.resize(size);
  return result;
}

// The keyword makes ICU write the digits 0 to 9 in languages that have digits of their own, as in
// "ar@numbers=latn".
std::string icuLocale() { return std::string(texts.localeName) + "@numbers=latn"; }

/// Writes a wall-clock time. Making a formatter costs a hundred times as much as using it.
std::string format(std::chrono::sys_time<std::chrono::milliseconds> wall, std::string_view pattern) {
  // The language is part of the key, so a change of language never meets a formatter of the one
  // before.
  static std::map<std::pair<std::string, std::string>, Formatter> formatters;
  auto& formatter = formatters[{texts.localeName, std::string(pattern)}];
  UErrorCode status = U_ZERO_ERROR;
  if (!formatter) {
    const auto wide = toUtf16(pattern);
    // UTC because the offset is already in the time; any other zone would shift it twice.
    formatter.reset(
        udat_open(UDAT_PATTERN, UDAT_PATTERN, icuLocale().c_str(), u"UTC", -1, wide.data(), wide.size(), &status));
  }
  char16_t buffer[256];
  const auto length = udat_format(formatter.get(), static_cast<double>(wall.time_since_epoch().count()), buffer,
                                  std::size(buffer), nullptr, &status);
  // An error from opening the formatter is still in the status here. A text too long for the
  // buffer is an error as well, so it comes out empty, not cut off.
  return U_SUCCESS(status) ? toUtf8(buffer, length) : "";
}

// TimeZone goes first because it also finds zones under their former names. An empty name, or one
// that GLib doesn't know either, ends at the device's zone.
std::chrono::seconds offsetAt(std::chrono::system_clock::time_point time, const std::string& zone) {
  if (TimeZone::isKnown(zone)) return TimeZone{zone}.offsetAt(time);
  GTimeZone* found = zone.empty() ? nullptr : g_time_zone_new_identifier(zone.c_str());
  if (!found) found = g_time_zone_new_local();
  // A moment in universal time lies in exactly one interval, which wouldn't hold for a local time.
  const int interval =
      g_time_zone_find_interval(found, G_TIME_TYPE_UNIVERSAL, std::chrono::system_clock::to_time_t(time));
  const int seconds = g_time_zone_get_offset(found, interval);
  g_time_zone_unref(found);
  return std::chrono::seconds(seconds);
}

}  // namespace

std::string formatDate(std::chrono::system_clock::time_point time, std::string_view pattern, const std::string& zone) {
  using std::chrono::milliseconds;
  // 22:30 UTC in Asia/Dhaka becomes 04:30 of the next day. Rounding down keeps moments before 1970
  // from moving forward.
  return format(std::chrono::floor<milliseconds>(time + offsetAt(time, zone)), pattern);
}

std::string formatDate(std::chrono::local_seconds wall, std::string_view pattern) {
  return format(std::chrono::sys_seconds(wall.time_since_epoch()), pattern);
}

// Formats the midnight that begins the day. A day past the end of its month runs on into the next:
// 30 February 2026 reads as 2 March.
std::string formatDate(std::chrono::year_month_day day, std::string_view pattern) {
  return format(std::chrono::sys_days(day), pattern);
}

std::string formatWeekday(std::chrono::weekday day, std::string_view pattern) {
  // c_encoding() counts from Sunday as 0, so Wednesday, 3, gives 4 January 2023, which was a
  // Wednesday.
  constexpr std::chrono::sys_days kSomeSunday = std::chrono::year(2023) / 1 / 1;
  return format(kSomeSunday + std::chrono::days(day.c_encoding()), pattern);
}

std::string formatNthWeekday(std::chrono::weekday day) {
  const std::string name = formatWeekday(day, "EEEE");
  constexpr std::string_view kArticle = "ال";
  // Looks at the name itself, not at the language. Both calls count bytes, so the whole article
  // goes and no letter is split.
  return name.starts_with(kArticle) ? name.substr(kArticle.size()) : name;
}

/// "GB", as the user has set up the device; empty if it has no region.
static std::string deviceRegion() {
  const char* locale = nullptr;
  for (const char* name : {"LC_ALL", "LC_TIME", "LANG"}) {
    // The first variable that is set and not empty wins, in the order in which POSIX ranks them.
    if (!locale || !*locale) locale = g_getenv(name);
  }
  char region[ULOC_COUNTRY_CAPACITY] = "";
  UErrorCode status = U_ZERO_ERROR;
  // "en_GB.UTF-8" gives "GB", "C" gives nothing. A null pointer would make ICU take its own
  // default locale instead.
  uloc_getCountry(locale ? locale : "", region, std::size(region), &status);
  return region;
}

std::chrono::weekday firstWeekday() {
  UErrorCode status = U_ZERO_ERROR;
  const std::string region = deviceRegion(), locale = texts.localeName + (region.empty() ? "" : "_" + region);
  const std::unique_ptr<UCalendar, decltype([](UCalendar* c) { ucal_close(c); })> calendar(
      ucal_open(u"UTC", -1, locale.c_str(), UCAL_GREGORIAN, &status));
  if (U_FAILURE(status)) return std::chrono::Monday;
  // ICU counts Sunday as 1 and the standard library as 0, so Monday goes from 2 to 1.
  return std::chrono::weekday(ucal_getAttribute(calendar.get(), UCAL_FIRST_DAY_OF_WEEK) - UCAL_SUNDAY);
}

std::string clockPartName(ClockPart part) {
  // Indexed by ClockPart, so the order must be that of the enum.
  constexpr UDateTimePatternField kFields[] = {UDATPG_HOUR_FIELD, UDATPG_MINUTE_FIELD, UDATPG_DAYPERIOD_FIELD};
  UErrorCode status = U_ZERO_ERROR;
  const Generator generator(udatpg_open(icuLocale().c_str(), &status));
  char16_t buffer[64];
  const auto length =
      udatpg_getFieldDisplayName(generator.get(), kFields[int(part)], UDATPG_WIDE, buffer, std::size(buffer), &status);
  return U_SUCCESS(status) ? toUtf8(buffer, length) : "";
}

std::string localPattern(std::string_view fields, std::string_view english) {
  if (!english.empty() && std::string_view(texts.localeName) == "en") return std::string(english);
  static std::map<std::pair<std::string, std::string>, std::string> patterns;  // finding one takes long
  auto& pattern = patterns[{texts.localeName, std::string(fields)}];
  // An empty entry is new or failed the last time, so it is looked up again.
  if (!pattern.empty()) return pattern;
  UErrorCode status = U_ZERO_ERROR;
  const Generator generator(udatpg_open(icuLocale().c_str(), &status));
  const auto wide = toUtf16(fields);
  char16_t buffer[128];
  const auto length =
      udatpg_getBestPattern(generator.get(), wide.data(), wide.size(), buffer, std::size(buffer), &status);
  if (U_SUCCESS(status)) pattern = toUtf8(buffer, length);
  return pattern;
}

}  // namespace app
