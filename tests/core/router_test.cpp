/*
 * Follows a link from outside to the page that is shown. Links are first turned into locations
 * within the app, repeated ones being held back for a while; locations are then matched to named
 * routes with their parameters, and a guard decides from the user's state whether to let a
 * location through or send it elsewhere. The tests take each of these steps by itself, as tables
 * of input and expected result.
 */
#include <gtest/gtest.h>

#include "core/router/links.h"
#include "core/router/redirect.h"
#include "core/router/routes.h"

namespace app {
namespace {

using namespace std::chrono_literals;

TEST(Links, LeadToTheirLocation) {
  // A passcode is decoded and written anew: YWI%3D loses its padding, and %21, which holds no
  // passcode, is dropped. In a%2Fb%3Frejoin=1 the slash and question mark stay escaped and the
  // equals sign becomes %3D; otherwise an id could add a path segment or a query of its own. Web
  // pages the app doesn't have, such as /download, give no location.
  const std::pair<const char*, std::optional<std::string>> cases[] = {
      {"zunaro://join/abc", "/join/abc"},
      {"zunaro-qa://abc", "/join/abc"},
      {"zunaro://abc/", "/join/abc"},
      {"zunaro://join?meetingId=abc", "/join/abc"},
      {"zunaro://join", "/join"},
      {"zunaro://join/abc/?pwd=YWJj", "/join/abc?pwd=YWJj"},
      {"zunaro://join/abc?pwd=YWI%3D", "/join/abc?pwd=YWI"},
      {"zunaro://join/abc?pwd=%21", "/join/abc"},
      {"https://app.example/join/XYZ", "/join/XYZ"},
      {"https://app.example/join?meetingId=XYZ", "/join/XYZ"},
      {"https://app.example/join", "/join"},
      {"https://app.example/download", std::nullopt},
      {"https://app.example/", std::nullopt},
      {"mailto:join/abc", std::nullopt},
      // One segment stays one segment, whatever is written in it.
      {"zunaro://join/a%2Fb%3Frejoin=1", "/join/a%2Fb%3Frejoin%3D1"},
      // These pages read their own query.
      {"zunaro://reset-password?token=a%2Bb", "/reset-password?token=a%2Bb"},
      {"https://app.example/accept-invite/?token=t", "/accept-invite?token=t"},
      {"zunaro://decline-invite?token=t", "/decline-invite?token=t"},
      {"https://app.example/sso?ticket=t", "/sso?ticket=t"},
  };
  for (const auto& [link, location] : cases) EXPECT_EQ(locationOfLink(link), location) << link;
}

TEST(Links, TheFirstLinkOfACommandLineCounts) {
  EXPECT_EQ(linkAmong({}), std::nullopt);
  // Options and foreign schemes are passed over. The scheme may be in capitals, and the link comes
  // back as it was written.
  EXPECT_EQ(linkAmong({"--verbose", "mailto:a", "HTTPS://x/join/1", "zunaro://2"}), "HTTPS://x/join/1");
}

TEST(Links, CountOnceInThreeSeconds) {
  RecentLinks links;
  // The time is handed in, so three seconds pass without waiting.
  const RecentLinks::Time start{};
  EXPECT_TRUE(links.add("a", start));
  EXPECT_TRUE(links.add("b", start + 1s));
  EXPECT_FALSE(links.add("a", start + 2999ms));
  // Counts from the "a" that was accepted at 0 s. The one refused at 2.999 s must not start the
  // three seconds again, or this would be refused too.
  EXPECT_TRUE(links.add("a", start + 3s));
}

TEST(Routes, MatchTheirLocations) {
  // Fixed words win over parameters: /meetings/create is not the details of a meeting called
  // "create". Queries play no part in the match.
  const std::pair<const char*, const char*> cases[] = {
      {"/", "splash"},
      {"/settings?tab=security", "settings"},
      {"/settings/general", "settingsGeneral"},
      {"/meetings", "dashboard"},
      {"/meetings/create", "createMeeting"},
      {"/meetings/123", "meetingDetails"},
      {"/meetings/123/chat", "meetingChatHistory"},
      {"/room/1/preview?starting=1", "preMeeting"},
      {"/room/1", "meetingRoom"},
      {"/room/1/waiting", "waitingRoom"},
  };
  for (const auto& [location, name] : cases) {
    const auto match = matchRoute(location);
    ASSERT_TRUE(match) << location;
    EXPECT_EQ(match->name(), name) << location;
  }
  for (const char* unknown : {"/join", "/nowhere", "/room/1/2/3"}) EXPECT_FALSE(matchRoute(unknown)) << unknown;

  // Path parameters come out decoded, and a query key that is absent reads as empty text.
  const auto join = matchRoute("/join/A%20B?rejoin=1&pwd=YWJj");
  EXPECT_EQ(join->parameter("token"), "A B");
  EXPECT_EQ(join->query("pwd"), "YWJj");
  EXPECT_EQ(join->query("starting"), "");
}

TEST(Guard, SendsEveryoneWhereTheyMayBe) {
  // The landing page needs a window at least 900 wide, so 899 and 900 stand on either side of the
  // limit. While the state is still loading, /home waits at "/", but a room or the login page
  // opens at once.
  const GuardState unknown{.loading = true}, guest{}, narrowGuest{.windowWidth = 899};
  const GuardState wideGuest{.windowWidth = 900};
  const GuardState member{.signedIn = true}, admin{.signedIn = true, .administrator = true};
  // Everything but joining a meeting leads to the change of password first, even the login page.
  const GuardState withoutPassword{.signedIn = true, .mustSetPassword = true};
  // Whoever left a meeting gets back in only by joining anew: /room/ABC/preview becomes
  // /join/ABC?rejoin=1 and loses its own query. Other rooms aren't affected.
  const GuardState left{.signedIn = true, .leftMeetings = {"ABC"}};
  const struct {
    // Only refers to the states above, which have to outlive the table.
    const GuardState& state;
    const char *asked, *reached;
  } cases[] = {
      {unknown, "/home", "/"},
      {unknown, "/room/ABC", "/room/ABC"},
      {unknown, "/login", "/login"},
      {guest, "/home", "/login"},
      {guest, "/nowhere", "/login"},
      {guest, "/join/ABC?pwd=YWJj", "/join/ABC?pwd=YWJj"},
      {guest, "/room/ABC", "/room/ABC"},
      {guest, "/recent-meetings", "/recent-meetings"},
      {guest, "/admin/users", "/login"},
      {narrowGuest, "/landing", "/login"},
      {wideGuest, "/landing", "/landing"},
      {member, "/login", "/home"},
      {member, "/landing", "/home"},
      {member, "/admin/users", "/home"},
      {member, "/plan-subscription/manage", "/home"},
      {member, "/host-management", "/home"},
      {member, "/reset-password?token=t", "/reset-password?token=t"},
      {admin, "/host-management", "/host-management"},
      {withoutPassword, "/home", "/profile/change-password"},
      {withoutPassword, "/login", "/profile/change-password"},
      {withoutPassword, "/join/ABC", "/join/ABC"},
      {left, "/room/ABC/preview?starting=1", "/join/ABC?rejoin=1"},
      {left, "/room/DEF", "/room/DEF"},
  };
  for (const auto& [state, asked, reached] : cases) EXPECT_EQ(resolveLocation(asked, state), reached) << asked;
}

}  // namespace
}  // namespace app
