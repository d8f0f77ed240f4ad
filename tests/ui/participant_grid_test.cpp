/*
 * Runs the real grid of participant tiles in a window and judges it by what is on screen: mapped
 * tiles, their places and the colour of single pixels. Each test changes a scene and hands it to
 * the grid, which reports the people in sight through a callback into a set of sids. Page turns
 * and arrivals of speakers take time, so tests wait for that set or for a tile to change.
 */
#include "ui/widgets/room/stage/participant_grid.h"

#include "look/people.h"
#include "look/screens.h"
#include "providers/preferences/gallery_prefs_provider.h"
#include "support/driver.h"

using namespace app;
using media::Source;

namespace {

struct Grid : driver::UiTest {
  static void SetUpTestSuite() {
    UiTest::SetUpTestSuite();
    setUpScreens("en");
  }
  void SetUp() override {
    // Set before the grid is made, so that each test begins with pages of nine whatever the one
    // before has chosen.
    galleryPageSizeProvider()->set(9, true);
    grid = new ParticipantGrid(ParticipantGrid::Pages::chosen,
                               [this](std::set<std::string> sids) { visible = std::move(sids); });
    UiTest::show(ui::column(0, {grid->root().expand(true, true)}).css("room"));
  }
  void show(Participants people) {
    // Both lists are the same here, so nobody is hidden by the user's view settings.
    scene.everybody = scene.participants = std::move(people);
    grid->show(scene);
    driver::settle();
  }
  /// The tile of that name, if it is on screen.
  GtkWidget* tile(const std::string& name) {
    // Tiles of other pages may still be children of the grid, so only mapped ones count. A child
    // without an accessible name is compared as an empty string.
    for (GtkWidget* child : grid->children)
      if (gtk_widget_get_mapped(child) && name == (atk_object_get_name(gtk_widget_get_accessible(child)) ?: ""))
        return child;
    return nullptr;
  }
  ui::Rect place(const std::string& name) { return anchorRectOf(tile(name)).value_or(ui::Rect{}); }
  /// What is seen at the middle of a tile.
  std::array<int, 3> colour(const std::string& name) {
    const auto at = place(name);
    cairo_surface_t* picture = driver::picture(window);
    const auto* pixel = cairo_image_surface_get_data(picture) +
                        (at.y + at.height / 2) * cairo_image_surface_get_stride(picture) + (at.x + at.width / 2) * 4;
    // Cairo keeps a pixel as one 32-bit word, which on a little-endian machine lies in memory as
    // blue, green, red. The order is turned round here to give red first.
    const std::array<int, 3> colour{pixel[2], pixel[1], pixel[0]};
    cairo_surface_destroy(picture);
    return colour;
  }

