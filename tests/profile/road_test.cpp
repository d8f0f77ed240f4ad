// Somebody's first minutes, and their profile on two devices, as seen in whole clients. build/pictures/ keeps what they
// saw.
#include "support/person.h"

namespace {

TEST(ProfileRoad, FromAPortalToAPasswordAndAProfileOnTwoDevices) {
  PracticeServer server;
  Person petra{server};
  petra.sees("submit");
  petra.follow(*server.act("portal-link", {{"user", "petra"}}).get<std::string>("link"));
  petra.reaches("/profile/change-password");
  petra.ask({"key", "Escape"});
  petra.sees("logout");
  petra.fill("password", "a long one");
  petra.fill("confirmation", "a long one");
  petra.keep("profile-road-1-password");
  petra.press("submit");
  petra.reaches("/home");

  Person phone{server};
  phone.fill("name", "petra");
  phone.fill("password", "a long one\n");
  phone.reaches("/home");
  petra.press("profile-menu");
  petra.press("Edit Profile");
  petra.sees("first-name");
  petra.type("Petronella");
  petra.keep("profile-road-2-edit");
  server.act("rest/silence", {{"seconds", 1}});
  petra.press("submit");
  EXPECT_TRUE(petra.startAnew());  // before the service has answered
  petra.reaches("/home");
  phone.press("profile-menu");
  phone.sees("Petronella Lind");
  phone.press("Change Password");
  phone.fill("current", "a long one");
  phone.fill("password", "a longer one");
  phone.fill("confirmation", "a longer one");
  phone.press("submit");
  phone.sees("Password changed successfully");
  petra.sees("Signed out");
  petra.keep("profile-road-3-signed-out");
}

}  // namespace
