/*
 * Checks how text in the invitee field turns into a list of people, and which contacts are offered
 * for it. The functions under test take an Invitees value or a plain text and return a new value,
 * so no state passes from one test to the next. Results are compared as one line of text with
 * list, remaining input and error, which lets a wrong list, a swallowed rest or a stray error fail
 * the same check.
 */
#include "providers/scheduling/invitees.h"

#include <gtest/gtest.h>

namespace app {
namespace {

const std::string kNoAddress = "Please enter a valid email address";
const std::vector<ContactModel> kContacts = {{.contactName = "Joann Fox", .contactEmail = "joann@example.org"},
                                             {.contactName = "Ben Okafor", .contactEmail = "ben@example.org"},
                                             {.contactName = "Benita Sen", .contactEmail = "bs@example.com"}};

/// "ann@example.org|what is left in the field|the error"
std::string shown(const Invitees& people) {
  std::string text;
  for (const auto& invitee : people.list) text += invitee.email + " ";
  return text + "|" + people.typed + "|" + people.error;
}

// A comma, semicolon or line break ends an entry, and text after the last one stays in the field.
// In the third case ANN is the same address as ann and is listed once, while cleo has no separator
// behind it and is still being typed. Entries that are no address go back to the field with the
// error.
TEST(Invitees, AreTakenFromWhatIsTypedAndPasted) {
  const struct {
    const char* text;
    std::string expected;
  } cases[] = {
      {"ann@example.org", "|ann@example.org|"},
      {"ann@example.org,", "ann@example.org ||"},
      {"ann@example.org; ANN@example.org, cleo@example.org", "ann@example.org |cleo@example.org|"},
      {"ann@example.org\r\nben@example.org\ncl", "ann@example.org ben@example.org |cl|"},
      {"Ann Lee, ann@example.org, b", "ann@example.org |Ann Lee, b|" + kNoAddress},
      {"Ann\nLee\n", "|Ann, Lee, |" + kNoAddress},
      {"Ann,", "|Ann,|" + kNoAddress},  // and without the comma it can be changed
      {" a", "| a|"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(shown(afterTyping({}, text)), expected) << text;
}

TEST(Invitees, AreTheContactsMeantOrTheAddressAsItStandsThere) {
  const struct {
    const char* typed;
    std::string expected, name;
  } cases[] = {
      {"ann@example.org", "ann@example.org ||", "ann@example.org"},  // not Joann
      {"JOANN@example.org", "joann@example.org ||", "Joann Fox"},
      {"okaf", "ben@example.org ||", "Ben Okafor"},
      {"ben", "|ben|" + kNoAddress, ""},  // which of the two?
      {" ", "| |", ""},
  };
  for (const auto& [typed, expected, name] : cases) {
    const auto people = afterEnter({.typed = typed}, kContacts);
    EXPECT_EQ(shown(people), expected);
    EXPECT_EQ(people.list.empty() ? "" : people.list[0].name, name);
  }
}

// Text left in the field counts as an invitee when the form is sent, or stops with the error. An
// error that is already there is not doubled.
TEST(Invitees, AreNotForgottenInTheField) {
  EXPECT_EQ(shown(beforeSending({.typed = " ann@example.org "})), "ann@example.org ||");
  EXPECT_EQ(shown(beforeSending({.typed = "ben"})), "|ben|" + kNoAddress);
  EXPECT_EQ(shown(beforeSending({.typed = "ben", .error = kNoAddress})), "|ben|" + kNoAddress);
  EXPECT_EQ(shown(beforeSending({})), "||");
}

TEST(Invitees, AreSuggestedOnce) {
  // "Ben" fits Ben Okafor and Benita Sen, but Ben is already listed under his address in capitals,
  // which leaves Benita.
  const Invitees people{.list = {{"", "BEN@example.org"}}, .typed = "Ben"};
  ASSERT_EQ(matchingContacts(kContacts, people).size(), 1u);
  EXPECT_EQ(matchingContacts(kContacts, people)[0].contactName, "Benita Sen");
  EXPECT_EQ(matchingContacts(kContacts, {}).size(), 3u);
  EXPECT_FALSE(canAddTyped(kContacts, {.typed = "Joann@example.org"}));
  EXPECT_FALSE(canAddTyped(kContacts, {.list = {{"", "x@example.org"}}, .typed = "X@example.org"}));
  EXPECT_TRUE(canAddTyped(kContacts, {.typed = "x@example.org "}));
}

}  // namespace
}  // namespace app
