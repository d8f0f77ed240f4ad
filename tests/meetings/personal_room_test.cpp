#include "core/utils/deep_link_utils.h"
#include "first_meeting/client.h"
#include "providers/meetings/personal_room_provider.h"

namespace app {
namespace {

class PersonalRoomTest : public ClientTest {
 protected:
  void SetUp() override {
    ClientTest::SetUp();
    signIn();
    openAt("/meetings");
    click("tab-room");
    ASSERT_TRUE(reads("Anna's room"));
  }
  const Subscription impatient_ = personalRoomProvider.replace(
      [] { return std::make_shared<PersonalRoomNotifier>(std::chrono::milliseconds(100)); });
  static std::string roomId() { return *authNotifierProvider()->state().user()->personalMeetingId; }
  void saveAs(const std::string& id) {
    gtk_entry_set_text(GTK_ENTRY(find("field-room-id")), id.c_str());
    click("save-room");
  }
};

TEST_F(PersonalRoomTest, GetsAnotherIdThatIsThenUsedEverywhere) {
  const std::string before = roomId();
  await(authNotifierProvider()->login("ben", "practice"));
  const std::string taken = roomId();
  await(authNotifierProvider()->login("anna", "practice"));
  openAt("/meetings");
  click("tab-room");

  click("edit-room");
  saveAs("0123");
  EXPECT_TRUE(reads("Enter a 16-digit meeting ID that does not start with 0"));
  saveAs(taken);
  EXPECT_TRUE(reads("This id is taken."));
  EXPECT_EQ(roomId(), before);

  // What comes after the id fails: it is changed only once.
  server->refuse("PUT /meetings/{m}", "Not now.");
  saveAs("1234 5678 9012 3456");
  EXPECT_TRUE(reads("Not now."));
  EXPECT_EQ(roomId(), "1234567890123456");
  const auto changes = server->count("PUT /meetings/personal/meeting-id");
  click("save-room");
  EXPECT_TRUE(reads("Personal room updated"));
  EXPECT_EQ(server->count("PUT /meetings/personal/meeting-id"), changes);
  EXPECT_TRUE(reads("*1234 5678 9012 3456*"));
  click("copy-invitation");
  ASSERT_TRUE(reads("Invitation copied"));
  char* invitation = gtk_clipboard_wait_for_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD));
  EXPECT_NE(std::string(invitation).find(DeepLinkUtils::buildWebJoinLink("1234567890123456")), std::string::npos);
  g_free(invitation);
}

TEST_F(PersonalRoomTest, HidesItsPasscodeUntilOneWantsToSeeIt) {
  click("edit-room");
  click("passcode-on");
  ASSERT_TRUE(waitFor([&] { return find("field-passcode"); }));
  gtk_entry_set_text(GTK_ENTRY(find("field-passcode")), "123");
  click("save-room");
  EXPECT_TRUE(reads("Min 4 characters"));
  gtk_entry_set_text(GTK_ENTRY(find("field-passcode")), " 2468 ");
  gtk_widget_activate(find("field-passcode"));
  ASSERT_TRUE(waitFor([&] { return !find("save-room"); }));
  EXPECT_TRUE(reads("•••••••"));
  EXPECT_FALSE(isShown("*2468*"));
  clickText("Show");
  EXPECT_TRUE(reads("*2468*"));
}

TEST_F(PersonalRoomTest, OffersToJoinWhoIsInside) {
  ASSERT_TRUE(reads("Start"));
  server->act("meeting/start", {{"meeting", roomId()}});  // a practice participant comes in
  clickText("Home");
  clickText("Meetings");
  EXPECT_TRUE(reads("Join"));
}

}  // namespace
}  // namespace app
