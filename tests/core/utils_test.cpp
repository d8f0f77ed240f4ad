/*
 * Checks the helpers that work on text, versions and dates where languages, time zones and odd
 * input make the obvious way fail. Several tests change state of the whole process, such as
 * locale, time zone or the language of the app, and set it again before they end, as later tests
 * run in the same process.
 */
#include <glib.h>
#include <gtest/gtest.h>
#include <locale.h>

#include <filesystem>

#include "core/utils/date_time_utils.h"
#include "core/utils/initials.h"
#include "core/utils/redaction.h"
#include "core/utils/text.h"
#include "core/utils/versions.h"
#include "l10n/texts.h"

namespace app {
namespace {

using namespace std::chrono;

TEST(Initials, AreWholeLetters) {
  // One letter with a thousand accents. Each accent takes two bytes, so the 38 bytes expected
  // below are 19 of them: a pile is cut short, and between two accents, never within one.
  std::string pile = "z";
  for (int i = 0; i < 1000; ++i) pile += "\u0301";
  // A letter is what the reader sees as one: a flag made of two signs, or a person joined to a
  // laptop, must not be split. A byte that is no text gives no initials.
  const std::pair<std::string, std::string> cases[] = {
      {"e\u0301mile zola", "E\u0301Z"},
      {"🇧🇩 Dhaka", "🇧🇩D"},
      {"👩🏽\u200D💻 team", "👩🏽\u200D💻T"},
      {"রাহুল", "রা"},
      {"x", "X"},
      {"\xFF", ""},
      {pile, "Z" + pile.substr(1, 38)},
  };
  for (const auto& [name, initials] : cases) EXPECT_EQ(initialsOf(name), initials) << name;
}

/// There, the small letter for I is no i, and the capital one for i no I.
TEST(Letters, AreTheSameOnATurkishSystem) {
  // Copied, because the next call of setlocale may overwrite the text the pointer leads to.
  const std::string before = setlocale(LC_CTYPE, nullptr);
  // Has to come before setlocale, which looks here for the Turkish locale lying beside the test
  // program.
  g_setenv("LOCPATH", (std::filesystem::canonical("/proc/self/exe").parent_path() / "client/locales").c_str(), TRUE);
  ASSERT_TRUE(setlocale(LC_CTYPE, "tr_TR.UTF-8"));
  EXPECT_EQ(upperCase("Meeting"), "MEETING");
  EXPECT_EQ(initialsOf("ines"), "I");
  const std::pair<const char*, const char*> searches[] = {{"in", "Inés"},   {"IN", "Martin"},    {"ışık", "Işık"},
                                                          {"IŞIK", "Işık"}, {"ist", "İstanbul"}, {"İST", "istanbul"}};
  for (const auto& [typed, name] : searches) {
    EXPECT_TRUE(lowerCase(name).contains(lowerCase(typed))) << typed;
    EXPECT_TRUE(forSearch(name).contains(forSearch(typed))) << typed;
  }
  setlocale(LC_CTYPE, before.c_str());
  g_unsetenv("LOCPATH");
}

TEST(Letters, FindPeopleHoweverTheirNamesAreWritten) {
  const struct {
    const char *typed, *name;
    bool found;
  } cases[] = {
      {"amelie", "Amélie", true},
      {"AMÉ", "Ame\u0301lie", true},
      {"strasse", "Straße", true},
      {"nguyen", "Nguyễn", true},
      {"семен", "Семён", true},
      {"احمد", "أحمد", true},
      {"أحمد", "احمد", true},
      {"محمد", "مُحَمَّد", true},
      {"صلاح", "ص\uFEFBح", true},  // as old programs write it
      {"\u09DF", "\u09AF\u09BC", true},
      {"\u09AF\u09BC", "\u09DF", true},
      {"\u09DF", "\u09AF", false},  // another letter
      {"রহিম", "রহমান", false},
      {"मीना", "मना", false},
      {"x", "\xFF", false},  // no text
  };
  for (const auto& [typed, name, found] : cases)
    EXPECT_EQ(forSearch(name).contains(forSearch(typed)), found) << typed << " in " << name;
}

TEST(Numbers, KeepTheirOrderAmongArabicWords) {
  const std::pair<const char*, const char*> written[] = {
      {"رقمي +20 100 123 4567 شكرا", "رقمي \u200E+20 100 123 4567 شكرا"},
      {"(0100-123-4567)، 4207 6543 2109 8765", "(\u200E0100-123-4567)، \u200E4207 6543 2109 8765"},
      {"(02) 5555-0100، 123 456 7890", "\u200E(02) 5555-0100، \u200E123 456 7890"},
      {"من 10:30 الى 11:00، 5 10 15 20", "من 10:30 الى 11:00، 5 10 15 20"},
      {"Call +20 100 123 4567", "Call +20 100 123 4567"},
  };
  setLocale("en");
  for (const auto& [text, shown] : written) EXPECT_EQ(numbersInOrder(text), shown);
  EXPECT_EQ(numberToCopy("424394#"), "424394#");
  // In an Arabic interface even a number standing alone needs the mark. For copying, it is added
  // only where a sign such as # could change sides; bare digits stay clean.
  setLocale("ar");
  EXPECT_EQ(numbersInOrder("+20 100 123 4567"), "\u200E+20 100 123 4567");
  EXPECT_EQ(numberToCopy("424394#"), "\u200E424394#");
  EXPECT_EQ(numberToCopy("4207654321098765"), "4207654321098765");
  setLocale("en");
}

TEST(Versions, CompareByNumber) {
  // Parts compare as numbers, so 1.10 is newer than 1.9. What follows + or - is left out, missing
  // parts count as 0, and so does the x in 1.x.3, where 3 < 4 then decides. An empty version on
  // either side is never called older.
  const struct {
    const char *installed, *target;
    bool older;
  } cases[] = {
      {"1.4.0+12", "1.4.0", false}, {"1.4.0+12", "1.5", true}, {"1.3.9", "1.4.0", true}, {"2.0.0-beta", "2.0.0", false},
      {"1.10", "1.9", false},       {"1.2", "1.2.0", false},   {"1.2", "1.2.1", true},   {"", "1.0", false},
      {"1.0", " ", false},          {"1.x.3", "1.0.4", true},
  };
  for (const auto& [installed, target, older] : cases) {
    EXPECT_EQ(isOlderThan(installed, target), older) << installed << " < " << target;
  }
}

TEST(DateTimeUtils, KnowsTodayAndTomorrowByTheCalendar) {
  g_setenv("TZ", "Europe/Paris", TRUE);
  // The C library takes up the new time zone only with this call.
  tzset();
  // Clocks go back in the night to 25 October 2026, a day of 25 hours.
  const auto evening = sys_days(2026y / 10 / 24) + 21h + 30min;  // 23:30 in Paris
  EXPECT_TRUE(DateTimeUtils::isToday(evening + 29min, evening));
  EXPECT_FALSE(DateTimeUtils::isToday(evening + 30min, evening));
  EXPECT_TRUE(DateTimeUtils::isTomorrow(evening + 30min, evening));
  // This is 23:59 on the 25th. Adding 24 hours to its midnight would end the day an hour too soon,
  // at 23:00.
  EXPECT_TRUE(DateTimeUtils::isTomorrow(evening + 25h + 29min, evening));
  EXPECT_FALSE(DateTimeUtils::isTomorrow(evening + 25h + 30min, evening));
  g_unsetenv("TZ");
  tzset();
}

TEST(Redaction, MasksSecretsInAnyWritingAndLeavesSentencesAlone) {
  // A name followed by = or : and a value marks a secret, so the sentence about an expired token
  // stays whole. The escaped quote in a b\"c must not end the value early, or the c would be left
  // in sight. A token of three parts with dots is masked even without a name before it.
  const std::pair<const char*, const char*> cases[] = {
      {"refused: token=abc; try again", "refused: token: ***; try again"},
      {"wss://media/rtc?access_token=eyJ.x-y&protocol=16", "wss://media/rtc?access_token: ***&protocol=16"},
      {R"({"accessToken": "a b\"c", "room": "r"})", R"({"accessToken": ***, "room": "r"})"},
      {R"("meetingPassword":"2468")", R"("meetingPassword": ***)"},
      {"Authorization: Bearer abc.1", "Authorization: Bearer ***"},
      {"The token has expired, and the password is missing.", "The token has expired, and the password is missing."},
      {"Bearer of good news", "Bearer of good news"},
      {"401 - eyJhbGciOi.eyJzdWIi.x-Y_z is too old", "401 - *** is too old"},
  };
  for (const auto& [text, masked] : cases) EXPECT_EQ(redactSecrets(text), masked);
}

}  // namespace
}  // namespace app
