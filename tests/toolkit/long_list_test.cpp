/*
 * Tests a list that builds widgets just for the rows near the visible part and guesses the heights
 * of the rest. The fixture puts such a list into a scrolled page, fills it with rows whose widgets
 * are named after their ids, and measures where a row stands in the visible part. Tests then
 * change the rows, scroll or press keys, let the layout settle and compare positions, widgets or
 * focus. What is seen is reported as indices, whereas rows are looked up by id, so many tests add
 * the first id to an index.
 */
#include "toolkit/widgets/long_list.h"

#include <set>

#include "support/driver.h"

using namespace driver;
using namespace ui;

namespace {

// The id tells which row it is, and the comparison whether it has changed: the same id with
// another height is built anew.
struct Line {
  int id = 0;
  int height = 0;
  bool operator==(const Line&) const = default;
};
/// Rows of 20 to 89 pixels: nobody can guess where one of them stands.
std::vector<Line> lines(int first, int count) {
  // The height depends on the id alone, so the same id from two overlapping ranges is an unchanged
  // row. Id 3 gives 111 % 70 = 41, hence 61 pixels. Any 70 ids in a row have each height once,
  // 54.5 on average.
  std::vector<Line> all;
  for (int id = first; id < first + count; ++id) all.push_back({id, 20 + id * 37 % 70});
  return all;
}

// Holds one list at a time as the target of its helpers. A test with several lists sets the member
// before it fills, scrolls or asks.
struct LongLists : UiTest {
  void open(LongList::Opens opens, std::vector<Line> items, Size size = {300, 400}) {
    list = new LongList(opens);
    page = scroll(list->root());
    show(column(0, {El(gtk_entry_new()).id("before"), page, button("After", "", [] {}).id("after")}), size);
    fill(std::move(items));
    settle();
  }
  void fill(std::vector<Line> items) {
    // Needs at least one row, and must come before the items are moved away. scrollTo() turns ids
    // into indices with it, which works as long as the ids have no gaps.
    firstId = items.front().id;
    showItems(*list, std::move(items), &Line::id, [this](const Line& line) {
      // Counts how often a row is built, which shows whether the list builds too many or builds
      // unchanged ones anew.
      ++built;
      const std::string name = std::to_string(line.id);
      const El press = button("Press " + name, "", [] {}).id(("button " + name).c_str());
      return row(0, {text("Line " + name), press}).size(-1, line.height).id(name.c_str());
    });
  }
  GtkAdjustment* scroller() { return gtk_scrolled_window_get_vadjustment(page.as<GtkScrolledWindow>()); }
  void scrollBy(double distance) {
    // GTK keeps the value within the range of the adjustment, so a distance that is too long ends
    // at the top or bottom.
    gtk_adjustment_set_value(scroller(), gtk_adjustment_get_value(scroller()) + distance);
  }
  /// As one does who drags the scrollbar until a row is seen.
  void scrollTo(int id) {
    for (int drags = 0; drags < 50 && !inSight(id); ++drags) {
      // The rows between the wanted one and the middle of those in sight, times about the average
      // height. With ids from 1000 and the indices 2990 to 2999 in sight, row 2500 is 1500 - 2994
      // = -1494 rows away, hence -80676 pixels. Guessed heights make this inexact, so it is
      // repeated after the layout has settled.
      scrollBy((id - firstId - (seen().first + seen().last) / 2) * 54);
      settle();
    }
  }
  /// Where one sees a row, from the top of what is scrolled.
  std::optional<int> seenAt(int id) {
    GtkWidget* row = find(std::to_string(id).c_str());
    GtkWidget* content = gtk_bin_get_child(GTK_BIN(page.child().operator GtkWidget*()));
    int y = 0;
    // Empty if the row has no widget at the moment or can't be placed within the content. A
    // negative result is a row that begins above the visible part.
    if (!row || !gtk_widget_translate_coordinates(row, content, 0, 0, nullptr, &y)) return std::nullopt;
    return y - int(gtk_adjustment_get_value(scroller()));
  }
  bool inSight(int id) {
    const auto y = seenAt(id);
    // The whole row has to be visible, not just a part of it.
    return y && *y >= 0 &&
           *y + gtk_widget_get_allocated_height(find(std::to_string(id).c_str())) <=
               gtk_widget_get_allocated_height(page);
  }
  LongList::InSight seen() { return list->inSight()->state(); }
  GtkWidget* focus() { return gtk_window_get_focus(GTK_WINDOW(window)); }
  /// The row that has the keyboard as a whole; -1 if something in it or elsewhere has it.
  int focusedLine() {
    GtkWidget* row = focus();
    // The list wraps what the test has built in a widget of its own, a direct child of the root. A
    // button within a row has another parent and so gives -1.
    if (!row || gtk_widget_get_parent(row) != list->root()) return -1;
    GList* content = gtk_container_get_children(GTK_CONTAINER(row));
    const int id = atoi(gtk_widget_get_name(GTK_WIDGET(content->data)));
    g_list_free(content);
    return id;
  }

