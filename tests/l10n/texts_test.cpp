/*
 * Checks which language is chosen, and that texts come out right in it: arguments, reading
 * direction, plural forms and agreement with weekdays. Choosing has two steps, from the
 * environment to a list of wanted locales and from that list to a supported language. setLocale()
 * then switches the shared texts that the later tests read. Plural rules are tried both by
 * themselves, through choose(), and through real texts.
 */
#include "l10n/texts.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "l10n/compose.h"
#include "l10n/dates.h"

namespace app {
namespace {

using Locales = std::vector<std::string>;

TEST(Locale, FollowsTheWantedLanguages) {
  const struct {
    Locales wanted;
    const char* language;
  } cases[] = {
      {{}, "ar"},
      {{"de_DE"}, "ar"},
      {{"en_GB"}, "en"},
      {{"ru"}, "ru"},
      {{"de_DE", "fr_FR"}, "fr"},
      {{"de", "fr_FR", "en"}, "en"},
      {{"de", "fr_FR", "en_US"}, "fr"},
      {{"en_GB", "fr"}, "en"},
      {{"en_GB", "en_US", "fr"}, "en"},
  };
  // With nothing wanted or nothing supported, Arabic is the answer. A wish met by its language
  // alone, as fr_FR by "fr", gives way to an exact "en" right behind it, but not to "en_US", which
  // is no better a match. At the head of the list such a wish stands: en_GB before "fr" gives
  // "en".
  for (const auto& [wanted, language] : cases) {
    EXPECT_EQ(resolveLocale(wanted), language) << testing::PrintToString(wanted);
  }
}

TEST(Locale, SystemLocalesAreTheOnesAskedFor) {
  const struct {
    const char *lang, *language;
    Locales expected;
  } cases[] = {
      {"en_GB.UTF-8", "", {"en_GB.UTF-8"}},
      {"en_GB.UTF-8", "de:fr_FR:en", {"de", "fr_FR", "en"}},
      {"en_GB.UTF-8", "en_GB:en", {"en_GB", "en"}},
      {"C.UTF-8", "", {"en"}},
  };
  // Both of these go before LANG, so a value from the tester's own session would hide the cases.
  unsetenv("LC_ALL");
  unsetenv("LC_MESSAGES");
  // LANGUAGE is split at its colons and replaces LANG entirely. If it is empty, LANG counts, and
  // the C locale stands for English.
  for (const auto& [lang, language, expected] : cases) {
    setenv("LANG", lang, 1);
    setenv("LANGUAGE", language, 1);
    EXPECT_EQ(systemLocales(), expected) << lang << " " << language;
  }
}

class Texts : public testing::Test {
 protected:
  // The texts are shared by the whole process, so a language left behind would reach the next
  // test.
  void TearDown() override { setLocale("en"); }
};

TEST_F(Texts, ChangeWithTheLocaleWhoseLanguageDecides) {
  setLocale("ru");
  EXPECT_STREQ(texts.localeName, "ru");
  setLocale("en_US");
  EXPECT_STREQ(texts.room_leave, "Leave");
  // Each supported language has to load without an error, while an unsupported one throws instead
  // of falling back in silence.
  for (const char* language : kLanguages) EXPECT_NO_THROW(setLocale(language));
  EXPECT_FALSE(isSupported("zh_Hant_TW"));
  EXPECT_THROW(setLocale("de_DE"), std::invalid_argument);
}

TEST_F(Texts, TakeTheirArguments) {
  // An argument that looks like a placeholder is shown as it is and not filled in a second time.
  EXPECT_EQ(texts.room_audioSplitUseMatched("Headset", "{0}"), "Use Headset and {0}");
  EXPECT_EQ(texts.room_deviceFallbackLabel("Camera", 2), "Camera 2");
  // Numbers are written without separators between the thousands.
  EXPECT_EQ(texts.meetings_durationMinutesShort(1'000'000), "1000000 min");
  EXPECT_EQ(texts.meetings_durationMinutesShort(-3), "-3 min");
  EXPECT_EQ(texts.meeting_inviteAddAddress("abc"), "Add \"abc\"");
  EXPECT_EQ(texts.meetings_startsIn(1), "Starts in 1 minute");
  EXPECT_EQ(texts.meetings_startsIn(21), "Starts in 21 minutes");
  EXPECT_EQ(texts.contactCountLabel(0), "No contacts");
}

TEST_F(Texts, AreReadFromOneSideWhateverNameComesFirst) {
  EXPECT_EQ(texts.room_youLabel("Ida"), "Ida (You)");
  // A name written against the direction of the language gets an invisible mark in front,
  // left-to-right in English and right-to-left in Arabic. Without it the name's first letter would
  // turn the whole line. Names that run with the language get none.
  EXPECT_EQ(texts.room_youLabel("نور"), "\u200eنور (You)");
  setLocale("ar");
  EXPECT_EQ(texts.room_youLabel("نور"), "نور (أنت)");
  EXPECT_EQ(texts.room_youLabel("Ida"), "\u200fIda (أنت)");
}

TEST(Plurals, FollowTheRulesOfEachLanguage) {
  const PluralForms forms = {.one = "one", .two = "two", .few = "few", .many = "many", .other = "other"};
  const struct {
    const char *language, *form;
    std::vector<std::int64_t> counts;
  } cases[] = {
      {"ar", "one", {1}},
      {"ar", "two", {2}},
      {"ar", "few", {3, 10, 103}},
      {"ar", "many", {11, 99, 111}},
      {"ar", "other", {0, 100, 102}},
      {"bn", "one", {0, 1}},
      {"bn", "other", {2, 21}},
      {"en", "one", {1, -1}},
      {"en", "other", {0, 2, 21}},
      {"es", "one", {1}},
      {"es", "many", {1'000'000, 2'000'000}},
      {"es", "other", {0, 2, 1'000'001}},
      {"fr", "one", {0, 1}},
      {"fr", "many", {1'000'000}},
      {"fr", "other", {2, 21}},
      {"hi", "one", {0, 1}},
      {"hi", "other", {2, 21}},
      {"ru", "one", {1, 21, 101}},
      {"ru", "few", {2, 4, 22}},
      {"ru", "many", {0, 5, 11, 12, 14, 111}},
  };
  // Arabic and Russian look at the last digits: 103 counts like 3 in Arabic, and 21 like 1 in
  // Russian, but 11 and 111 do not. In Spanish and French a round million has a form of its own,
  // which 1,000,001 no longer gets in Spanish. A negative count goes by its size, so -1 is "one"
  // in English.
  for (const auto& [language, form, counts] : cases)
    for (const auto count : counts) EXPECT_STREQ(choose(forms, language, count), form) << language << count;
}

TEST_F(Texts, CountAsEachLanguageDoes) {
  setLocale("ar");
  EXPECT_EQ(texts.contactCountLabel(0), "لا توجد جهات اتصال");
  EXPECT_EQ(texts.contactCountLabel(2), "جهتا اتصال");
  EXPECT_EQ(texts.contactCountLabel(103), "103 جهات اتصال");
  EXPECT_EQ(texts.contactCountLabel(111), "111 جهة اتصال");
  setLocale("fr");
  EXPECT_EQ(texts.meetings_participantsCount(0), "0 participant");
  // French counts 0 as singular, as the line before shows. This text has a wording for exactly one
  // invitation, which would be wrong for none, so 0 takes the general form.
  EXPECT_EQ(texts.meeting_invitationsSent(0), "0 invitations envoyées");
  EXPECT_EQ(texts.meeting_invitationsSent(1), "Invitation envoyée");
  setLocale("bn");
  EXPECT_EQ(texts.meeting_durationHoursFmt(0), "0 ঘণ্টা");
  EXPECT_EQ(texts.meeting_durationHoursFmt(1), "১ ঘণ্টা");
  setLocale("ru");
  EXPECT_EQ(texts.meetings_participantsCount(21), "21 участник");
  EXPECT_EQ(texts.meeting_durationHoursFmt(3), "3 часа");
  EXPECT_EQ(texts.meeting_durationMinutesFmt(30), "30 минут");
}

TEST_F(Texts, AgreeWithTheirWeekday) {
  using namespace std::chrono;
  // Russian shows why the weekday is passed on to the text: "first" takes a masculine, feminine or
  // neuter ending with Monday, Wednesday and Sunday.
  const auto shown = [](weekday day) { return texts.meeting_nthFirst(day) + " " + formatNthWeekday(day); };
  EXPECT_EQ(shown(Wednesday), "First Wednesday");
  setLocale("ru");
  EXPECT_EQ(shown(Monday), "Первый понедельник");
  EXPECT_EQ(shown(Wednesday), "Первая среда");
  EXPECT_EQ(shown(Sunday), "Первое воскресенье");
  setLocale("ar");
  EXPECT_EQ(shown(Wednesday), "أول أربعاء");
}

TEST(Plurals, AFixedOneStandsForNothingElse) {
  const PluralForms fixed = {.exactlyOne = "one hour", .other = "{0} hours"};
  // Russian would put 21, and French 0, into the same form as 1. A text without a number in it
  // must not be used for them, so they get the general form.
  for (const char* language : {"ru", "fr"}) {
    EXPECT_STREQ(choose(fixed, language, 1), "one hour");
    EXPECT_STREQ(choose(fixed, language, 21), "{0} hours");
    EXPECT_STREQ(choose(fixed, language, 0), "{0} hours");
  }
  const PluralForms empty = {.zero = "none", .one = "{0} hour", .other = "{0} hours"};
  // By the Russian rule 0 belongs to "many". A form for zero goes before the rule, while 21 still
  // follows it and takes "one".
  EXPECT_STREQ(choose(empty, "ru", 0), "none");
  EXPECT_STREQ(choose(empty, "ru", 21), "{0} hour");
}

}  // namespace
}  // namespace app
