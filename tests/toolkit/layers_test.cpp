#include "support/driver.h"
#include "toolkit/widgets/keyboard.h"
#include "toolkit/widgets/presses.h"

namespace {

using Layers = driver::UiTest;

TEST_F(Layers, StayWhereTheyAreWhileTheyFadeOut) {
  show(ui::column(0));
  bool isThere = true;  // what the layer stands beside
  auto place = [&](ui::Size, ui::El) { return isThere ? ui::Rect{100, 80, 200, 60} : ui::Rect{}; };
  auto& layers = ui::Layers::of(window);
  const int id = layers.open({.content = ui::text("menu").id("menu"), .place = place, .barrier = "clear"});
  ASSERT_TRUE(sees("menu"));
  gtk_test_widget_wait_for_draw(window);
  layers.close(id);
  isThere = false;
  gtk_widget_queue_resize(find("menu"));
  gtk_test_widget_wait_for_draw(window);
  int left = 0, top = 0;
  ASSERT_TRUE(find("menu"));
  gtk_widget_translate_coordinates(find("menu"), layers.root(), 0, 0, &left, &top);
  EXPECT_EQ(left, 100);
  EXPECT_EQ(top, 80);
  EXPECT_TRUE(gone("menu"));

  // What nobody has seen yet has no size to fade out in.
  layers.close(layers.open({.content = ui::text("menu").id("menu"), .place = place, .barrier = "clear"}));
  EXPECT_FALSE(find("menu"));
}

/// A list's scrollbar fades in when the list is scrolled. GTK could forget one of its timers, which would go on with
/// memory that something else has by then.
TEST_F(Layers, EndWithAllTimersOfTheirScrollbars) {
  show(ui::column(0));
  const ui::El list = ui::scroll(ui::column(0, {ui::text("").size(100, 1000)})).id("list");
  const auto place = [](ui::Size, ui::El) { return ui::Rect{100, 80, 200, 60}; };
  const int id = ui::Layers::of(window).open({.content = list, .place = place});
  ASSERT_TRUE(sees("list"));
  gtk_test_widget_wait_for_draw(window);
  // A timer has a part of the widget as its data.
  char* const widget = reinterpret_cast<char*>(list.as<GTypeInstance>());
  char* const start = G_TYPE_INSTANCE_GET_PRIVATE(list.as<GTypeInstance>(), GTK_TYPE_SCROLLED_WINDOW, char);
  const auto hasTimer = [&] {
    for (char* part = start; part < widget; part += sizeof(gpointer))
      if (g_main_context_find_source_by_user_data(nullptr, part)) return true;
    return false;
  };
  gtk_adjustment_set_value(gtk_scrolled_window_get_vadjustment(list.as<GtkScrolledWindow>()), 100);
  ASSERT_TRUE(waitFor(hasTimer));
  ui::Layers::of(window).close(id);
  ASSERT_TRUE(gone("list"));
  EXPECT_FALSE(hasTimer());
}

TEST_F(Layers, LetPressesThroughAsSoonAsTheyAreClosed) {
  int pressed = 0;
  show(ui::column(0, {ui::button("below", "", [&] { ++pressed; }).id("below")}));
  const ui::El inside = ui::button("menu", "", [] {}).id("menu");
  const auto place = [](ui::Size window, ui::El) { return ui::Rect{0, 0, window.width, window.height}; };
  const int id = ui::Layers::of(window).open({.content = inside, .place = place, .barrier = "clear"});
  ASSERT_TRUE(sees("menu"));
  gtk_test_widget_wait_for_draw(window);
  ui::Layers::of(window).close(id);
  ASSERT_TRUE(find("menu"));  // fades out
  driver::click(find("below"));
  EXPECT_EQ(pressed, 1);
}

/// It would cover what the finger presses next.
TEST_F(Layers, ShowNoTooltipWhereAFingerHasBeen) {
  show(ui::column(0, {ui::button("Microphone", "", nullptr).tooltip("Mute").id("button")}));
  const auto moveMouse = [&](int from) {  // GTK only waits after the first move, and asks at the next ones
    int left = 0, top = 0;
    gdk_window_get_origin(gtk_widget_get_window(window), &left, &top);
    GdkDevice* const pointer = gdk_seat_get_pointer(gdk_display_get_default_seat(gdk_display_get_default()));
    for (int x = from; x < from + 4; ++x) {
      gdk_device_warp(pointer, gtk_widget_get_screen(window), left + x, top + 10);
      driver::settle();
    }
  };
  const auto showsTooltip = [] {
    bool shows = false;
    GList* const windows = gtk_window_list_toplevels();
    for (GList* at = windows; at; at = at->next)
      shows |= gtk_window_get_type_hint(GTK_WINDOW(at->data)) == GDK_WINDOW_TYPE_HINT_TOOLTIP &&
               gtk_widget_get_mapped(GTK_WIDGET(at->data));
    g_list_free(windows);
    return shows;
  };
  gtk_test_widget_wait_for_draw(window);
  moveMouse(10);
  EXPECT_TRUE(waitFor(showsTooltip));
  driver::swipe(window, {10, 10}, {10, 10}, driver::nextPress());
  ui::El(find("button")).tooltip("Unmute");  // GTK asks anew where the pointer is
  EXPECT_TRUE(waitFor([&] { return !showsTooltip(); }));
  moveMouse(14);
  EXPECT_TRUE(waitFor(showsTooltip)) << "the mouse is back";
}

/// Where the X server's own pointer is: GTK looks for what scrolls in its own way there.
TEST_F(Layers, LeaveThePageInUseBesideAMenuThatScrolls) {
  const ui::El page = ui::button("page", "", [] {}).id("page").align(ui::kFill, ui::kFill).expand(true, true);
  show(ui::column(0, {page}));
  const ui::El lines = ui::column(0);
  for (const char* line : {"one", "two", "three"}) lines.add(ui::button(line, "", [] {}).id(line).size(200, 30));
  int height = 60;
  const auto place = [&](ui::Size, ui::El) { return ui::Rect{100, 80, 200, height}; };
  ui::Layers::of(window).open({.content = ui::scroll(lines), .place = place});
  ASSERT_TRUE(sees("one"));
  const auto under = [&](int x, int y) -> std::string {
    int left = 0, top = 0;
    gdk_window_get_origin(gtk_widget_get_window(window), &left, &top);
    GdkDevice* pointer = gdk_seat_get_pointer(gdk_display_get_default_seat(gdk_display_get_default()));
    gdk_device_warp(pointer, gtk_widget_get_screen(window), left + x, top + y);
    GdkWindow* found = gdk_device_get_window_at_position(pointer, nullptr, nullptr);
    gpointer widget = nullptr;
    if (found) gdk_window_get_user_data(found, &widget);
    return widget ? gtk_widget_get_name(GTK_WIDGET(widget)) : "";
  };
  driver::settle();
  EXPECT_EQ(under(200, 95), "one");
  EXPECT_EQ(under(200, 125), "two");
  EXPECT_EQ(under(200, 155), "page");  // its shadow lies there
  height = 90;
  gtk_widget_queue_resize(lines);
  driver::settle();
  EXPECT_EQ(under(200, 155), "three");
  EXPECT_EQ(under(90, 95), "page");
}

/// Nobody has read yet what the first click of a double click has opened.
TEST_F(Layers, AndPagesGetNoSecondClickThatWasMeantForWhatWasThereBefore) {
  int removed = 0;
  const auto place = [](ui::Size window, ui::El) { return ui::Rect{0, 0, window.width, window.height}; };
  ui::El pages;
  const auto remove = [&] { return ui::button("Remove", "", [&] { ++removed; }).id("remove").expand(true, true); };
  const std::function<void(GtkWidget*)> byMouse = driver::doubleClick, byFinger = [&](GtkWidget*) {
    const guint32 time = driver::nextPress();
    for (const guint32 later : {0, 100})  // the second time it rolls
      driver::swipe(window, {640, 360}, {640 + later / 10., 360}, time + later);
  };
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"a dialog", [&] { ui::Layers::of(window).open({.content = remove(), .place = place, .barrier = "clear"}); }},
      {"a page", [&] {
         const ui::El next = remove();
         gtk_widget_show(next);
         pages.add(next);
         gtk_stack_set_visible_child(pages.as<GtkStack>(), next);
       }}};
  for (const auto& [what, open] : ways) {
    for (const auto& pressTwice : {byMouse, byFinger}) {
      removed = 0;
      pages = gtk_stack_new();
      show(pages.add(ui::button("Remove ...", "", open).id("ask").expand(true, true)));
      pressTwice(find("ask"));
      ASSERT_TRUE(sees("remove")) << what;
      EXPECT_EQ(removed, 0) << what;
      driver::click(find("remove"));
      EXPECT_EQ(removed, 1) << what;
    }
  }
}