  ParticipantGrid* grid;
  RoomScene scene;
  std::set<std::string> visible;
};

// Makes a track that already holds one grey frame. The first plane is brightness, and 128 in both
// colour planes means no colour. Those planes have half the lines, rounded up for an odd height. A
// light of 235 is full white in video range and comes out as 255 on screen.
std::shared_ptr<media::VideoTrack> plain(uint8_t light, int width = 160, int height = 90) {
  auto track = media::VideoTrack::create("plain");
  auto frame = std::make_shared<media::FrameBuffer>(width, height, 0);
  std::fill_n(frame->data(0), frame->stride[0] * height, light);
  for (const int plane : {1, 2}) std::fill_n(frame->data(plane), frame->stride[plane] * ((height + 1) / 2), 128);
  track->push(frame);
  return track;
}

// Works on a copy, because the grid may still hold the participant it was shown before. Altering
// that one in place would leave it nothing to compare with.
media::ParticipantPtr changed(const media::ParticipantPtr& participant, auto change) {
  auto next = std::make_shared<media::Participant>(*participant);
  change(*next);
  return next;
}

TEST_F(Grid, TwoPeopleFaceEachOtherAndTenTakeTwoPages) {
  auto people = meeting({{.name = "Ann"}, {.name = "Bob"}});
  show(people);
  const auto self = place("Ann (You)"), other = place("Bob");
  EXPECT_GT(other.width, 1200);
  // With two people the other one fills the area, and the user's own picture floats in its corner,
  // 16 from the edge.
  EXPECT_EQ(other.right() - self.right(), 16);
  EXPECT_EQ(self.width, 249);

  people = meeting(std::vector<PersonSample>(10, PersonSample{.name = "Guest", .camera = false}));
  people[9] = changed(people[9], [](auto& last) { last.name = "Last"; });
  show(people);
  EXPECT_EQ(visible.size(), 9);
  EXPECT_FALSE(tile("Last"));
  const int width = place("Guest").width;
  driver::click(find("next-page"));
  EXPECT_TRUE(waitFor([&] { return tile("Last") != nullptr; }));
  EXPECT_EQ(visible, std::set{people[9]->sid});
  // The tile on the last page is as large as those on the full page, although it is alone there.
  EXPECT_EQ(place("Last").width, width);
  people.pop_back();
  show(people);
  EXPECT_EQ(visible.size(), 9);  // back on the only page
  EXPECT_FALSE(find("next-page"));
}

TEST_F(Grid, TilesThatComeIntoSightDoNotTakeTheClicksOfWhatLiesAboveThem) {
  resize({920, 720});  // the tiles reach to the edges
  auto people = meeting(std::vector<PersonSample>(27, PersonSample{.name = "Guest", .camera = false}));
  show(people);
  // Of the three pages of nine, page is counted from 0, so people[9 * page] is the first person on
  // it. Nobody speaks, so the order stays as it was given.
  for (const auto& [arrow, page] :
       {std::pair("next-page", 1), {"next-page", 2}, {"previous-page", 1}, {"next-page", 2}}) {
    driver::click(find(arrow));
    ASSERT_TRUE(waitFor([&] { return visible.size() == 9 && visible.contains(people[9 * page]->sid); }))
        << arrow << " to " << page;
  }
  // The third page is in sight at this moment. The two who remain come from the first page, so
  // their tiles have to appear anew, the user's above the other one. The click must reach the menu
  // button there and open exactly one layer.
  people.resize(2);  // both were out of sight
  show(people);
  driver::click(driver::find(tile("Guest (You)"), "participant-menu"));
  EXPECT_EQ(ui::Layers::of(window).covering().size(), 1u);
}

TEST_F(Grid, APageHoldsAsManyAsTheUserWants) {
  galleryPageSizeProvider()->set(16, true);
  show(meeting(std::vector<PersonSample>(20, PersonSample{.name = "Guest", .camera = false})));
  EXPECT_EQ(visible.size(), 16);
  driver::click(find("next-page"));
  EXPECT_TRUE(waitFor([&] { return visible.size() == 4; }));
  galleryPageSizeProvider()->set(30, true);
  // The new size applies at once, even from the second page: all 20 fit on one.
  EXPECT_EQ(visible.size(), 20);
  galleryPageSizeProvider()->set(9, true);
}

TEST_F(Grid, PagesTurnByHandAndWhoSpeaksComesToTheOneInSight) {
  auto people = meeting(std::vector<PersonSample>(20, PersonSample{.name = "Guest", .camera = false}));
  const auto change = [&](size_t index, auto how) { people[index] = changed(people[index], how), show(people); };
  show(people);
  double x = 300, y = 200;  // of somebody's picture
  GdkWindow* touched = driver::hit(gtk_widget_get_window(window), x, y);
  const auto scroll = [&](double across) {
    driver::send(GDK_SCROLL, touched, [&](GdkEvent* e) {
      e->scroll.direction = GDK_SCROLL_SMOOTH;
      e->scroll.delta_x = across;
    });
  };
  // The steps add up to 4.5, yet only one page may turn. On the third page there would be 2 people
  // and not 9.
  for (int i = 0; i < 5; ++i) scroll(.9);  // one movement of the fingers
  EXPECT_TRUE(waitFor([&] { return visible.size() == 9 && visible.contains(people[9]->sid); }));

  change(19, [](auto& last) { last.name = "Last", last.speaking = true; });
  // Speaking for a moment is not enough. Last comes over from the third page only after going on
  // for a while, hence the wait on the next line.
  EXPECT_FALSE(tile("Last"));
  EXPECT_TRUE(waitFor([&] { return tile("Last") != nullptr; }));
  EXPECT_TRUE(visible.contains(people[19]->sid));
}

TEST_F(Grid, PeopleKeepTheirFacesUntilTheirPageHasGone) {
  show(meeting(std::vector<PersonSample>(10, PersonSample{.name = "Guest", .camera = false})));
  // Animations are switched on so that the turn takes time. During it, both pages count as
  // visible, 9 + 1 = 10, and afterwards only the last person does. They are switched off again at
  // the end, as the setting is shared by the whole process.
  g_object_set(gtk_settings_get_default(), "gtk-enable-animations", TRUE, nullptr);
  driver::click(find("next-page"));
  EXPECT_EQ(visible.size(), 10);
  EXPECT_TRUE(waitFor([&] { return visible.size() == 1; }));
  g_object_set(gtk_settings_get_default(), "gtk-enable-animations", FALSE, nullptr);
}

TEST_F(Grid, ShowsThePictureOnlyWhileTheCameraIsOn) {
  auto people =
      meeting({{.name = "Ann", .camera = false}, {.name = "Bob", .camera = false}, {.name = "Cy", .camera = false}});
  show(people);
  // The look of the tile without a picture, against which the later ones are compared.
  const auto card = colour("Bob");
  people[1] = changed(people[1], [](auto& bob) {
    bob.publications.push_back({.source = Source::screen, .isVideo = true, .video = plain(40)});
  });
  show(people);
  EXPECT_EQ(colour("Bob"), card);  // a shared screen is no face
  people[1] = changed(people[1], [](auto& bob) {
    bob.publications.push_back({.source = Source::camera, .isVideo = true, .video = plain(235)});
  });
  show(people);
  EXPECT_EQ(colour("Bob"), (std::array{255, 255, 255}));
  // The camera was published last, so back() is the camera and not the screen.
  people[1] = changed(people[1], [](auto& bob) { bob.publications.back().muted = true; });
  show(people);
  EXPECT_EQ(colour("Bob"), card);
}

TEST_F(Grid, ADoubleClickFillsTheTileWithAPictureThatIsShownWhole) {
  auto people = meeting({{.name = "Ann", .camera = false}});
  people[0] = changed(people[0], [](auto& ann) {
    ann.publications.push_back({.source = Source::camera, .isVideo = true, .video = plain(235, 90, 160)});
  });
  show(people);
  // Brightness of a point 40 pixels inside the left edge, at half height. The upright picture of
  // 90 x 160 leaves bars at the sides when shown whole, so the point is dark. Once the picture
  // fills the tile, the point is white. One byte is enough, since the picture is grey.
  const auto atEdge = [&] {
    const auto at = place("Ann (You)");
    cairo_surface_t* picture = driver::picture(window);
    const int light = cairo_image_surface_get_data(
        picture)[(at.y + at.height / 2) * cairo_image_surface_get_stride(picture) + (at.x + 40) * 4];
    cairo_surface_destroy(picture);
    return light;
  };
  EXPECT_LT(atEdge(), 60);
  driver::doubleClick(tile("Ann (You)"));
  EXPECT_TRUE(waitFor([&] { return atEdge() == 255; }));
  driver::doubleClick(tile("Ann (You)"));
  EXPECT_TRUE(waitFor([&] { return atEdge() < 60; }));

  // Three quick clicks on what lies above it, and closes with the first one.
  const auto close = ui::Layers::of(window).closeNext();
  // The button is laid exactly over the tile, so all three clicks fall on the same spot. The first
  // closes the layer, and the other two reach the tile.
  ui::Layers::of(window).open({.content = ui::button("Cancel", "", close).id("cancel"),
                               .place = [at = place("Ann (You)")](ui::Size, ui::El) { return at; },
                               .barrier = "clear"});
  const guint32 time = driver::nextPress();
  driver::click(find("cancel"), {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time);
  driver::click(tile("Ann (You)"), {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time + 100);
  // GDK calls this a double press, as it follows the last one by 100 ms. The tile must still not
  // change its fit, because the series began on the button.
  driver::click(tile("Ann (You)"), {GDK_BUTTON_PRESS, GDK_2BUTTON_PRESS, GDK_BUTTON_RELEASE}, time + 200);
  ASSERT_TRUE(gone("cancel"));
  EXPECT_LT(atEdge(), 60);
}

TEST_F(Grid, SaysWhoSpeaksWhoIsMutedAndWhosePictureStandsStill) {
  // Joins the marks found on Bob's tile in a fixed order. Muted and speaking together give only
  // "muted".
  const auto marks = [&](PersonSample person) {
    show(meeting({{.name = "Ann"}, person}));
    std::string shown;
    for (const char* mark : {"speaking", "muted", "waiting"})
      if (driver::find(tile("Bob"), mark)) shown += mark;
    return shown;
  };
  EXPECT_EQ(marks({.name = "Bob"}), "");
  EXPECT_EQ(marks({.name = "Bob", .speaking = true}), "speaking");
  EXPECT_EQ(marks({.name = "Bob", .muted = true, .speaking = true}), "muted");
  EXPECT_EQ(marks({.name = "Bob", .waiting = true}), "waiting");
}

TEST_F(Grid, ASmallTileHasNoRoomForAllWords) {
  const auto widthOfSpeaking = [](ui::Size size) {
    auto* tile = new ParticipantTile(meeting({{.name = "Ann", .speaking = true}})[0], {});
    GtkWidget* window = driver::open(tile->root(), size);
    driver::settle();
    const int width = gtk_widget_get_allocated_width(driver::find(window, "speaking"));
    gtk_widget_destroy(window);
    return width;
  };
  // Less than 40 pixels leaves no room for the word, while the larger tile shows it.
  EXPECT_LT(widthOfSpeaking({120, 68}), 40);
  EXPECT_GT(widthOfSpeaking({400, 225}), 60);
}

}  // namespace
