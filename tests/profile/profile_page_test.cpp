/*
 * Tests the profile form, its photo cropping and selfie, and the deletion of an account by typing
 * and pressing in the client's window. Tests of the form go through openDialog, which signs in and
 * waits for the fields; choosePhoto then brings a file in through the GTK file chooser. Results
 * are read from the widgets and from the providers' state, which some tests also set directly to
 * imitate a change from elsewhere. SetUp lists a test video source as the camera, so no real one
 * is needed.
 */
#include "profile/profile_test.h"
#include "providers/devices/preview_camera_provider.h"
#include "support/save_dialog.h"
#include "ui/widgets/common/picture_file.h"

using namespace std::chrono_literals;

namespace app {
namespace {

class EditProfileTest : public ProfileTest {
 protected:
  void SetUp() override {
    const auto lists = deviceListsProvider();
    await(lists->found());  // it would come later, and win
    lists->cameras->set({{.kind = Device::Kind::camera, .id = "camera", .elements = "videotestsrc is-live=true"}});
  }
  std::string valueOf(const char* id) { return gtk_entry_get_text(GTK_ENTRY(find(id))); }
  void openDialog() {
    signIn();
    openAt("/home");
    click("profile-menu");
    clickText("Edit Profile");
    ASSERT_TRUE(waitFor([&] { return find("first-name"); }));
  }
  void choosePhoto(const std::string& file) {
    click("change-photo");
    clickText("Choose file");
    ASSERT_TRUE(waitFor(openFileDialog));
    gtk_file_chooser_set_filename(GTK_FILE_CHOOSER(openFileDialog()), file.c_str());
    // The chooser may take up the name only after a while. The response waits until it reports
    // one, since accepting earlier could yield no file.
    waitFor([&] { return gtk_file_chooser_get_filename(GTK_FILE_CHOOSER(openFileDialog())) != nullptr; });
    gtk_dialog_response(GTK_DIALOG(openFileDialog()), GTK_RESPONSE_ACCEPT);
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
  // Only the first name has been typed into, so the pushed user may change the last name to "Berg"
  // but not replace "Annika".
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

TEST_F(EditProfileTest, AsksBeforeAChangeIsLost) {
  openDialog();
  type("first-name", "Annika");
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"Escape", [&] { driver::press(window, GDK_KEY_Escape); }},
      {"a link", [] { appRouterProvider()->go("/join/stand-up"); }},
  };
  // Each way out has to raise the question and, after "Keep editing", leave the typed name alone.
  // Waiting until "confirm" is gone keeps the next round from finding the old question.
  for (const auto& [way, leave] : ways) {
    leave();
    ASSERT_TRUE(reads("Discard changes?")) << way;
    clickText("Keep editing");
    ASSERT_TRUE(gone("confirm"));
    EXPECT_EQ(valueOf("first-name"), "Annika") << way;
  }
  driver::press(window, GDK_KEY_Escape);
  clickText("Discard");
  EXPECT_TRUE(gone("first-name"));
}

TEST_F(EditProfileTest, NothingClosesItWhileItIsSaved) {
  openDialog();
  // The answer is held back for 3 seconds, so Escape falls into the time of saving. The first
  // check below finds the form still open, the second waits until the save has closed it.
  server->act("rest/silence", {{"seconds", 3}});
  click("submit");
  driver::press(window, GDK_KEY_Escape);
  driver::settle();
  EXPECT_TRUE(find("first-name"));
  EXPECT_TRUE(gone("first-name"));
}

TEST_F(EditProfileTest, SendsThePartOfAPhotoThatWasChosen) {
  const TempFolder folder;
  const std::string file = folder / "photo.jpg";
  const Picture photo(gdk_pixbuf_new(GDK_COLORSPACE_RGB, FALSE, 8, 2000, 1500), g_object_unref);
  // This shares the pixels of the photo, so filling it paints columns 1000 to 1999 blue. The whole
  // photo has to be filled with red first, or the red would cover the blue.
  const Picture right(gdk_pixbuf_new_subpixbuf(photo.get(), 1000, 0, 1000, 1500), g_object_unref);
  gdk_pixbuf_fill(photo.get(), 0xff0000ff);
  gdk_pixbuf_fill(right.get(), 0x0000ffff);
  gdk_pixbuf_save(photo.get(), file.c_str(), "jpeg", nullptr, nullptr);
  openDialog();

  // Takes one photo through choosing, cropping and saving, then fetches the stored picture. It
  // returns null if a step on the way doesn't come, so callers assert the result before they
  // describe it.
  const auto send = [&](const std::function<void()>& crop) -> Picture {
    choosePhoto(file);
    if (!reads("Crop photo")) return nullptr;
    crop();
    keep("crop");
    click("use-photo");
    if (!gone("use-photo")) return nullptr;
    click("submit");
    EXPECT_TRUE(gone("first-name"));
    return await(fetchPicture(authNotifierProvider()->state().user()->profilePictureUrl.value_or(""), 2000));
  };
  // Looks at the top row only, as no row stride is added. A channel counts as full above 200 and
  // as absent below 50, because JPEG doesn't keep colours exactly.
  const auto colourAt = [](const Picture& sent, int x) -> std::string {
    const guchar* pixel = gdk_pixbuf_get_pixels(sent.get()) + x * gdk_pixbuf_get_n_channels(sent.get());
    return pixel[0] > 200 && pixel[2] < 50 ? "red" : pixel[2] > 200 && pixel[0] < 50 ? "blue" : "mixed";
  };
  // A crop within one half has the same colour at both ends, while "red to blue" would mean that
  // it spans the middle. Nothing is appended only if it is square and at most 512 wide.
  const auto describe = [&](const Picture& sent) {
    const int width = gdk_pixbuf_get_width(sent.get()), height = gdk_pixbuf_get_height(sent.get());
    return colourAt(sent, 4) + " to " + colourAt(sent, width - 4) +
           (width != height ? ", no square"
            : width > 512   ? ", too large"
                            : "");
  };

  const Picture byPointer = send([&] {
    GtkWidget* size = gtk_test_find_widget(window, "*", GTK_TYPE_SCALE);
    // A square of the full height takes 1500 of the 2000 columns and holds both colours wherever
    // it lies. The photo has to be enlarged before one half can fill the crop.
    driver::click(size);
    EXPECT_GT(gtk_range_get_value(GTK_RANGE(size)), 0);
    driver::drag(find("crop-area"), {{.1, .5}, {.5, .5}, {.95, .5}});
  });
  ASSERT_TRUE(byPointer);
  EXPECT_EQ(describe(byPointer), "red to red");

  openDialog();
  const Picture byKeyboard = send([&] {
    for (int i = 0; i < 6; ++i) driver::press(window, GDK_KEY_plus);
    // Left pushes the photo, not the frame, so the crop ends in the blue half on the right.
    for (int i = 0; i < 20; ++i) driver::press(window, GDK_KEY_Left);
  });
  ASSERT_TRUE(byKeyboard);
  EXPECT_EQ(describe(byKeyboard), "blue to blue");
  EXPECT_EQ(gdk_pixbuf_get_width(byKeyboard.get()), 512);
}

TEST_F(EditProfileTest, AsksNothingAboutALargePhotoOnceItIsLeft) {
  const TempFolder folder;
  const std::string file = folder / "photo.png";
  // So many pixels take a while to read, which lets Escape come before the form has its picture.
  const Picture photo(gdk_pixbuf_new(GDK_COLORSPACE_RGB, FALSE, 8, 7000, 7000), g_object_unref);
  gdk_pixbuf_save(photo.get(), file.c_str(), "png", nullptr, "compression", "1", nullptr);
  openDialog();
  choosePhoto(file);
  driver::press(window, GDK_KEY_Escape);
  ASSERT_TRUE(gone("first-name"));
  ASSERT_TRUE(await(readPicture(file, 1280)));  // by then, it has been read for the form, too
  driver::settle();
  EXPECT_FALSE(find("use-photo"));
}

TEST_F(EditProfileTest, TakesASelfie) {
  openDialog();
  click("change-photo");
  clickText("Take selfie");
  click("capture");
  GtkSettings* settings = gtk_settings_get_default();
  // The limits for a double click are raised to a minute and 1000 pixels, so that the click on the
  // scale counts as the second press after the one on "capture". That press must leave the size at
  // 0.
  g_object_set(settings, "gtk-double-click-time", 60'000, "gtk-double-click-distance", 1000, nullptr);
  ASSERT_TRUE(reads("Crop photo"));
  GtkWidget* size = gtk_test_find_widget(window, "*", GTK_TYPE_SCALE);
  driver::click(size);  // the second press of a double one
  EXPECT_EQ(gtk_range_get_value(GTK_RANGE(size)), 0);
  // These settings belong to the whole process. If they stayed, later tests would have their
  // separate clicks taken for double ones.
  for (const char* changed : {"gtk-double-click-time", "gtk-double-click-distance"})
    gtk_settings_reset_property(settings, changed);
  keep("selfie");
  click("use-photo");
  EXPECT_TRUE(gone("use-photo"));
  EXPECT_FALSE(previewCameraProvider()->state().picture);
}

// Each call replaces the whole state: freeze leaves a track that nothing feeds, isTaken a failure
// without a picture.
struct FreezingCamera : PreviewCamera {
  void freeze() { set({.picture = media::VideoTrack::create("frozen")}); }
  void isTaken() { set({.failed = true, .reason = media::DeviceError::Reason::busy}); }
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
  EXPECT_TRUE(waitFor([&] { return isShown("Camera preview unavailable"); }));
  camera->isTaken();
  EXPECT_TRUE(reads("Your camera or microphone is in use by another app. Close it and try again."));
  clickText("Retry");
  EXPECT_TRUE(waitFor([&] { return camera->state().picture != nullptr; }));
  driver::press(window, GDK_KEY_Return);  // "Capture" has the keyboard again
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
  // A remembered sign-in could be filled in after the fields have appeared, so the check for empty
  // ones waits until the window has settled.
  driver::settle();
  EXPECT_EQ(std::string(gtk_entry_get_text(GTK_ENTRY(find("name")))), "");
  EXPECT_EQ(std::string(gtk_entry_get_text(GTK_ENTRY(find("password")))), "");
}

}  // namespace
}  // namespace app
