#include "profile/profile_test.h"
#include "providers/preview_camera_provider.h"

namespace app {
namespace {

class EditProfileTest : public ProfileTest {
 protected:
  std::string valueOf(const char* id) { return gtk_entry_get_text(GTK_ENTRY(find(id))); }
  void openDialog() {
    signIn();
    openAt("/home");
    click("profile-menu");
    clickText("Edit Profile");
    ASSERT_TRUE(waitFor([&] { return find("first-name"); }));
  }
};

TEST_F(EditProfileTest, TakesWhatIsChangedElsewhereButNotOverWhatIsTyped) {
  openDialog();
  const std::string last = valueOf("last-name");
  type("first-name", "Annika");
  UserModel user = *authNotifierProvider()->state().user();
  user.firstName = "Anne";
  user.lastName = "Berg";
  authNotifierProvider()->set({AuthState::Authenticated{user}});
  EXPECT_EQ(valueOf("first-name"), "Annika");
  EXPECT_EQ(valueOf("last-name"), "Berg");

  type("last-name", "  ");
  click("submit");
  EXPECT_TRUE(reads("Last name is required"));
  type("last-name", " Berger ");
  click("submit");
  EXPECT_TRUE(reads("Profile updated successfully"));
  EXPECT_TRUE(gone("first-name"));
  EXPECT_EQ(authNotifierProvider()->state().user()->fullName(), "Annika Berger");
}

TEST_F(EditProfileTest, NothingClosesItWhileItIsSaved) {
  openDialog();
  server->act("rest/silence", {{"seconds", 0.5}});
  click("submit");
  driver::press(window, GDK_KEY_Escape);
  driver::settle();
  EXPECT_TRUE(find("first-name"));
  EXPECT_TRUE(gone("first-name"));
}

/// The file chooser's dialog, which the client opens for a picture.
GtkWidget* fileChooser() {
  GtkWidget* found = nullptr;
  GList* windows = gtk_window_list_toplevels();
  for (GList* each = windows; each; each = each->next)
    if (GTK_IS_FILE_CHOOSER_DIALOG(each->data) && gtk_widget_get_mapped(GTK_WIDGET(each->data)))
      found = GTK_WIDGET(each->data);
  g_list_free(windows);
  return found;
}

TEST_F(EditProfileTest, SendsThePartOfAPhotoThatWasChosen) {
  const TempFolder folder;
  const std::string file = folder / "photo.jpg";
  GdkPixbuf* photo = gdk_pixbuf_new(GDK_COLORSPACE_RGB, FALSE, 8, 2000, 1500);
  gdk_pixbuf_fill(photo, 0x3366ccff);
  gdk_pixbuf_save(photo, file.c_str(), "jpeg", nullptr, nullptr);
  g_object_unref(photo);

  openDialog();
  click("change-photo");
  clickText("Choose file");
  ASSERT_TRUE(waitFor(fileChooser));
  gtk_file_chooser_set_filename(GTK_FILE_CHOOSER(fileChooser()), file.c_str());
  waitFor([&] { return gtk_file_chooser_get_filename(GTK_FILE_CHOOSER(fileChooser())) != nullptr; });
  gtk_dialog_response(GTK_DIALOG(fileChooser()), GTK_RESPONSE_ACCEPT);
  ASSERT_TRUE(reads("Crop photo"));
  for (const guint key : {GDK_KEY_Left, GDK_KEY_plus, GDK_KEY_plus}) driver::press(window, key);
  keep("crop");
  click("use-photo");
  ASSERT_TRUE(gone("use-photo"));
  click("submit");
  EXPECT_TRUE(reads("Profile updated successfully"));
  const auto address = authNotifierProvider()->state().user()->profilePictureUrl;
  ASSERT_TRUE(address);
  EXPECT_NE(address->find("http"), std::string::npos) << *address;
}

TEST_F(EditProfileTest, TakesASelfie) {
  openDialog();
  click("change-photo");
  clickText("Take selfie");
  GtkSettings* settings = gtk_settings_get_default();
  g_object_set(settings, "gtk-double-click-time", 60'000, nullptr);
  click("capture");
  ASSERT_TRUE(reads("Crop photo"));
  GtkWidget* size = gtk_test_find_widget(window, "*", GTK_TYPE_SCALE);
  driver::click(size);  // the second press of a double one
  EXPECT_EQ(gtk_range_get_value(GTK_RANGE(size)), 0);
  gtk_settings_reset_property(settings, "gtk-double-click-time");
  keep("selfie");
  click("use-photo");
  EXPECT_TRUE(gone("use-photo"));
  EXPECT_FALSE(previewCameraProvider()->state().picture);
}

struct FreezingCamera : PreviewCamera {
  void freeze() { set({.picture = media::VideoTrack::create("frozen")}); }
};

TEST_F(EditProfileTest, ACameraThatGivesNoPictureCanBeTriedAgain) {
  const auto camera = std::make_shared<FreezingCamera>();
  const auto instead = previewCameraProvider.replace([&] { return camera; });
  openDialog();
  click("change-photo");
  clickText("Take selfie");
  ASSERT_TRUE(waitFor([&] { return camera->state().picture != nullptr; }));
  camera->freeze();
  click("capture");
  EXPECT_TRUE(waitFor([&] { return isShown("Camera preview unavailable"); }, std::chrono::seconds(10)));
  clickText("Retry");
  EXPECT_TRUE(waitFor([&] { return camera->state().picture != nullptr; }));
  click("capture");
  EXPECT_TRUE(reads("Crop photo"));
}

TEST_F(ProfileTest, TheAccountIsGoneAndSoIsTheRememberedSignIn) {
  await(authNotifierProvider()->login("ben", "practice", true));
  openAt("/home");
  click("profile-menu");
  clickText("Delete Account");
  click("delete-my-account");
  ASSERT_TRUE(reads("Delete your account?"));
  keep("delete-account");
  click("confirm");
  EXPECT_TRUE(reads("Your account has been deleted"));
  EXPECT_TRUE(reaches("/login"));
  ASSERT_TRUE(waitFor([&] { return find("name"); }));
  driver::settle();
  EXPECT_EQ(std::string(gtk_entry_get_text(GTK_ENTRY(find("name")))), "");
  EXPECT_EQ(std::string(gtk_entry_get_text(GTK_ENTRY(find("password")))), "");
}

}  // namespace
}  // namespace app
