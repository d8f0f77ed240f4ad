#include "services/api_error_text.h"

#include <gtest/gtest.h>

namespace app {
namespace {

TEST(ErrorText, ExplainsThePlansLimits) {
  const auto refused = [](const char* metric, std::int64_t limit) {
    return apiErrorText(
        {.message = "Refused",
         .status = 402,
         .fields = ValueMap{{"metricKey", metric}, {"limit", limit}, {"requested", 12}, {"message", "Too many"}}});
  };
  EXPECT_EQ(refused("tenant.hosts.max", 3), "Your plan includes 3 hosts.");
  EXPECT_EQ(refused("recording.storage.gb", 10),
            "Recording storage is full — 12 GB of 10 GB used. Delete a recording, or upgrade, to "
            "record again.");
  EXPECT_EQ(refused("tenant.hosts.max", -1), "Too many");
  EXPECT_EQ(refused("something.new", 3), "Too many");
  EXPECT_EQ(refused("", 3), "Refused");
}

}  // namespace
}  // namespace app
