/*
 * Runs pasted text and links through the functions that find a meeting's id and passcode, and
 * checks the way back, from id and passcode to a link for sharing. The readers take the same kinds
 * of input: bare links, links within sentences, and links wrapped as a parameter of another one.
 * Passcodes travel in a Base64 form that needs no escaping in a query.
 */
#include "core/utils/deep_link_utils.h"

#include <gtest/gtest.h>

#include "config/env_config.h"

namespace app {
namespace {

/// The link as the value of a "url" parameter of another one.
std::string wrapped(const std::string& link) { return "https://mail.example/r?url=" + encodeUriComponent(link); }

TEST(DeepLinkUtils, FindsTheMeetingInWhateverWasPasted) {
  // Empty input gives no id, but "?!." gives an empty one, since there was text and only its
  // punctuation was stripped. Among several links the one that joins a meeting wins over the mere
  // id=7 of another site. Three wrappings are seen through; with a fourth, the innermost link
  // itself comes back as the id.
  const std::pair<std::string, std::optional<std::string>> cases[] = {
      {"ABC-123", "ABC-123"},
      {"  ABC 123\n", "ABC123"},
      {"<ABC>", "ABC"},
      {"\"ABC.\"", "ABC"},
      {"?!.", ""},
      {"", std::nullopt},
      {"\u200E4207 6543\u200F", "42076543"},
      {"\u202A4207\u202C", "4207"},
      {"\u20664207\u2069، \uFEFF", "4207"},
      {"«4207»؟", "4207"},
      {"4207\xE2", "4207\xE2"},  // cut within a letter
      {"join/ABC", "ABC"},
      {"zunaro://join/ABC", "ABC"},
      {"zunaro-qa://ABC", "ABC"},
      {"zunaro://ABC/", "ABC"},
      {"zunaro://meeting/ABC/extra", "extra"},
      {"zunaro://join?meetingId=ABC", "ABC"},
      {"zunaro://join/%FF", "%FF"},  // no text
      {"zunaro://join", std::nullopt},
      {"https://app.example/join/ABC?pwd=YWJj", "ABC"},
      {"HTTPS://app.example/app/join/ABC/details", "ABC"},
      {"https://app.example/meeting?id=ABC", "ABC"},
      {"https://app.example/#/join/ABC", "ABC"},
      {"https://app.example/join", std::nullopt},
      {"mailto:ABC", std::nullopt},
      {"http://[ABC", "http://[ABC"},  // breaks the syntax: taken as an id
      {"Budget https://sheets.example/?id=7\nhttps://app.example/join/ABC?pwd=YWJj\nMeeting ID: ABC", "ABC"},
      {"Join me (https://app.example/join/ABC).", "ABC"},
      {"الرابط:\u200E https://app.example/join/ABC\u200F، شكرا", "ABC"},
      {"\u200Fhttps://app.example/join/ABC؛", "ABC"},
      {"https://app.example/join/ABC%E2%80%8F", "ABC"},  // as a browser hands it over
      {"Today: " + wrapped("https://app.example/join/ABC"), "ABC"},
      {wrapped("https://app.example/join/ABC"), "ABC"},
      {wrapped(wrapped(wrapped("https://app.example/join/ABC"))), "ABC"},
      {wrapped(wrapped(wrapped(wrapped("https://app.example/join/ABC")))), "https://app.example/join/ABC"},
  };
  for (const auto& [input, id] : cases) EXPECT_EQ(DeepLinkUtils::extractMeetingId(input), id) << input;
}

TEST(DeepLinkUtils, FindsThePasscode) {
  // Padding may be there or not: YWI and YWI%3D both give "ab". Where pwd is present but can't be
  // decoded, as with "!!", the password key after it isn't tried.
  const std::pair<std::string, std::optional<std::string>> cases[] = {
      {"https://app.example/join/ABC?pwd=YWJj", "abc"},
      {"zunaro://join/ABC/?pwd=YWI", "ab"},
      {"https://app.example/join/ABC?p=YWI%3D", "ab"},
      {"\u200Ehttps://app.example/join/ABC?pwd=YWJj،", "abc"},
      {"https://app.example/join/ABC?pwd=YWJj%E2%80%8F", "abc"},
      {"https://app.example/join/ABC?pwd=%21%21&password=YWJj", std::nullopt},  // the first key decides
      {"https://app.example/#/join/ABC?pwd=YWJj", "abc"},
      {"Budget\nhttps://app.example/join/ABC?pwd=YWJj.\nMeeting ID: ABC", "abc"},
      {wrapped("https://app.example/join/ABC?pwd=YWJj"), "abc"},
      {"https://app.example/join/ABC", std::nullopt},
  };
  for (const auto& [input, passcode] : cases) {
    EXPECT_EQ(DeepLinkUtils::extractMeetingPassword(input), passcode) << input;
  }
}

TEST(DeepLinkUtils, PasscodesSurviveTheLink) {
  EXPECT_EQ(DeepLinkUtils::encodePasscode("ab"), "YWI");
  // "p?>" would be cD8+ in ordinary Base64, and the plus would turn into %2B in a query. Encoding
  // the result once more must change nothing, so such signs have to be replaced by ones a link can
  // carry.
  for (const std::string passcode : {"abc", "ab", "a", "p?>~ö", "كلمة السر"}) {
    const std::string encoded = DeepLinkUtils::encodePasscode(passcode);
    EXPECT_EQ(encodeUriComponent(encoded), encoded);
    EXPECT_EQ(DeepLinkUtils::decodePasscode(encoded), passcode);
  }
  // Nothing at all, a sign outside the alphabet, and five characters, where the last one holds
  // only 6 of the 8 bits of a byte: each gives no passcode rather than a damaged one.
  for (const char* broken : {"", "YW!j", "YWJjY", "_w"}) {
    EXPECT_EQ(DeepLinkUtils::decodePasscode(broken), std::nullopt) << broken;
  }
}

TEST(DeepLinkUtils, WritesTheLinkToShare) {
  // Taken from the current configuration, so the test holds whichever address is set.
  const std::string base = EnvConfig::current().webAppBaseUrl;
  EXPECT_EQ(DeepLinkUtils::buildWebJoinLink("42"), base + "/join/42");
  EXPECT_EQ(DeepLinkUtils::buildWebJoinLink("42", "abc"), base + "/join/42?pwd=YWJj");
}

}  // namespace
}  // namespace app
