/*
 * Shows a shared screen beside a strip of people at several window sizes and checks which parts
 * appear and how large they are. The fixture builds a scene in which Bob shares, makes a new
 * layout for it and opens that in a window. Tests then change the scene and show it again, or
 * change preferences that the layout follows by itself.
 */
#include "ui/widgets/room/screen_share/presentation_layout.h"

#include "look/people.h"
#include "look/screens.h"
#include "support/driver.h"

using namespace app;

namespace {

struct Presentation : driver::UiTest {
  static void SetUpTestSuite() {
    UiTest::SetUpTestSuite();
    setUpScreens("en");
  }
  void show(ui::Size size, std::size_t count = 3) {
    std::vector<PersonSample> people{{.name = "Ann"}, {.name = "Bob"}, {.name = "Cy", .speaking = true}};
    // Fills up with people called Dan when more than three are wanted.
    people.resize(count, {.name = "Dan"});
    scene.everybody = meeting(people);
    // Bob is replaced before the lists are copied, so that the participants and the sharer are the
    // same object.
    scene.everybody[1] = sharing(scene.everybody[1], sharedScreen());
    scene.participants = scene.everybody, scene.sharer = scene.everybody[1];
    // Set before the layout is made, so that it is built for the right size from the start.
    ui::windowSize()->set(size);
    layout = new PresentationLayout;
    layout->show(scene);
    UiTest::show(ui::column(0, {layout->root().expand(true, true)}).css("room"), size);
    driver::settle();
  }
  int width(const char* id) { return gtk_widget_get_allocated_width(find(id)); }

  RoomScene scene;
  PresentationLayout* layout;
};

TEST_F(Presentation, ShowsPeopleAsLargeAsTheUserWants) {
  show({1280, 720});
  EXPECT_EQ(width("strip"), 211);
  screenSharePrefsProvider()->setSideBySide(true);
  // This is 477 after rounding down. In a window of 1900 the same share would be 712, but the
  // strip stops at 520.
  EXPECT_TRUE(waitFor([&] { return width("strip") == (1280 - 24) * 38 / 100; }));
  show({1900, 900});
  EXPECT_EQ(width("strip"), 520);
  screenSharePrefsProvider()->setSideBySide(false);
}

TEST_F(Presentation, NamesTheSharerAboveTheScreenInANarrowWindow) {
  show({800, 560});
  EXPECT_EQ(width("strip"), 120);
  EXPECT_FALSE(find("sharer"));
  EXPECT_FALSE(find("strip-handle"));
  EXPECT_TRUE(find("share-banner"));
  EXPECT_TRUE(find("share-speaker"));
  show({560, 800});
  // In an upright window the strip lies across, so its height is what is fixed.
  EXPECT_EQ(gtk_widget_get_allocated_height(find("strip")), 90);
  show({1280, 720});
  EXPECT_TRUE(find("sharer"));
  EXPECT_FALSE(find("share-banner"));
}

TEST_F(Presentation, SaysWhoseScreenIsOnItsWay) {
  show({1280, 720});
  EXPECT_FALSE(find("share-notice"));
  // A sharer without a track: the share is announced but no picture has come yet.
  scene.sharer = sharing(meeting({{.name = "Ann"}, {.name = "Bob"}})[1], nullptr);
  layout->show(scene);
  ASSERT_TRUE(waitFor([&] { return find("share-notice"); }));
  EXPECT_STREQ(gtk_label_get_text(GTK_LABEL(find("share-notice"))), "Waiting for Bob's screen…");
}

TEST_F(Presentation, TheSharersNameStaysWhenAHandGoesUp) {
  show({1280, 720});
  const int before = anchorRectOf(find("sharer"))->x;
  scene.raisedHands = {scene.sharer->identity};
  layout->show(scene);
  await(ui::painted(window));
  EXPECT_EQ(anchorRectOf(find("sharer"))->x, before);
}

/// Where a scroll bar makes the tiles so small that they fit, GTK shows two, one of them under the strip.
TEST_F(Presentation, TheUprightStripHasNoScrollBarUnderIt) {
  std::string seen;
  for (int height = 800; height >= 710; height -= 10) {
    show({1280, height}, 6);
    const auto strip = GTK_SCROLLED_WINDOW(find("strip"));
    EXPECT_FALSE(gtk_widget_get_mapped(gtk_scrolled_window_get_hscrollbar(strip))) << height;
    seen += gtk_widget_get_mapped(gtk_scrolled_window_get_vscrollbar(strip)) ? "scrolls " : "fits ";
  }
  // The heights run from 800 down to 710 and must include both states, or the crucial height
  // between them would not have been tried.
  EXPECT_TRUE(seen.starts_with("fits") && seen.ends_with("scrolls ")) << seen;
}

TEST_F(Presentation, OnTheWholeScreenTheSharersHandStaysWhenTheControlsGo) {
  show({1280, 720});
  scene.raisedHands = {scene.sharer->identity};
  layout->show(scene);
  fullscreenModeProvider()->enter();
  // The button hides after a while with the other controls; the hand must outlast it.
  EXPECT_TRUE(gone("fullscreen"));
  EXPECT_TRUE(find("sharer-hand"));
  fullscreenModeProvider()->exit();
}

}  // namespace
