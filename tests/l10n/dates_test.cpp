/*
 * Checks how dates, weekdays and field orders are written for a language, a zone and a region.
 * Most cases format one fixed moment, a winter evening in UTC, so that the language or the zone
 * alone makes the difference. The language is one setting for the whole process, so the fixture
 * puts it back to English after each test.
 */
#include "l10n/dates.h"

#include <glib.h>
#include <gtest/gtest.h>

#include "l10n/texts.h"

namespace app {
namespace {

using namespace std::chrono;

class Dates : public testing::Test {
 protected:
  void TearDown() override { setLocale("en"); }
  // 24 December 2026, 20:05 UTC
  const system_clock::time_point evening_ = sys_days(2026y / 12 / 24) + 20h + 5min;
};

TEST_F(Dates, FollowTheLanguageWithLatinDigits) {
  const struct {
    const char *locale, *expected;
  } cases[] = {
      {"en", "Thursday 24 December 2026 8:05 PM"}, {"fr", "jeudi 24 décembre 2026 8:05 PM"},
      {"ar", "الخميس 24 ديسمبر 2026 8:05 م"},      {"bn", "বৃহস্পতিবার 24 ডিসেম্বর 2026 8:05 PM"},
      {"hi", "गुरुवार 24 दिसंबर 2026 8:05 pm"},
  };
  // Names of days and months change with the language, while the digits stay Latin even in Arabic,
  // Bengali and Hindi.
  for (const auto& [locale, expected] : cases) {
    setLocale(locale);
    EXPECT_EQ(formatDate(evening_, "EEEE d MMMM y h:mm a", "UTC"), expected);
  }
}

TEST_F(Dates, ShowTheClockOfTheZone) {
  // Dhaka is six hours ahead, so 20:05 becomes 02:05 and the date moves on to the 25th.
  EXPECT_EQ(formatDate(evening_, "MMM d HH:mm", "Asia/Dhaka"), "Dec 25 02:05");
  // 180 days earlier is 27 June, when Paris is two hours ahead of UTC instead of one.
  EXPECT_EQ(formatDate(evening_ - 180 * 24h, "HH:mm", "Europe/Paris"), "22:05");  // summer
  EXPECT_EQ(formatDate(evening_, "HH:mm", "Europe/Paris"), "21:05");
}

TEST_F(Dates, NameMonthsAndWeekdays) {
  EXPECT_EQ(formatDate(2026y / 2 / 1, "MMMM y"), "February 2026");
  EXPECT_EQ(formatWeekday(Monday, "EEEE"), "Monday");
  EXPECT_EQ(formatWeekday(Sunday, "EEE"), "Sun");
}

TEST_F(Dates, BeginWeeksAsPeopleDoInTheRegion) {
  const struct {
    const char *device, *language;
    weekday first;
  } cases[] = {
      {"en_GB.UTF-8", "en", Monday}, {"en_US.UTF-8", "en", Sunday}, {"C.UTF-8", "fr", Monday},
      {"C", "ar", Saturday},         {"ar_MA.UTF-8", "ar", Monday},
  };
  const auto region = [](const char* value) { value ? void(g_setenv("LC_ALL", value, TRUE)) : g_unsetenv("LC_ALL"); };
  const char* now = g_getenv("LC_ALL");
  // Copied before the loop, because changing the environment may spoil the pointer. Afterwards the
  // pointer only tells whether there was a value.
  const std::string before = now ? now : "";
  // The region decides where the device names one: Arabic in Morocco begins on Monday. "C" names
  // none, so there the language decides, and Arabic begins on Saturday.
  for (const auto& [device, language, first] : cases) {
    region(device);
    setLocale(language);
    EXPECT_EQ(firstWeekday(), first) << device << " " << language;
  }
  region(now ? before.c_str() : nullptr);
}

TEST_F(Dates, OrderTheirFieldsAsTheLanguageDoes) {
  EXPECT_EQ(formatDate(evening_, localPattern("yMMMd"), "UTC"), "Dec 24, 2026");
  // The second argument replaces the order of fields for English. Spanish keeps its own, so there
  // both calls give the same.
  EXPECT_EQ(formatDate(evening_, localPattern("yMMMd", "d MMM, y"), "UTC"), "24 Dec, 2026");
  setLocale("es");
  EXPECT_EQ(formatDate(evening_, localPattern("yMMMd", "d MMM, y"), "UTC"), "24 dic 2026");
  EXPECT_EQ(formatDate(evening_, localPattern("yMMMd"), "UTC"), "24 dic 2026");
  EXPECT_EQ(formatDate(evening_, localPattern("jm"), "UTC"), "20:05");
}

}  // namespace
}  // namespace app
