/*
 * Checks which text is shown for a failed call. A known limit becomes a sentence with its numbers;
 * otherwise the message in the fields is used, then that of the exception, then the caller's own
 * text.
 */
#include "services/api_error_text.h"

#include <gtest/gtest.h>

namespace app {
namespace {

TEST(ErrorText, SaysTheMostThatIsKnown) {
  // The requested amount is fixed at 12, which is where "12 GB of 10 GB" comes from.
  const auto limit = [](const char* metric, std::int64_t most, const char* message = "Too many") {
    return ValueMap{{"metricKey", metric}, {"limit", most}, {"requested", 12}, {"message", message}};
  };
  struct Case {
    const char* message;
    // A Value, not a map, since an answer may be something else, such as the text "<html>".
    Value fields;
    const char* text;
  };
  for (const auto& [message, fields, text] : {
           Case{"Refused", limit("tenant.hosts.max", 3), "Your plan includes 3 hosts."},
           Case{"Refused", limit("meeting.cohosts.max", 1), "Your plan allows 1 co-host in a meeting."},
           Case{"", limit("recording.storage.gb", 10),
                "Recording storage is full — 12 GB of 10 GB used. Delete a recording, or upgrade, to record again."},
           Case{"Full", ValueMap{{"metricKey", "recording.storage.gb"}, {"limit", 10}}, "Full"},  // who knows how full
           Case{"Refused", limit("tenant.hosts.max", -1), "Too many"},
           Case{"Refused", limit("something.new", 3), "Too many"},
           Case{"Refused", limit("something.new", 3, ""), "Refused"},
           Case{"Refused", limit("", 3), "Refused"},
           Case{"Refused", "<html>", "Refused"},
           Case{"", {}, "Couldn't do it"},
           Case{" \n", limit("something.new", 3, " "), "Couldn't do it"},
       }) {
    const ApiException failure{.message = message, .status = 402, .fields = fields};
    EXPECT_EQ(apiErrorText(failure, "Couldn't do it"), text);
  }
  // Without a text from the caller a general one remains.
  EXPECT_EQ(apiErrorText({}), "An error occurred");
}

}  // namespace
}  // namespace app
