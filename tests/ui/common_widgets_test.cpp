/*
 * Drives the widgets that the screens share as a user would: dialogs, sheets, toasts, menus,
 * dropdowns, switches and text fields. The fixture shows a page with one button, and tests that
 * need another page or window size destroy that window and show their own. A dialog's answer comes
 * later, so listen() keeps it as text and the tests wait for that text to change. Some state, such
 * as the window size, outlives a window, and tests that change it put it back.
 */
#include "config/env_config.h"
#include "core/network/session.h"
#include "look/screens.h"
#include "providers/auth/auth_provider.h"
#include "support/driver.h"
#include "toolkit/widgets/field_frame.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/settings/settings_widgets.h"

using namespace app;
using namespace driver;
using namespace ui;

namespace {

struct CommonWidgets : UiTest {
  // GTK has to be initialised before any widget is made, and once is enough for the whole suite.
  static void SetUpTestSuite() {
    gtk_init(nullptr, nullptr);
    setUpScreens("en");
  }
  void SetUp() override {
    // Aligned to the corner, the button stays small and lies beside a dialog in the middle, so a
    // click on it is a click outside the dialog.
    show(column(0, {button("Page", "", [] {}).id("page")}).align(kStart, kStart));
  }
  /// Where the user sees the widget, in the window.
  Rect place(GtkWidget* widget) { return *anchorRectOf(widget); }
  /// Keeps what a dialog answers: "none yet", "nothing" or the answer.
  template <class T>
  void listen(Future<std::optional<T>> answer) {
    // The coroutine goes on after listen() has returned and this lambda is gone. It therefore
    // captures nothing and gets the future and the string as parameters, which live in its own
    // frame.
    auto keep = [](Future<std::optional<T>> answer, std::shared_ptr<std::string> heard) -> Task<void> {
      const auto value = co_await answer;
      // A yes-or-no dialog has three outcomes: true, false, and no value when it was closed
      // without an answer.
      if constexpr (std::same_as<T, bool>) {
        *heard = value ? (*value ? "true" : "false") : "nothing";
      } else {
        *heard = value.value_or("nothing");
      }
    };
    heard_ = std::make_shared<std::string>("none yet");  // an older dialog may still answer
    spawn(keep(answer, heard_));
  }
  const std::string& heard() const { return *heard_; }
  std::shared_ptr<std::string> heard_;
};

TEST_F(CommonWidgets, AConfirmationAnswersByHowItWasClosed) {
  // Only the two buttons give an answer. The close mark, a click outside and Escape leave the
  // question open, which callers can tell from a refusal.
  const struct {
    const char* how;
    std::function<void()> close;
    const char* answer;
  } cases[] = {
      {"confirm", [&] { click(find("confirm")); }, "true"},
      {"cancel", [&] { click(find("cancel")); }, "false"},
      {"close mark", [&] { click(find("close-mark")); }, "nothing"},
      {"beside it", [&] { click(find("page")); }, "nothing"},
      {"Escape", [&] { press(window, GDK_KEY_Escape); }, "nothing"},
  };
  for (const auto& [how, close, answer] : cases) {
    listen(showAppConfirm(window, {.title = "Delete?", .message = "For ever.", .confirmLabel = "Delete"}));
    ASSERT_TRUE(sees("confirm")) << how;
    settle();
    close();
    EXPECT_TRUE(waitFor([&] { return heard() == answer; })) << how << ": " << heard();
    // A closed dialog may take a while to disappear, and the next round would otherwise find the
    // old one's buttons.
    ASSERT_TRUE(gone("confirm")) << how;
  }
}

TEST_F(CommonWidgets, ADialogStaysWhileAnotherFormOfThePageHidesItsButton) {
  const El opener = find("page");
  listen(showAppConfirm(opener, {.title = "Delete?", .confirmLabel = "Delete"}));
  ASSERT_TRUE(sees("confirm"));
  // Hiding the opener must leave the dialog waiting, as the page may show it again. Destroying it
  // ends the dialog without an answer.
  opener.visible(false);
  settle();
  EXPECT_EQ(heard(), "none yet");
  opener.visible(true);
  gtk_widget_destroy(opener);  // nobody would hear the answer any more
  EXPECT_TRUE(waitFor([&] { return heard() == "nothing"; }));

  const El another = button("Another", "", [] {});
  Layers::of(window).root().child().add(another);
  listen(start(showAnchoredMenu<std::string>(another, {{"one", "One"}})));
  settle();
  // A menu is different from a dialog: it is placed by its button, so it closes as soon as the
  // button is hidden.
  another.visible(false);
  EXPECT_TRUE(waitFor([&] { return heard() == "nothing"; }));
}

TEST_F(CommonWidgets, ADoubleClickOpensAMenuAndLeavesItOpen) {
  const El opener =
      button("Menu", "", [this] { listen(start(showAnchoredMenu<std::string>(find("opener"), {{"one", "One"}}))); });
  Layers::of(window).root().child().add(opener.id("opener"));
  // The second click comes when the menu is already open and would count as one beside it. It must
  // be ignored, while a later single click does close the menu.
  doubleClick(opener);
  settle();
  EXPECT_EQ(heard(), "none yet");
  click(opener);  // beside the menu, as it lies below
  EXPECT_TRUE(waitFor([&] { return heard() == "nothing"; }));
}

TEST_F(CommonWidgets, AConfirmationHasItsMeasures) {
  listen(showAppConfirm(window, {.title = "Delete?", .message = "For ever.", .confirmLabel = "Delete"}));
  ASSERT_TRUE(sees("confirm"));
  settle();
  const Rect cancel = place(find("cancel")), confirm = place(find("confirm"));
  EXPECT_EQ(confirm.height, 43);
  // The content leaves (465 - 14) / 2 = 225.5 for each button, so whole pixels may make them
  // differ by one.
  EXPECT_NEAR(cancel.width, confirm.width, 1);
  EXPECT_EQ(confirm.x - cancel.right(), 14);
  EXPECT_NEAR(confirm.right() - cancel.x, 465, 1);   // the content
  EXPECT_NEAR(1280 - confirm.right(), cancel.x, 1);  // in the middle
}

TEST_F(CommonWidgets, ASheetOfANarrowWindowCanBeDraggedAway) {
  gtk_widget_destroy(window);
  // The size is set before the page is shown, so that the dialog finds a narrow window and opens
  // as a sheet at the lower edge.
  windowSize()->set({420, 720});
  show(column(0), {420, 720});
  listen(showAppModal<bool>(
      window,
      [](Close<bool>) { return appModal({.title = "Name", .content = (new TextField({.id = "name"}))->root()}); },
      false));
  ASSERT_TRUE(sees("close-mark"));
  settle();
  // The sheet itself is the scrolled window around the close mark, and it is what has to move
  // under the pointer.
  GtkWidget* card = gtk_widget_get_ancestor(find("close-mark"), GTK_TYPE_SCROLLED_WINDOW);
  const auto drag = [&](double distance) {
    GdkWindow* at = gtk_widget_get_window(card);
    const auto point = [](double y) {
      return [y](GdkEvent* e) { e->button.x = 60, e->button.y = 40 + y, e->button.button = 1; };
    };
    driver::send(GDK_BUTTON_PRESS, at, point(0));
    driver::send(GDK_MOTION_NOTIFY, at, [&](GdkEvent* e) {
      e->motion.x = 60, e->motion.y = 40 + distance, e->motion.state = GDK_BUTTON1_MASK;
    });
    settle();  // the card has followed, so that the pointer is where it was on it
    driver::send(GDK_BUTTON_RELEASE, at, point(0));
    settle();
  };
  // Ten pixels are too few to close it, so it must return to the window's lower edge at 720.
  drag(10);
  EXPECT_EQ(heard(), "none yet");
  EXPECT_EQ(place(card).bottom(), 720);  // back again
  type("name", "Amara");
  // 120 pixels are enough to close it, but now there is text to lose. The sheet goes back to its
  // place and the question is asked first.
  drag(120);
  ASSERT_TRUE(sees("confirm")) << "the name would be lost";
  EXPECT_EQ(place(card).bottom(), 720);
  click(find("cancel"));
  ASSERT_TRUE(gone("confirm"));
  EXPECT_EQ(heard(), "none yet");
  // With the field empty again nothing would be lost, so the same drag closes the sheet without a
  // question.
  type("name", "");
  drag(120);
  EXPECT_TRUE(waitFor([&] { return heard() == "nothing"; })) << heard();
  // Later tests show their page in a wide window and would otherwise get the narrow form.
  windowSize()->set({1280, 720});
}

/// The mini window becomes the full one only once a dialog has called it back.
TEST_F(CommonWidgets, ADialogHasTheFormOfTheWindowThatItIsIn) {
  gtk_widget_destroy(window);
  windowSize()->set({330, 400});
  show(column(0), {330, 400});
  listen(showAppConfirm(window, {.title = "Delete?", .message = "For ever.", .confirmLabel = "Delete"}));
  ASSERT_TRUE(sees("confirm"));
  // The same card is kept through the resize: the open dialog has to change its form, not be
  // opened again.
  GtkWidget* card = gtk_widget_get_ancestor(find("confirm"), GTK_TYPE_SCROLLED_WINDOW);
  const auto isSheet = [&] { return gtk_style_context_has_class(gtk_widget_get_style_context(card), "sheet"); };
  EXPECT_TRUE(isSheet());
  resize({1280, 720});
  EXPECT_FALSE(isSheet());
  EXPECT_NEAR(720 - place(card).bottom(), place(card).y, 1);  // in the middle
}

TEST_F(CommonWidgets, ATextInputWantsMoreThanWhiteSpaceAndTrimsIt) {
  listen(showAppTextInput(window, {.label = "Name", .maxLength = 20, .title = "Change name"}));
  ASSERT_TRUE(sees("modal-input"));
  EXPECT_TRUE(waitFor([&] { return gtk_widget_has_focus(find("modal-input")); }));
  type("modal-input", "   ");
  EXPECT_FALSE(gtk_widget_get_sensitive(find("save")));
  // A word still being composed isn't in the field's text yet, but it has to count, or Save would
  // stay disabled for somebody whose input method has not finished the word.
  g_signal_emit_by_name(find("modal-input"), "preedit-changed", "네");  // the press ends the word
  EXPECT_TRUE(gtk_widget_get_sensitive(find("save")));
  g_signal_emit_by_name(find("modal-input"), "preedit-changed", "");
  // The field holds only spaces here, so Return must not send it. That no answer has come is
  // checked after the next text is typed.
  press(window, GDK_KEY_Return);
  type("modal-input", "  Amara ");
  EXPECT_TRUE(gtk_widget_get_sensitive(find("save")));
  EXPECT_EQ(heard(), "none yet");
  press(window, GDK_KEY_Return);
  // The spaces around the name are cut off on the way out: two before it and one after.
  EXPECT_TRUE(waitFor([&] { return heard() == "Amara"; })) << heard();
}

TEST_F(CommonWidgets, ADialogAsksBeforeASlipLosesWhatWasTyped) {
  const auto open = [&] {
    // The field starts with a value, so what counts is a change from it and not whether the field
    // is empty.
    listen(
        showAppTextInput(window, {.label = "Name", .maxLength = 20, .title = "Change name", .initialValue = "Mira"}));
    ASSERT_TRUE(sees("modal-input"));
  };
  open();
  press(window, GDK_KEY_Escape);
  EXPECT_TRUE(waitFor([&] { return heard() == "nothing"; })) << "there was nothing to lose";
  ASSERT_TRUE(gone("modal-input"));

  open();
  type("modal-input", "Amara");
  press(window, GDK_KEY_Escape);
  ASSERT_TRUE(sees("confirm"));
  click(find("cancel"));
  ASSERT_TRUE(gone("confirm"));
  EXPECT_EQ(heard(), "none yet");
  // After the refusal the dialog and its text are still there, so Escape has to ask a second time.
  // Only agreeing to it closes both, without an answer.
  press(window, GDK_KEY_Escape);
  ASSERT_TRUE(sees("confirm"));
  click(find("confirm"));
  EXPECT_TRUE(waitFor([&] { return heard() == "nothing"; }));
}

TEST_F(CommonWidgets, ASlipClosesNoDialogThatIsBeingSent) {
  // Filled in while the dialog is being built, so it may be used only after sees() has found the
  // dialog's field.
  El send = nullptr;
  listen(showAppModal<bool>(window, [&](Close<bool>) {
    auto* field = new TextField({.id = "name", .label = "Name"});
    return appModal({.title = "Invite", .content = field->root(), .actions = {send = button("Send", "", [] {})}});
  }));
  ASSERT_TRUE(sees("name"));
  type("name", "Amara");
  // While its button is busy, Escape neither closes the dialog nor asks, though text was typed.
  // When the button is free again, the usual question comes back.
  setBusy(send, true);
  press(window, GDK_KEY_Escape);
  settle();
  EXPECT_FALSE(find("confirm")) << "it is sent whatever the answer is";
  EXPECT_TRUE(find("name"));
  setBusy(send, false);  // it was refused
  press(window, GDK_KEY_Escape);
  EXPECT_TRUE(sees("confirm"));
}

TEST_F(CommonWidgets, ADialogMayKnowBetterWhatWouldBeLost) {
  bool isChanged = false;
  const auto open = [&] {
    listen(showAppModal<bool>(window, [&](Close<bool>) {
      const El search = (new TextField({.id = "search", .label = "Search"}))->root();
      // This condition takes the place of the usual look at the typed text, so the search words
      // alone don't hold the dialog open. It is asked at the time of closing, as it reads the
      // variable by reference.
      return askToDiscardIf(appModal({.title = "Who comes?", .content = search}), [&] { return isChanged; });
    }));
    ASSERT_TRUE(sees("search"));
  };
  open();
  type("search", "am");
  press(window, GDK_KEY_Escape);
  EXPECT_TRUE(waitFor([&] { return heard() == "nothing"; }));
  ASSERT_TRUE(gone("search"));
  open();
  isChanged = true;
  press(window, GDK_KEY_Escape);
  EXPECT_TRUE(sees("confirm"));
}

TEST_F(CommonWidgets, ToastsReplaceEachOtherAndAnOldTimerLeavesTheNewOne) {
  // The first toast would end after 60 ms but is replaced at about 30. Its timer and that of the
  // toast asked for while none may be shown both run out during the later wait, and neither may
  // take the second one away.
  showAppToast(window, "first", 60ms);
  letPass(30ms);
  const El page = Layers::of(window).root().child();
  setToastsAbove(page, kNoToasts);
  showAppToast(window, "never", 1ms);
  setToastsAbove(page, 84);
  showAppToast(window, "second", 2s);
  // Gives an empty text when there is no toast, so that the comparison fails with a message
  // instead of reading a label that isn't there.
  const auto text = [&] { return find("toast") ? gtk_label_get_text(GTK_LABEL(find("toast"))) : ""; };
  letPass(100ms);  // the first one's time is over
  EXPECT_STREQ(text(), "second");
  // Measured from the lower edge of the window, which is 720 high.
  EXPECT_EQ(720 - place(find("toast")).bottom(), 84);
  EXPECT_TRUE(gone("toast"));
}

TEST(AnchoredMenu, GoesWhereThereIsRoom) {
  const Size window{1000, 1000};
  // The gap is 4 and the margin at the window's edges 8. Below, the menu begins at 100 + 40 + 4 =
  // 144. Under an anchor that ends at 896 it would reach 1100, so it goes above, to 312 - 4 - 200
  // = 108. One 700 high fits on neither side: above has 488 and below 448, so it goes above, and
  // -204 is pushed to 8. In line at the right, it begins at 980 - 200 = 780.
  const struct {
    const char* what;
    Rect anchor;
    Size menu;
    bool rtl;
    Rect place;
  } cases[] = {
      {"below, left edges in line", {20, 100, 40, 40}, {200, 200}, false, {20, 144, 200, 200}},
      {"above where it fits only there", {20, 312, 40, 584}, {200, 200}, false, {20, 108, 200, 200}},
      {"the larger side, pushed into the window", {20, 500, 40, 40}, {200, 700}, false, {20, 8, 200, 700}},
      {"right edges in line at the right", {940, 100, 40, 40}, {200, 200}, false, {780, 144, 200, 200}},
      {"the middle, from left to right", {480, 100, 40, 40}, {200, 200}, false, {480, 144, 200, 200}},
      {"the middle, from right to left", {480, 100, 40, 40}, {200, 200}, true, {320, 144, 200, 200}},
      {"never at the edge", {0, 100, 4, 40}, {200, 200}, false, {8, 144, 200, 200}},
  };
  for (const auto& [what, anchor, menu, rtl, place] : cases) {
    const Rect got = placeAnchoredMenu(window, anchor, menu, 4, rtl);
    EXPECT_EQ(got, place) << what << ": " << got.x << "," << got.y;
  }
  // Above are 312 - 4 - 8 = 300 and below only 1000 - 896 - 4 - 8 = 92, so the larger counts.
  EXPECT_EQ(anchoredMenuHeight(window, {0, 312, 40, 584}, 4), 300);
  // Each side has just 78, so the menu may cover its anchor and use the window's height without
  // the two margins: 240 - 16 = 224.
  EXPECT_EQ(anchoredMenuHeight({1000, 240}, {0, 90, 40, 60}, 4), 224);  // too little on both sides
}

TEST_F(CommonWidgets, AMenuReportsTheChoiceAndNothingWhenItIsLeft) {
  std::string chosen;
  gtk_widget_destroy(window);
  const El menuButton = iconButton("more_vert", "More", "", nullptr).id("menu");
  show(row(0, {anchoredMenuButton(
                  menuButton,
                  [] { return std::vector<MenuItem<std::string>>{{"e", "Edit", "edit"}, {"d", "Delete", "delete"}}; },
                  [&](const std::string& value) { chosen += value; })}));
  const auto open = [&] {
    click(find("menu"));
    // The menu takes the keyboard when it is open. Keys pressed sooner would still go to the
    // button.
    return waitFor([&] { return gtk_window_get_focus(GTK_WINDOW(window)) != find("menu"); });
  };
  ASSERT_TRUE(open());
  press(window, GDK_KEY_Down);
  // An entry was marked, but Escape must not choose it. As the callback appends, a choice made
  // here would still show in the final comparison.
  press(window, GDK_KEY_Escape);
  while (gtk_events_pending()) gtk_main_iteration();
  ASSERT_TRUE(open());  // while the first one still fades out
  press(window, GDK_KEY_Down);
  press(window, GDK_KEY_Down);
  press(window, GDK_KEY_Return);
  EXPECT_TRUE(waitFor([&] { return chosen == "d"; })) << chosen;
}

TEST_F(CommonWidgets, ADropdownCallsBackForAnotherValueOnly) {
  gtk_widget_destroy(window);
  std::string calls;
  auto* size =
      new AppDropdown<int>("Size", {{9, "9"}, {16, "16"}}, 9, [&](int value) { calls += std::to_string(value) + " "; });
  show(size->root().size(200, -1));
  const auto choose = [&](const char* label) {
    GtkWidget* field = find("size");
    click(field);
    waitFor([&] { return focusOf(field) != field; });
    gtk_window_set_focus_visible(GTK_WINDOW(window), FALSE);
    // Goes down until the marked entry has the wanted name, with at most four steps, so that a
    // missing entry makes the test fail instead of run for ever.
    for (int i = 0; i < 4 && g_strcmp0(atk_object_get_name(gtk_widget_get_accessible(focusOf(field))), label); ++i) {
      press(window, GDK_KEY_Down);
    }
    press(window, GDK_KEY_Return);
    settle();
  };
  // The id is moved from the whole dropdown to its last part, the field, which choose() has to
  // click and whose loss of focus it waits for.
  gtk_widget_set_name(size->root().as<GtkWidget>(), "whole");
  GList* parts = gtk_container_get_children(size->root().as<GtkContainer>());
  El(GTK_WIDGET(g_list_last(parts)->data)).id("size");
  g_list_free(parts);
  // 9 is already the value, so choosing it closes the menu without a call. Only 16 may appear in
  // the list of calls.
  choose("9");
  choose("16");
  EXPECT_TRUE(waitFor([&] { return calls == "16 "; })) << calls;
  EXPECT_EQ(size->value(), 16);
}

TEST_F(CommonWidgets, ASwitchCallsBackOnlyForTheUser) {
  gtk_widget_destroy(window);
  std::string calls;
  auto* first = new AppSwitch("Sound", false, [&](bool on) { calls += on ? "on " : "off "; });
  auto* off = new AppSwitch("Off", true, nullptr);
  const El tile = appSwitchListTile("Camera", "", false, [&](bool on) { calls += on ? "tile " : "tile-off "; });
  show(column(0, {first->root(), off->root(), tile.id("tile")}));
  click(first->root());
  // Set by the program and not by the user, so the switch goes back without a call: no "off" may
  // follow the "on".
  first->setValue(false);
  // It has no function to call and therefore can't be turned, which the last line of the test
  // confirms.
  click(off->root());
  click(find("tile"));
  EXPECT_EQ(calls, "on tile ");
  click(driver::find(tile, "GtkToggleButton"));  // once, and not once more for the row
  EXPECT_EQ(calls, "on tile tile-off ");
  EXPECT_TRUE(off->value());
}

TEST_F(CommonWidgets, ASettingCanBeClickedAnywhereWhileItWorks) {
  std::string calls;
  auto* setting =
      new SettingsToggleRow("Sound", "When somebody comes", false, [&](bool on) { calls += on ? "on " : "off "; });
  show(column(0, {setting->root()}));
  // The title, the description and the switch itself each turn the setting once. If the row and
  // its switch both reacted to the last click, it would be turned twice.
  click(gtk_test_find_label(window, "Sound"));
  // The label is found by a pattern, in which the star stands for the rest of the text.
  click(gtk_test_find_label(window, "When*"));
  click(driver::find(window, "GtkToggleButton"));
  EXPECT_EQ(calls, "on off on ");
  setting->setEnabled(false);
  click(gtk_test_find_label(window, "Sound"));
  EXPECT_EQ(calls, "on off on ");
}

TEST_F(CommonWidgets, AFingerTurnsASwitchByATapAndNotByASwipe) {
  for (const int count : {40, 8}) {  // a page that scrolls, and one that doesn't
    gtk_widget_destroy(window);
    int turned = 0;
    const El rows = column(0);
    for (int i = 0; i < count; ++i) rows.add(appSwitchListTile("Sound", "", false, [&](bool) { ++turned; }));
    show(scroll(rows));
    // The finger goes 110 pixels up, which is a swipe even where nothing can scroll. Pressed and
    // lifted at the same point, it is a tap and turns one switch.
    swipe(window, {100, 200}, {100, 90}, nextPress());
    EXPECT_EQ(turned, 0) << count;
    swipe(window, {100, 200}, {100, 200}, nextPress());
    EXPECT_EQ(turned, 1) << count;
  }
}

TEST_F(CommonWidgets, AClickBesideAFieldEndsTheTyping) {
  gtk_widget_destroy(window);
  auto* field = new TextField({.id = "field", .label = "Name"});
  auto* area = new TextArea({.id = "area", .height = 80});
  // An event box has a window of its own for events and grows into the free room, so there is
  // something beside the fields to click on.
  const El space = El(gtk_event_box_new()).id("space").expand(true, true);
  show(dismissKeyboardOnTapOutside(column(0, {field->root(), area->root(), space})));
  for (const char* id : {"field", "area"}) {
    click(find(id));
    EXPECT_EQ(gtk_window_get_focus(GTK_WINDOW(window)), find(id)) << id;
    click(find("space"));
    EXPECT_EQ(gtk_window_get_focus(GTK_WINDOW(window)), nullptr) << id;
  }
  field->focus();
  swipe(window, {640, 700}, {640, 696}, nextPress());  // all that we see of one that brings GNOME's keyboard
  EXPECT_EQ(gtk_window_get_focus(GTK_WINDOW(window)), find("field"));
  // Unlike the touch before, this one ends where it began, so it is a tap beside the field and
  // takes the focus away.
  swipe(window, {640, 600}, {640, 600}, nextPress());
  EXPECT_EQ(gtk_window_get_focus(GTK_WINDOW(window)), nullptr);
}

TEST_F(CommonWidgets, ADoubleClickLeavesTheKeyboardToTheFieldThatItOpens) {
  const auto open = [&] {
    const El agenda = gtk_entry_new();
    const El around = fieldFrame(spacer(), agenda).expand(true, true);
    // The form covers the whole window, so a second click at the same place is sure to lie over it
    // once it is drawn.
    const auto place = [](Size window, El) { return Rect{0, 0, window.width, window.height}; };
    Layers::of(window).open({.content = column(0, {El(gtk_entry_new()).id("topic").focus(), agenda, around}),
                             .place = place,
                             .barrier = "dim"});
  };
  for (const char* where : {"page", "form"}) {  // that the second click comes to
    gtk_widget_destroy(window);
    show(dismissKeyboardOnTapOutside(column(0, {button("Schedule", "", open).id("schedule").expand(true, true)})));
    const guint32 time = driver::nextPress();
    click(find("schedule"), {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time);
    // Once the form is drawn, the second press meets the form. Without this wait it still comes to
    // the page below, and both must leave the focus in the first field.
    if (where == std::string("form")) gtk_test_widget_wait_for_draw(window);
    // A press 100 ms after the first, followed by the event that GDK adds for a double click.
    driver::clickNow(find("schedule"), {GDK_BUTTON_PRESS, GDK_2BUTTON_PRESS}, time + 100);
    EXPECT_TRUE(gtk_widget_is_focus(find("topic"))) << where;
  }
}

TEST_F(CommonWidgets, AClickOnAFieldsIconIsMeantForTheField) {
  gtk_widget_destroy(window);
  using Caption = TextFieldOptions::Caption;
  auto* plain = new TextField({.id = "plain", .label = "Search", .icon = "search"});
  auto* floating = new TextField({.id = "floating", .label = "Search", .icon = "search", .caption = Caption::floating});
  show(dismissKeyboardOnTapOutside(column(0, {plain->root(), floating->root()})));
  // The floating one is clicked twice, the second time while it has the focus: the icon is part of
  // the field and must not count as a place beside it, which would end the typing.
  for (const TextField* field : {plain, floating, floating}) {
    click(driver::find(field->box(), "GtkImage"));
    EXPECT_EQ(gtk_window_get_focus(GTK_WINDOW(window)), GTK_WIDGET(field->entry()));
  }
}

TEST_F(CommonWidgets, AnEndedSessionIsToldOnceAndSignsOut) {
  authNotifierProvider()->set({AuthState::Authenticated{}});
  sessionEndedReasonProvider()->set(SessionEndedReason::accountDisabled);
  spawn(showSessionEndedDialog(window));
  // The second call must not open another dialog behind the first: one click on the button has to
  // leave none.
  spawn(showSessionEndedDialog(window));
  ASSERT_TRUE(sees("session-ended-ok"));
  // Neither Escape nor a click outside may close this dialog, as the user is signed out only by
  // confirming it.
  press(window, GDK_KEY_Escape);
  click(find("page"));
  EXPECT_NE(authNotifierProvider()->state().user(), nullptr);  // still there
  click(find("session-ended-ok"));
  EXPECT_TRUE(waitFor([] { return !authNotifierProvider()->state().user(); }));
  ASSERT_TRUE(gone("session-ended-ok"));
}

TEST(Avatar, FindsItsPictureAndKnowsItsKind) {
  // Pictures lie under the server's root, not under the base address, whose last four characters
  // are therefore cut off.
  const std::string base = EnvConfig::current().apiBaseUrl, origin = base.substr(0, base.size() - 4);
  // Spaces are trimmed and a missing slash is added, so the first two cases lead to the same
  // address. A full address stays as it is, and blank text gives none.
  EXPECT_EQ(resolveAvatarUrl(" avatars/7.png "), origin + "/avatars/7.png");
  EXPECT_EQ(resolveAvatarUrl("/avatars/7.png"), origin + "/avatars/7.png");
  EXPECT_EQ(resolveAvatarUrl("https://a.example/7.png"), "https://a.example/7.png");
  EXPECT_EQ(resolveAvatarUrl("  "), "");

  const auto type = [](std::string bytes) { return detectImageContentType({bytes.begin(), bytes.end()}); };
  EXPECT_EQ(type("\x89PNG"), "image/png");
  EXPECT_EQ(type("RIFF....WEBP"), "image/webp");
  // RIFF alone may be another kind of file, so the word WEBP after the four bytes of the size is
  // needed too. Whatever isn't recognised, even nothing at all, is taken for a JPEG.
  EXPECT_EQ(type("RIFF...."), "image/jpeg");
  EXPECT_EQ(type(""), "image/jpeg");
}

}  // namespace