/// A busy program finds all presses waiting before it can draw what the first one opens.
TEST_F(Layers, OpenOnceForPressesThatComeBeforeTheyAreDrawn) {
  int opened = 0;
  const auto place = [](ui::Size window, ui::El) { return ui::Rect{0, 0, window.width, window.height}; };
  const auto open = [&] {
    ++opened;
    ui::Layers::of(window).open({.content = ui::text("form"), .place = place, .barrier = "dim"});
  };
  show(ui::column(0, {ui::button("Schedule", "", open).id("schedule").expand(true, true)}));
  const guint32 time = driver::nextPress();
  driver::click(find("schedule"), {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time);
  driver::clickNow(find("schedule"), {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time + 100);  // by a double click
  driver::clickNow(find("schedule"));  // because nothing seemed to happen
  EXPECT_EQ(opened, 1);
}

/// Nor does a second Enter press what has got the keyboard by the first.
TEST_F(Layers, AndPagesGetNoSecondEnterThatWasMeantForWhatWasThereBefore) {
  int sent = 0, form = 0;
  const auto place = [](ui::Size window, ui::El) { return ui::Rect{0, 0, window.width, window.height}; };
  const auto close = [&] {
    ++sent;
    ui::Layers::of(window).close(form);
  };
  const auto open = [&] {
    form = ui::Layers::of(window).open(
        {.content = ui::button("Send", "", close).id("send").focus(), .place = place, .barrier = "clear"});
  };
  show(ui::column(0, {ui::button("Invite ...", "", open).id("invite").focus()}));
  guint32 time = 1000;
  const auto isOpen = [&] { return !ui::Layers::of(window).covering().empty(); };
  for (const guint key : {GDK_KEY_Return, GDK_KEY_space}) {
    sent = 0;
    driver::press(window, key, time += 1000);
    ASSERT_TRUE(isOpen());
    driver::press(window, key, time += 100);
    EXPECT_EQ(sent, 0);
    driver::press(window, key, time += 1000);
    EXPECT_EQ(sent, 1);
    driver::press(window, key, time += 100);
    EXPECT_FALSE(isOpen());
  }
  driver::press(window, GDK_KEY_Return, time += 1000);
  driver::press(window, GDK_KEY_Tab, time += 100);  // who looks around knows what is there
  driver::press(window, GDK_KEY_Return, time += 100);
  EXPECT_EQ(sent, 2);
}

/// As in a bar that makes room for a panel.
TEST_F(Layers, GiveNoSecondClickToWhatMovesIntoThePlaceOfAButton) {
  int shared = 0;
  const ui::El share = ui::button("Share", "", [&] { ++shared; }).id("share").size(200, 40).visible(false);
  const ui::El people = ui::button("People", "", [=] { share.visible(true); }).size(200, 40);
  show(ui::row(0, {share, people}).align(ui::kStart, ui::kStart));
  const guint32 time = driver::nextPress();
  driver::click(people, {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time);
  ASSERT_TRUE(sees("share"));
  driver::click(share, {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time + 100);
  EXPECT_EQ(shared, 0);
  driver::click(share);
  EXPECT_EQ(shared, 1);
}

/// Whoever takes people from a list with its crosses. The next one comes where the mouse is, and gets the keyboard.
TEST_F(Layers, GiveNoSecondPressToTheRowAfterTheOneThatWentWithTheFirst) {
  std::vector<std::string> people;
  const ui::El list = ui::column(0);
  std::function<void()> showPeople;
  const auto row = [&](const std::string& name) {
    const auto remove = [&, name] { std::erase(people, std::string(name)), showPeople(); };
    return ui::row(0, {ui::text(name), ui::button("Remove", "", remove).id("remove").size(200, 40)})
        .label("Kim Lee");  // they may have the same name
  };
  showPeople = [&] { ui::changeRows(list, [&] { ui::showItems(list, people, std::identity(), row); }); };
  const ui::El handle = ui::El(gtk_event_box_new()).size(200, 40);
  ui::onEvent(handle, "button-press-event", [&](GdkEvent* event) {
    ui::dragWindow(GTK_WINDOW(window), event);
    return true;
  });
  show(ui::column(0, {handle, list}));
  const std::pair<const char*, std::function<void(guint32)>> ways[] = {
      {"mouse", [&](guint32 time) { driver::click(find("remove"), {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time); }},
      {"keyboard", [&](guint32 time) { driver::press(window, GDK_KEY_Return, time); }},
      {"finger", [&, aside = 0.](guint32 time) mutable {  // which never comes down in quite the same place
         aside = 15 - aside;
         int x = 0, y = 0;
         gtk_test_widget_wait_for_draw(window);
         gtk_widget_translate_coordinates(find("remove"), window, 20, 20, &x, &y);
         driver::swipe(window, {x + aside, y}, {x + aside, y}, time);
       }}};
  for (const auto& [way, press] : ways) {
    SCOPED_TRACE(way);
    people = {"Ann", "Ben", "Cem"};
    showPeople();
    if (way == std::string("keyboard")) gtk_widget_grab_focus(find("remove"));
    if (way == std::string("finger")) driver::click(handle, {GDK_BUTTON_PRESS});  // the mouse has moved the window
    const guint32 time = driver::nextPress();
    press(time), press(time + 100), press(time + 300);
    EXPECT_EQ(people, (std::vector<std::string>{"Ben", "Cem"}));
    press(time + 500);  // this one is for Ben, however quickly they go on
    EXPECT_EQ(people, (std::vector<std::string>{"Cem"}));
    press(driver::nextPress());
    EXPECT_TRUE(people.empty());
  }
}

/// Whoever lets in one after another may go on pressing for a moment after the last one.
TEST_F(Layers, GiveNoPressToWhatComesIntoThePlaceOfTheLastRow) {
  std::vector<int> waiting{1, 2};
  int camera = 0;
  const ui::El people = ui::column(0);
  std::function<void()> showPeople;
  const auto row = [&](int who) {
    const auto accept = [&, who] { std::erase(waiting, who), showPeople(); };
    return ui::button("Accept", "", accept).label("Accept: " + std::to_string(who)).id("accept").size(200, 40);
  };
  showPeople = [&] { ui::changeRows(people, [&] { ui::showItems(people, waiting, std::identity(), row); }); };
  showPeople();
  const ui::El own = ui::button("Camera", "", [&] { ++camera; }).id("camera").size(200, 40);
  show(ui::column(0, {people, own}).align(ui::kStart, ui::kStart));
  guint32 time = driver::nextPress();
  const auto press = [&](const char* what) {
    driver::click(find(what), {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time += 1200);
  };
  press("accept"), press("accept");
  EXPECT_TRUE(waiting.empty());
  press("camera");
  EXPECT_EQ(camera, 0);
  press("camera");  // by now they have seen what is there
  EXPECT_EQ(camera, 1);
}

TEST_F(Layers, LeaveQuickPressesToWhatWasInViewAllTheTime) {
  int pressed = 0;
  const auto corner = [](ui::Size, ui::El) { return ui::Rect{0, 0, 100, 40}; };
  const auto next = [&] {
    ++pressed;
    ui::Layers::of(window).open({.content = ui::text("toast"), .place = corner});
  };
  show(ui::column(0, {ui::button("Next", "", next).id("next").margin(200, 200)}));
  driver::doubleClick(find("next"));
  EXPECT_EQ(pressed, 2);

  int menu = 0;
  const auto close = [&] { ui::Layers::of(window).close(menu); };
  menu = ui::Layers::of(window).open(
      {.content = ui::text("menu").id("menu"), .place = corner, .barrier = "clear", .dismiss = close});
  ASSERT_TRUE(sees("menu"));
  driver::doubleClick(find("next"));  // the first click closes the menu
  EXPECT_EQ(pressed, 3);

  // A list builds the row anew that has changed.
  const ui::El list = ui::column(0);
  std::function<void(int)> showVotes = [&](int votes) {
    ui::showItems(
        list, std::vector{votes}, [](int) { return 0; },
        [&](int now) {
          return ui::button("Vote", "", [&, now] { showVotes(now + 1); }).id(std::to_string(now).c_str()).size(200, 40);
        });
  };
  showVotes(0);
  show(ui::column(0, {list}));
  const guint32 time = driver::nextPress();
  driver::click(find("0"), {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time);
  driver::click(find("1"), {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time + 100);
  EXPECT_TRUE(find("2"));
}

/// A finger that goes on scrolling begins where it began before, and another row has come there.
TEST_F(Layers, ScrollWithEachFlickOfAFinger) {
  int pressed = 0;
  const ui::El rows = ui::column(0);
  for (int i = 0; i < 100; ++i) rows.add(ui::button(std::to_string(i), "", [&] { ++pressed; }).size(200, 40));
  const ui::El list = ui::scroll(rows);
  show(list);
  GtkAdjustment* const position = gtk_scrolled_window_get_vadjustment(list.as<GtkScrolledWindow>());
  guint32 time = driver::nextPress();
  for (int flick = 1; flick <= 4; ++flick) {
    const double before = gtk_adjustment_get_value(position);
    driver::swipe(window, {100, 400}, {100, 290}, time += 200);
    EXPECT_GT(gtk_adjustment_get_value(position), before + 50) << flick;
  }
  EXPECT_EQ(pressed, 0);
}

/// As a message with buttons above a chat.
TEST_F(Layers, GiveTheKeyboardBackToWhoHadItBeforeTheirButton) {
  show(ui::column(0, {ui::button("one", "", [] {}).id("one"), (new ui::TextField({.id = "field"}))->root()}));
  gtk_widget_grab_focus(find("one"));
  const auto place = [](ui::Size, ui::El) { return ui::Rect{100, 80, 200, 60}; };
  int toast = 0;
  const auto admit = [&] { ui::Layers::of(window).close(toast); };
  toast = ui::Layers::of(window).open({.content = ui::button("Admit", "", admit).id("admit"), .place = place});
  ASSERT_TRUE(sees("admit"));
  gtk_widget_grab_focus(find("field"));
  driver::click(find("admit"));
  EXPECT_TRUE(gtk_widget_is_focus(find("field")));
}

/// A page that has loaded puts the keyboard on its main button.
TEST_F(Layers, KeepTheKeyboardFromThePageBehind) {
  std::string pressed;
  const auto button = [&](const char* name) {
    return ui::button(name, "", [&pressed, name] { pressed += name; }).id(name);
  };
  const ui::El behind = button("join");
  show(ui::column(0, {behind}));
  const auto place = [](ui::Size, ui::El) { return ui::Rect{100, 80, 300, 200}; };
  const auto open = [&](const char* first, const char* last) {
    const ui::El content = ui::column(8, {button(first), button(last).focus()});
    return ui::Layers::of(window).open({.content = content, .place = place, .barrier = "clear"});
  };
  const int update = open("later", "update");
  ASSERT_TRUE(sees("update"));
  behind.focus();
  driver::press(window, GDK_KEY_Return);
  EXPECT_EQ(pressed, "update");
  driver::press(window, GDK_KEY_Up);  // from there, not from the first one
  driver::press(window, GDK_KEY_Return);
  EXPECT_EQ(pressed, "updatelater");

  const int second = open("no", "yes");
  ASSERT_TRUE(sees("yes"));
  ui::Layers::of(window).close(second);
  ui::Layers::of(window).close(update);
  pressed.clear();
  driver::press(window, GDK_KEY_Return);
  EXPECT_EQ(pressed, "join");
}

}  // namespace