  LongList* list = nullptr;
  El page;
  int built = 0, firstId = 0;
};
constexpr auto kStart = LongList::Opens::atStart, kEnd = LongList::Opens::atEnd;

TEST_F(LongLists, WhatOneSeesStaysWhateverHappensAbove) {
  open(kEnd, lines(1000, 3000));
  // Out of 3000 rows: 400 pixels hold about 20 of the lowest ones.
  EXPECT_LT(built, 100);
  EXPECT_TRUE(inSight(3999));
  scrollTo(2500);
  ASSERT_TRUE(inSight(2500));

  // Rows that were only guessed turn out to be higher or lower: nothing jumps, however one scrolls.
  int last = *seenAt(2500), line = 2500;
  for (int step = 0; step < 150; ++step) {
    // Scrolling up by 37 has to move the row down by exactly 37, whatever heights turn out above
    // it.
    scrollBy(-37);
    // Every third step is checked without waiting for a frame, so the position must be right
    // before anything is drawn.
    if (step % 3) gtk_test_widget_wait_for_draw(window);
    ASSERT_EQ(seenAt(line), last + 37) << "in step " << step;
    // A row near the top is followed next, as the old one would leave the view at the bottom
    // sooner or later.
    line = 1000 + seen().first + 3;
    if (step % 50 == 49) settle();
    while (!inSight(line)) --line;
    last = *seenAt(line);
  }
  settle();

  line = 1000 + seen().first + 1;
  const int at = *seenAt(line);
  std::vector<Line> items = lines(1000, 3000);
  // Each row above the followed one grows by 11 pixels, so without a correction it would move down
  // by 11 times their number.
  for (Line& item : items) item.height += item.id < line ? 11 : 0;
  fill(items);
  settle();
  EXPECT_EQ(seenAt(line), at);  // others have changed
  // These are the ids 1000 to 1199, far above the followed row. The 1200 older rows below bring
  // them back along with 0 to 999, so no id occurs twice.
  items.erase(items.begin(), items.begin() + 200);
  fill(items);
  settle();
  EXPECT_EQ(seenAt(line), at);  // are gone
  const auto older = lines(0, 1200);
  items.insert(items.begin(), older.begin(), older.end());
  fill(items);
  settle();
  EXPECT_EQ(seenAt(line), at);  // have come
  ASSERT_TRUE(find(std::to_string(line - 1).c_str()));
  // Changes the widget behind the list's back: the items stay the same, and just the layout tells
  // of the new height.
  gtk_widget_set_size_request(find(std::to_string(line - 1).c_str()), -1, 300);  // a picture arrives
  settle();
  EXPECT_EQ(seenAt(line), at);
  gtk_window_resize(GTK_WINDOW(window), 300, 300);
  settle();
  EXPECT_EQ(seenAt(line), at);

  gtk_adjustment_set_value(scroller(), 0);
  settle();
  EXPECT_EQ(seenAt(0), 0);
  items.insert(items.begin(), {-1, 50});
  fill(items);
  settle();
  EXPECT_EQ(seenAt(0), 0);  // older ones come above, also at the very top
}

TEST_F(LongLists, GoOnAsAFlickOfTheFingersLeads) {
  open(kEnd, lines(1000, 3000));
  scrollTo(2500);
  guint32 time = 1000;
  const auto swipe = [&](double delta, bool stop) {
    send(GDK_SCROLL, gtk_widget_get_window(page), [&](GdkEvent* e) {
      e->scroll.direction = GDK_SCROLL_SMOOTH;
      e->scroll.delta_y = delta;
      // GTK takes the speed of the flick from the distances and times of these events and lets the
      // list run on after the stop.
      e->scroll.is_stop = stop;
      e->scroll.time = time += 10;
      e->scroll.x = e->scroll.y = 100;
    });
  };
  for (int i = 0; i < 10; ++i) swipe(-1, false);
  swipe(0, true);  // the fingers are lifted, and the list runs on
  gtk_test_widget_wait_for_draw(window);
  std::vector<Line> items = lines(1000, 3000);
  int way = 0;
  for (int frame = 0; frame < 40; ++frame) {
    // The index is looked up in the items that the list shows at this moment. The row after the
    // first one is followed, as it stays in the view for longer when rows move down.
    const int line = items[std::size_t(seen().first)].id + 1, before = *seenAt(line);
    gtk_test_widget_wait_for_draw(window);
    ASSERT_TRUE(seenAt(line)) << "in frame " << frame;
    const int moved = *seenAt(line) - before;
    // Moving up would be a jump back, and 1000 pixels or more in a single frame a leap.
    EXPECT_TRUE(moved >= 0 && moved < 1000) << moved << " in frame " << frame;
    way += moved;
    if (frame != 10) continue;
    const auto older = lines(0, 1000);  // arrive meanwhile
    items.insert(items.begin(), older.begin(), older.end());
    fill(items);
    // Before the list has taken the new rows, its index 1500 still means id 2500, but in the new
    // items it would be id 1500.
    waitFor([&] { return seen().count == 4000; });
  }
  // A list that stood still would pass the checks in the loop as well.
  EXPECT_GT(way, 500);
}

TEST_F(LongLists, WhoIsWhereNewsComesSeesIt) {
  open(kEnd, lines(0, 3));
  EXPECT_EQ(seenAt(0), 0);  // a few stand at the top
  // First index, last index, number of rows and whether the end is in sight. The heights 20, 57
  // and 24 make 101 pixels, so all three fit.
  EXPECT_EQ(seen(), (LongList::InSight{0, 2, 3, true}));
  for (int count = 4; count < 40; ++count) {
    fill(lines(0, count));
    gtk_test_widget_wait_for_draw(window);
    // After a single frame the newest row has to be in sight as a whole, with no settling in
    // between.
    ASSERT_TRUE(inSight(count - 1)) << count;
  }
  gtk_window_resize(GTK_WINDOW(window), 300, 250);
  settle();
  EXPECT_TRUE(inSight(38));
  scrollBy(-100);
  settle();
  EXPECT_FALSE(seen().atEnd);
  const int line = seen().first + 1, at = *seenAt(line);
  // Who has scrolled away from the end stays there when news comes.
  fill(lines(0, 60));
  settle();
  EXPECT_EQ(seenAt(line), at);
  list->scrollToEnd();
  settle();
  EXPECT_TRUE(inSight(59));
  EXPECT_TRUE(seen().atEnd);

  gtk_widget_destroy(std::exchange(window, nullptr));
  open(kStart, lines(10, 1000));
  fill(lines(5, 1000));
  settle();
  // A list that opens at its start shows what comes above while one is at the top. One that opens
  // at its end keeps the old row in place instead, as an earlier test checks.
  EXPECT_EQ(seenAt(5), 0);
}

TEST_F(LongLists, RowsStayWhileTheyAreNearOrSomebodyTypesThere) {
  open(kStart, lines(0, 2000));
  GtkWidget* third = find("3");
  const int before = built;
  std::vector<Line> items = lines(0, 2000);
  std::swap(items[2], items[4]);
  items[5].height = 70;
  fill(items);
  settle();
  EXPECT_EQ(find("3"), third);
  // Swapped rows keep their widgets, as the id and the content are the same. Just row 5 is built
  // again, for its height went from 65 to 70.
  EXPECT_EQ(built, before + 1);

  const El field = gtk_entry_new();
  gtk_container_add(GTK_CONTAINER(find("3")), field);
  gtk_widget_show(field);
  gtk_widget_grab_focus(field);
  gtk_entry_set_text(field.as<GtkEntry>(), "half a sen");
  scrollTo(1500);
  EXPECT_EQ(focus(), field);  // one may go on typing
  gtk_widget_grab_focus(find("after"));
  // Row 3 has lost the keyboard and is some 97 rows away here, yet it must still be the same
  // widget with its text.
  scrollTo(100);
  scrollTo(3);
  ASSERT_EQ(find("3"), third);
  EXPECT_STREQ(gtk_entry_get_text(field.as<GtkEntry>()), "half a sen");

  // What is asked for before a change holds after it; a hidden row takes no room.
  list->scrollToEnd();
  // Comes before the scrolling above has been laid out. The wish is for the end, not for a
  // position, so it leads to the last of the new rows.
  fill(lines(300, 1000));
  settle();
  EXPECT_TRUE(inSight(1299));
  El(find("1297")).visible(false);
  settle();
  EXPECT_EQ(*seenAt(1298) - *seenAt(1296), gtk_widget_get_allocated_height(find("1296")));
}

TEST_F(LongLists, AreUsedByKeyboardAlone) {
  open(kStart, lines(0, 2000));
  gtk_widget_grab_focus(find("before"));
  const auto presses = [&](guint key) {
    press(window, key);
    gtk_test_widget_wait_for_draw(window);
    return focusedLine();
  };
  EXPECT_EQ(presses(GDK_KEY_Tab), 0);
  // The first Tab reaches the row as a whole, the second what is in it. Down leads from there to
  // the next row, again as a whole.
  presses(GDK_KEY_Tab);
  EXPECT_EQ(focus(), find("button 0"));
  EXPECT_EQ(presses(GDK_KEY_Down), 1);
  for (int line = 2; line < 40; ++line) {
    ASSERT_EQ(presses(GDK_KEY_Down), line);
    ASSERT_TRUE(inSight(line)) << line;
  }
  EXPECT_EQ(presses(GDK_KEY_End), 1999);
  settle();
  EXPECT_TRUE(inSight(1999));
  const int page = presses(GDK_KEY_Page_Up);
  // A page is as many rows as fit: about 7 of average height, and 20 at most.
  EXPECT_TRUE(page > 1980 && page < 1999) << page;
  presses(GDK_KEY_Tab);
  presses(GDK_KEY_Tab);
  EXPECT_EQ(focus(), find("after"));  // and not to the next of 2,000 rows
  gtk_widget_child_focus(window, GTK_DIR_TAB_BACKWARD);
  // Coming back from below leads to the row that was used last, not to the last one of the list.
  EXPECT_EQ(focus(), find(("button " + std::to_string(page)).c_str()));
  EXPECT_EQ(presses(GDK_KEY_Home), 0);
  settle();
  EXPECT_TRUE(inSight(0));

  std::vector<Line> items = lines(0, 2000);
  items.erase(items.begin());
  // The row with the keyboard has been erased, so this is the one with id 1 now.
  items[0].height = 1000;
  fill(items);
  EXPECT_EQ(focusedLine(), 1);  // the next one, for the row is gone
  settle();
  // The row fills more than the view, so Down scrolls within it and leaves the keyboard there
  // until its end has been reached.
  EXPECT_EQ(presses(GDK_KEY_Down), 1);
  EXPECT_LT(seenAt(1), 0);  // higher than the window: one reads on
  for (int i = 0; i < 3; ++i) presses(GDK_KEY_Down);
  EXPECT_EQ(focusedLine(), 2);

  // Who reads elsewhere isn't taken back to the row with the keyboard when that changes.
  scrollTo(1000);
  const auto at = seenAt(1000);
  // Index 1 is id 2, the row that has the keyboard, far above what is in sight.
  items[1].height += 10;
  fill(items);
  settle();
  EXPECT_EQ(focusedLine(), 2);
  EXPECT_EQ(seenAt(1000), at);
}

TEST_F(LongLists, AreUsedByKeyboardAlsoWhereEachRowIsOneButton) {
  list = new LongList;
  showItems(*list, lines(0, 100), &Line::id, [](const Line& line) {
    return button(std::to_string(line.id), "", [] {}).id(std::to_string(line.id).c_str());
  });
  show(scroll(list->root()), {300, 200});
  press(window, GDK_KEY_Tab);
  EXPECT_EQ(focus(), find("0"));
  for (int i = 0; i < 50; ++i) press(window, GDK_KEY_Down);
  // Here the rows take the keyboard themselves, without a stop at a wrapper. The row may be built
  // only after the key press, hence the wait.
  EXPECT_TRUE(waitFor([&] { return find("50") && focus() == find("50"); }));
}

TEST_F(LongLists, KeepTheKeyboardInItsColumnWhereRowsAreOnlyControls) {
  for (const GtkTextDirection direction : {GTK_TEXT_DIR_LTR, GTK_TEXT_DIR_RTL}) {
    list = new LongList;
    showItems(*list, lines(0, 100), &Line::id, [](const Line& line) {
      const El signs = row(0);
      // Equal widths put the same column at the same place in each row. Row 99 has empty boxes
      // instead of its last three buttons, so that its first two don't spread out.
      gtk_box_set_homogeneous(signs.as<GtkBox>(), TRUE);
      for (int i = 0; i < 5; ++i) {
        const std::string name = std::to_string(line.id) + "." + std::to_string(i);
        signs.add(line.id == 99 && i > 1 ? row(0) : button(name, "", [] {}).id(name.c_str()));
      }
      return signs;
    });
    show(column(0, {button("Above", "", [] {}).id("above"), scroll(list->root()).expand(true, true)}), {300, 200});
    gtk_widget_set_default_direction(direction);
    settle();
    gtk_widget_grab_focus(find("above"));
    const auto after = [&](std::initializer_list<guint> keys) {
      for (const guint key : keys) press(window, key);
      return nameOf(focus());
    };
    // From right to left the columns run the other way, so the key towards higher numbers is Left.
    const guint next = direction == GTK_TEXT_DIR_LTR ? GDK_KEY_Right : GDK_KEY_Left;
    EXPECT_EQ(after({GDK_KEY_Tab, next, next, next}), "0.3");
    for (int line = 1; line < 30; ++line) ASSERT_EQ(after({GDK_KEY_Down}), std::to_string(line) + ".3");
    EXPECT_EQ(after({GDK_KEY_Up, GDK_KEY_Up}), "27.3");
    // Row 99 has no column 3, so the nearest button gets the keyboard, and its column is the one
    // kept from then on.
    EXPECT_EQ(after({GDK_KEY_End}), "99.1");
    EXPECT_EQ(after({GDK_KEY_Up}), "98.1");
    EXPECT_EQ(after({GDK_KEY_Home, GDK_KEY_Up}), "above");
    // Just the row is compared, as the column doesn't matter after coming from outside.
    EXPECT_EQ(after({GDK_KEY_Down}).substr(0, 2), "0.");
  }
  // The direction holds for the whole process and would turn the layouts of later tests around.
  gtk_widget_set_default_direction(GTK_TEXT_DIR_LTR);
}

TEST_F(LongLists, TellScreenReadersOfAllRows) {
  open(kStart, lines(0, 2000));
  AtkObject* accessible = gtk_widget_get_accessible(list->root());
  EXPECT_EQ(atk_object_get_role(accessible), ATK_ROLE_LIST);
  EXPECT_EQ(atk_object_get_n_accessible_children(accessible), 2000);
  // The call hands over a reference, which the deleter gives back. Row 1500 is far out of sight
  // but has to answer with its name and place all the same.
  const std::shared_ptr<AtkObject> line(atk_object_ref_accessible_child(accessible, 1500), g_object_unref);
  ASSERT_TRUE(line);
  EXPECT_EQ(atk_object_get_role(line.get()), ATK_ROLE_LIST_ITEM);
  EXPECT_STREQ(atk_object_get_name(line.get()), "Line 1500");
  EXPECT_EQ(atk_object_get_index_in_parent(line.get()), 1500);
  std::set<std::string> attributes;
  AtkAttributeSet* all = atk_object_get_attributes(line.get());
  for (GSList* item = all; item; item = item->next) {
    const auto* attribute = static_cast<AtkAttribute*>(item->data);
    attributes.insert(std::string(attribute->name) + "=" + attribute->value);
  }
  atk_attribute_set_free(all);
  // The position in the set counts from 1, unlike the index 1500 above.
  EXPECT_TRUE(attributes.contains("posinset=1501") && attributes.contains("setsize=2000"));
  EXPECT_FALSE(inSight(1500));
  EXPECT_TRUE(atk_component_grab_focus(ATK_COMPONENT(line.get())));
  settle();
  EXPECT_TRUE(inSight(1500));
  EXPECT_EQ(focusedLine(), 1500);
}

TEST_F(LongLists, StandAmongOtherThingsInAPage) {
  auto *first = new LongList, *second = new LongList;
  page = scroll(column(20, {text("Heading").size(-1, 100), first->root(), second->root()}));
  show(page, {300, 400});
  list = first;
  fill(lines(0, 300));
  list = second;
  fill(lines(1000, 3000));
  settle();
  EXPECT_LT(built, 60);
  // The heading takes 100 pixels and the spacing 20.
  EXPECT_EQ(seenAt(0), 120);
  // Works on the second list, which was filled last: both the member and the first id belong to
  // it.
  scrollTo(2000);
  ASSERT_TRUE(inSight(2000));
  const auto at = seenAt(2000);
  list = first;
  // 200 more rows in the first list push the second one down by about 10,900 pixels, and the page
  // has to scroll along by as much.
  fill(lines(0, 500));
  settle();
  EXPECT_EQ(seenAt(2000), at);
  // With none of its rows in sight, the list reports -1 as the last one.
  EXPECT_EQ(first->inSight()->state().last, -1);
}

}  // namespace
