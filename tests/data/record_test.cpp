/*
 * Tests the macros that define records, using two small records of its own, and the reading of
 * times, JSON and names that real records rely on. Values are written to JSON text and read back,
 * or read from text that is partly wrong, to tell strict fields, which fail the record, from
 * lenient ones, which fall back to their default. No test leaves anything behind for another.
 */
#include "data/records/define_record.h"

#include <gtest/gtest.h>

#include "core/utils/json.h"
#include "data/models/auth_models.h"
#include "data/models/in_meeting_models.h"

namespace app {
namespace {

// On the wire the names are in capitals with underscores, so darkBlue is "DARK_BLUE", and "red" in
// small letters is refused.
WIRE_ENUM(Colour, red, darkBlue);

struct Wheel {
  RECORD(Wheel);
  FIELD(int, spokes);
};

struct Bicycle {
  RECORD(Bicycle);
  FIELD(std::int64_t, id);
  FIELD(Colour, colour);
  FIELD(std::string, name, "unnamed");
  FIELD(std::optional<double>, weight);
  FIELD(std::vector<Wheel>, wheels);
  // The lenient fields stand beside strict ones of similar types, such as spares beside wheels, so
  // that the same wrong input can be tried on both.
  LENIENT_FIELD(bool, sold, true);
  LENIENT_FIELD(std::optional<Time>, soldAt);
  LENIENT_FIELD(std::vector<Wheel>, spares);
  FIELD(std::optional<std::string>, lockPassword);
};

DEFINE_RECORD(Wheel)
DEFINE_RECORD(Bicycle)

Result<Bicycle> read(const char* text) { return Bicycle::fromJson(parseJson(text).value()); }

TEST(Record, ReadsWhatItWrote) {
  const Bicycle bicycle{.id = 1, .colour = Colour::darkBlue, .weight = 7.5, .wheels = {{36}, {32}}, .soldAt = Time()};
  EXPECT_EQ(Bicycle::fromJson(parseJson(toJsonText(bicycle.toJson())).value()), bicycle);
  // The unset lockPassword is left out altogether rather than written as null.
  EXPECT_EQ(toJsonText(bicycle.toJson()),
            R"({"colour":"DARK_BLUE","id":1,"name":"unnamed","sold":true,"soldAt":"1970-01-01T00:00:00.000Z",)"
            R"("spares":[],"weight":7.5,"wheels":[{"spokes":36},{"spokes":32}]})");
}

TEST(Record, TakesDefaultsForWhatIsMissingAndFailsForWhatIsWrong) {
  EXPECT_EQ(read(R"({"id": 3.9, "colour": "RED", "name": null})"), (Bicycle{.id = 3, .colour = Colour::red}));
  // A lenient list drops the entry that is no object and keeps the other.
  EXPECT_EQ(read(R"({"id": 1, "colour": "RED", "sold": "no", "soldAt": 12, "spares": [1, {"spokes": 9}]})"),
            (Bicycle{.id = 1, .spares = {{9}}}));
  // 1e300 does not fit 64 bits, nor 3000000000 a 32-bit int, and neither is cut to fit. Even in
  // the lenient spares, an object with a wrong field fails the record.
  for (const char* wrong : {
           R"({"colour": "RED"})",
           R"({"id": "1", "colour": "RED"})",
           R"({"id": 1e300, "colour": "RED"})",
           R"({"id": 1, "colour": "red"})",
           R"({"id": 1, "colour": "RED", "name": 5})",
           R"({"id": 1, "colour": "RED", "wheels": [{"spokes": 36}, 7]})",
           R"({"id": 1, "colour": "RED", "wheels": [{"spokes": 3000000000}]})",
           R"({"id": 1, "colour": "RED", "spares": [{"spokes": "many"}]})",
           R"(["id", 1])",
       }) {
    EXPECT_FALSE(read(wrong)) << wrong;
  }
}

TEST(Record, HidesItsSecretsInItsTextForm) {
  EXPECT_EQ((Bicycle{.id = 1, .name = "A", .wheels = {{2}}, .lockPassword = "4711"}.toString()),
            "Bicycle(id: 1, colour: RED, name: A, weight: null, wheels: [{\"spokes\":2}], sold: "
            "true, soldAt: null, "
            "spares: [], lockPassword: <redacted>)");
  const AuthResponse reply{.accessToken = "hush", .refreshToken = "hush", .user = {.email = "anna@example.org"}};
  EXPECT_EQ(reply.toString().find("hush"), std::string::npos);
}

TEST(ServerTime, IsUtcUnlessItSaysOtherwise) {
  const auto at = [](const char* text) { return parseServerTime(text).transform(toServerTime).value_or("none"); };
  EXPECT_EQ(at("2024-03-01T10:00:00"), "2024-03-01T10:00:00.000Z");
  EXPECT_EQ(at("2024-03-01 10:00"), "2024-03-01T10:00:00.000Z");
  EXPECT_EQ(at("2024-03-01T10:00:00.1239Z"), "2024-03-01T10:00:00.123Z");
  // The offset is subtracted: 01:00 at +06:00 is 19:00 the day before, which is 29 February in a
  // leap year.
  EXPECT_EQ(at("2024-03-01T01:00:00+06:00"), "2024-02-29T19:00:00.000Z");
  EXPECT_EQ(at("20240301T100000-0530"), "2024-03-01T15:30:00.000Z");
  EXPECT_EQ(at("1969-12-31T23:59:59.5Z"), "1969-12-31T23:59:59.500Z");
  // Years out of reach are held at the ends of what 64-bit nanoseconds around 1970 can express,
  // instead of wrapping around.
  EXPECT_EQ(at("9999-12-31T23:59:59Z").substr(0, 4), "2262");
  EXPECT_EQ(at("0000-01-01T00:00:00Z").substr(0, 4), "1677");
  for (const char* wrong : {"", "2024-03-01", "2024-02-30T10:00:00", "2024-03-01T24:00:00", "2024-03-01T10:00:00z",
                            "2024-03-01T10:00:00+06", "2024-03-01T10:00:00Z ", "soon"}) {
    EXPECT_EQ(at(wrong), "none") << wrong;
  }
}

TEST(Json, RefusesWhatWouldOverflowTheStack) {
  // A depth of 100 is the last one accepted.
  EXPECT_TRUE(parseJson(std::string(100, '[') + std::string(100, ']')));
  EXPECT_FALSE(parseJson(std::string(101, '[') + std::string(101, ']')));
  EXPECT_FALSE(parseJson("{\"a\": 1"));
  EXPECT_EQ(toJsonText("a\xff"), "\"a\ufffd\"");
}

TEST(Names, AreShortAndPlainWhicheverRecordHoldsThem) {
  const auto shown = [](const std::string& name) {
    return UserModel::fromJson(ValueMap{{"id", 1}, {"email", name}, {"username", name}})->username;
  };
  // The joiners inside these two belong to the writing itself, so they have to survive while other
  // invisible characters are removed.
  const std::string family = "👨\u200d👩\u200d👧", persian = "علی\u200cرضا";
  const std::pair<std::string, std::string> cases[] = {
      {"Ann\u202egnp.exe\u2066", "Anngnp.exe"},
      {"two\nlines", "two lines"},
      {"\u202e\u200b ", ""},
      {"\u3164\u2800\ufe0f", ""},
      {family, family},
      {persian, persian},
      {"", ""},
  };
  for (const auto& [name, plain] : cases) EXPECT_EQ(shown(name), plain) << name;
  EXPECT_EQ(WaitingParticipant::fromJson(ValueMap{{"participantName", " "}})->participantName, "Guest");
  EXPECT_EQ(shown(std::string(1'000'000, 'x')), std::string(255, 'x'));
  std::string accents;
  for (int i = 0; i < 300; ++i) accents += "é";
  // The limit counts characters and not bytes: 255 letters of two bytes each leave 510, with none
  // cut in half.
  EXPECT_EQ(shown(accents).size(), 2 * 255u);
}

TEST(User, IsShownByName) {
  struct Case {
    std::optional<std::string> first, last;
    const char *fullName, *initials;
  };
  for (const auto& [first, last, fullName, initials] : {
           Case{"ada", "lovelace", "ada lovelace", "AL"},
           Case{"émile", "", "émile", "É"},
           Case{"", "", "", "U"},
           Case{{}, "lovelace", "lovelace", "U"},
           Case{{}, {}, "user", "U"},
       }) {
    const UserModel user{.username = "user", .firstName = first, .lastName = last};
    EXPECT_EQ(user.fullName(), fullName);
    EXPECT_EQ(user.initials(), initials);
  }
  EXPECT_EQ(UserModel{}.initials(), "?");
  EXPECT_TRUE(UserModel{.role = "Owner"}.isAdmin());
  EXPECT_FALSE(UserModel{}.isAdmin());
  EXPECT_EQ(UserModel{.personalMeetingId = "1234567890"}.formattedPmi(), "1234 5678 90");
}

}  // namespace
}  // namespace app
