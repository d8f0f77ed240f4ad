/*
 * Drives GTK widgets with clicks, key presses and the clipboard, and checks what a user would
 * notice: where the keyboard goes, which rows stay, what is drawn. A test typically builds a tree,
 * shows it in the fixture's window, finds widgets by id and waits for what the main loop still has
 * to do. Tests with a dialog share openDialog and its answer, and must first show something with
 * the id "page". Those about composed words replace functions of GTK's input method class for as
 * long as an InputMethod lives.
 */
#include "support/driver.h"
#include "toolkit/widgets/drawn_once.h"
#include "toolkit/widgets/fitting.h"
#include "toolkit/widgets/long_list.h"

using namespace driver;
using namespace ui;

namespace {

// A window of 400 by 300 gives x = 200 - 100 = 100 and y = 150 - 50 = 100.
Rect centred(Size window, El) { return {window.width / 2 - 100, window.height / 2 - 50, 200, 100}; }

struct Widgets : UiTest {
  /// Opens a dialog with two buttons that answer 1 and 2; 0 stands for dismissed.
  void openDialog() {
    auto future = ask<int>(
        find("page"),
        [](Close<int> close) {
          return column(0, {scroll(text("words").id("words")), button("One", "", [close] { close(1); }).id("one"),
                            button("Two", "", [close] { close(2); }).id("two")});
        },
        {.place = centred, .barrier = "dim"});
    // The future and the answer are parameters because those live in the coroutine's frame.
    // Captures would belong to the lambda, which is gone when openDialog returns, while the task
    // still waits.
    auto keep = [](app::Future<std::optional<int>> future, std::optional<int>& answer) -> app::Task<void> {
      answer = (co_await future).value_or(0);
    };
    answer.reset();
    app::spawn(keep(future, answer));
  }
  // Empty until the dialog has ended. openDialog empties it before each question, so that waiting
  // for a 0 cannot be satisfied by the 0 of the dialog before.
  std::optional<int> answer;
};

TEST_F(Widgets, AFieldOfOneLineJoinsTheLinesOfWhatIsPasted) {
  auto* field = new TextField({.value = "<\n>", .maxLength = 10});
  show(field->root());
  std::string told;
  field->onChange([&] { told += field->value(); });
  gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), "\nsé\r\ncret\r\n", -1);
  gtk_editable_set_position(GTK_EDITABLE(field->entry()), 1);
  gtk_editable_paste_clipboard(GTK_EDITABLE(field->entry()));
  ASSERT_TRUE(waitFor([&] { return !told.empty(); }));
  // The line break of the initial value has become a space, those around the pasted text are gone,
  // and the \r\n within it is one space. That makes 1 + 7 + 2 characters, just the maxLength of
  // 10. It is told once, so the paste counts as a single change.
  EXPECT_EQ(told, "<sé cret >");
  // Counted in characters, not bytes: from 1 the caret moves past the seven of "sé cret", though é
  // takes two bytes in UTF-8.
  EXPECT_EQ(gtk_editable_get_position(GTK_EDITABLE(field->entry())), 8);
}

TEST_F(Widgets, AClosingWindowGivesTheKeyboardToNothingThatGoesWithIt) {
  const El opener = button("Open", "", nullptr);
  show(column(0, {opener, button("Page", "", nullptr).id("button")}));
  gtk_widget_grab_focus(find("button"));
  std::ignore = ask<int>(opener, [](auto) { return button("Answer", "", nullptr).id("answer"); },
                         {.place = [](Size, El) { return Rect{0, 0, 100, 50}; }, .barrier = "clear"});
  ASSERT_TRUE(sees("answer"));
  bool isGiven = false;
  const auto given =
      +[](GtkWindow*, GtkWidget* widget, gpointer flag) { *static_cast<bool*>(flag) |= widget != nullptr; };
  // GTK emits set-focus with a null widget when the focus is merely cleared. A real widget here
  // would be one that is about to go with the window.
  g_signal_connect(window, "set-focus", G_CALLBACK(given), &isGiven);
  // The exchange sets window to null before the destruction begins, so nothing can reach the dying
  // window through it.
  gtk_widget_destroy(std::exchange(window, nullptr));
  EXPECT_FALSE(isGiven);
}

TEST_F(Widgets, ADialogCoversThePageKeepsTheKeyboardAndGivesTheFocusBack) {
  int clicks = 0;
  show(column(0, {button("Page", "", [&] { ++clicks; }).id("button")}).id("page"));
  gtk_widget_grab_focus(find("button"));
  openDialog();
  ASSERT_TRUE(sees("two"));
  EXPECT_FALSE(gtk_widget_has_focus(find("button")));  // what one types is not for the page
  press(window, GDK_KEY_Tab);
  EXPECT_TRUE(gtk_widget_has_focus(find("one")));
  press(window, GDK_KEY_Tab);
  EXPECT_TRUE(gtk_widget_has_focus(find("two")));
  press(window, GDK_KEY_Tab);
  EXPECT_TRUE(gtk_widget_has_focus(find("one")));  // round and round
  click(find("words"));                            // inside, though nothing wants the click
  click(find("two"));
  EXPECT_TRUE(waitFor([&] { return answer == 2; }));
  // The answer comes while the dialog is still fading out, so the focus is looked at only when it
  // has gone.
  ASSERT_TRUE(gone("two"));
  EXPECT_TRUE(gtk_widget_has_focus(find("button")));

  openDialog();
  ASSERT_TRUE(sees("two"));
  click(find("button"));  // lies under the barrier: dismisses the dialog instead
  EXPECT_TRUE(waitFor([&] { return answer == 0; }));
  EXPECT_EQ(clicks, 0);
  ASSERT_TRUE(gone("two"));
  openDialog();
  ASSERT_TRUE(sees("two"));
  press(window, GDK_KEY_Escape);
  EXPECT_TRUE(waitFor([&] { return answer == 0; }));
}

TEST_F(Widgets, AFieldThatGetsTheKeyboardBackIsAsItWasLeft) {
  auto* field = new TextField({.id = "topic", .value = "Weekly meeting"});
  show(column(0, {field->root()}).id("page"));
  GtkEditable* const topic = GTK_EDITABLE(field->entry());
  const auto selection = [&] {
    int start = 0, end = 0;
    gtk_editable_get_selection_bounds(topic, &start, &end);
    return std::pair(start, end);
  };
  gtk_widget_grab_focus(find("topic"));
  // A mere caret behind "Weekly", then a selection of "ek".
  for (const auto& [start, end] : {std::pair(6, 6), std::pair(2, 4)}) {
    gtk_editable_select_region(topic, start, end);
    openDialog();
    ASSERT_TRUE(sees("two"));
    press(window, GDK_KEY_Escape);
    ASSERT_TRUE(waitFor([&] { return answer == 0; }));
    ASSERT_TRUE(gtk_widget_is_focus(find("topic")));
    // A GtkEntry that is given the focus selects its whole text by default, which would make this
    // (0, 14), and the next key typed would replace it all.
    EXPECT_EQ(selection(), std::pair(start, end));
  }
  gtk_editable_set_position(topic, 6);
  // Switching the field off takes the keyboard from it without any dialog. Switching it on has to
  // bring back the caret along with the focus.
  El(find("topic")).enabled(false).enabled(true);  // while it was sent
  ASSERT_TRUE(gtk_widget_is_focus(find("topic")));
  EXPECT_EQ(selection(), std::pair(6, 6));
}

/// Who has scrolled on looks at something else by then.
TEST_F(Widgets, NothingScrollsToAFieldThatGetsTheKeyboardBack) {
  auto *field = new TextField({.id = "topic"}), *next = new TextField({.id = "next"});
  // The filler of 2000 makes the page long enough to be scrolled to 900, with both fields far out
  // of sight.
  const El page = scroll(column(0, {field->root(), next->root(), El(column(0)).size(-1, 2000)}));
  show(page.id("page"));
  GtkAdjustment* position = gtk_scrolled_window_get_vadjustment(page.as<GtkScrolledWindow>());
  const auto askSomething = [&] {
    openDialog();
    ASSERT_TRUE(sees("two"));
    click(find("two"));
    ASSERT_TRUE(gone("two"));
  };
  // Two ways to lose the keyboard and get it back: a dialog that is answered, and a page that is
  // switched off and on.
  for (const std::function<void()>& takeKeyboard :
       {std::function<void()>(askSomething), std::function<void()>([&] { page.enabled(false).enabled(true); })}) {
    gtk_widget_grab_focus(find("topic"));
    gtk_adjustment_set_value(position, 900);
    takeKeyboard();
    // A scroll that was only queued would happen here, before the position is checked.
    settle();
    ASSERT_TRUE(gtk_widget_is_focus(find("topic")));
    EXPECT_EQ(gtk_adjustment_get_value(position), 900);
    // Tab is a move of the user's own, so now the page does scroll, from 900 back to the field
    // near its top.
    press(window, GDK_KEY_Tab);
    ASSERT_TRUE(gtk_widget_is_focus(find("next")));
    EXPECT_TRUE(waitFor([&] { return gtk_adjustment_get_value(position) < 100; }));
  }
}

TEST_F(Widgets, WhatWasRefusedIsThereToBeMended) {
  auto* field = new TextField({.id = "topic", .value = "Weekly meetingg"});
  show(column(0, {field->root(), button("Save", "", nullptr).id("save")}));
  gtk_widget_grab_focus(find("save"));
  field->setError("There is one with this name.");
  // This has to leave the text unselected, with the caret behind it: Backspace then takes only the
  // surplus g. With everything selected it would empty the field.
  field->focus();
  press(window, GDK_KEY_BackSpace);
  EXPECT_EQ(field->value(), "Weekly meeting");
}

TEST_F(Widgets, TabPassesTheButtonsInAFieldAndItsContextMenuHasThem) {
  auto* field = new TextField({.id = "password", .password = true, .showPassword = "Show", .hidePassword = "Hide"});
  show(column(0, {field->root(), (new TextField({.id = "next"}))->root()}));
  gtk_widget_grab_focus(find("password"));
  press(window, GDK_KEY_Tab);
  // The button that shows the password is passed over. From here the next Tab wraps round to the
  // first field, as there are only two stops.
  ASSERT_TRUE(gtk_widget_is_focus(find("next")));
  press(window, GDK_KEY_Tab);
  ASSERT_TRUE(gtk_widget_is_focus(find("password")));
  const auto menu = [&] {
    // The list belongs to GTK and is not freed here. A closed menu may still be attached, so only
    // a mapped one counts as open.
    GList* const open = gtk_menu_get_for_attach_widget(find("password"));
    return open && gtk_widget_get_mapped(GTK_WIDGET(open->data)) ? GTK_WIDGET(open->data) : nullptr;
  };
  const auto said = [&] { return atk_object_get_description(gtk_widget_get_accessible(find("password"))); };
  // The first round makes the password readable and the second hides it again. The description
  // offers what the menu would do next, so it is checked before the menu is used.
  for (const bool isReadable : {true, false}) {
    EXPECT_STREQ(said(), isReadable ? "Shift+F10: Show" : "Shift+F10: Hide");
    gboolean isHandled = FALSE;
    g_signal_emit_by_name(find("password"), "popup-menu", &isHandled);  // Shift+F10, or the menu key
    ASSERT_TRUE(waitFor([&] { return menu() != nullptr; }));
    press(menu(), GDK_KEY_Up);  // from the first line to the last
    press(menu(), GDK_KEY_Return);
    EXPECT_EQ(gtk_entry_get_visibility(field->entry()), isReadable);
    ASSERT_TRUE(waitFor([&] { return menu() == nullptr; }));
  }
}

TEST_F(Widgets, ScreenReadersHearOnlyWhatIsNew) {
  auto* field = new TextField({.id = "password", .password = true, .showPassword = "Show", .hidePassword = "Hide"});
  show(column(0, {field->root(), iconButton("add", "Add", "", nullptr).id("add")}));
  int told = 0;
  const auto count = +[](AtkObject*, AtkPropertyValues*, int* times) { ++*times; };
  AtkObject* const spoken = gtk_widget_get_accessible(find("password"));
  g_signal_connect(spoken, "property-change", G_CALLBACK(count), &told);
  // Typing changes neither the name nor the description of the field, so a screen reader must not
  // be told of a property again with each letter.
  for (const char* typed : {"a", "ab"}) type("password", typed);
  EXPECT_EQ(told, 0);
  field->setError("Too short");
  EXPECT_EQ(told, 1);
  // told is a local variable, so the handler is disconnected before a later signal, such as one
  // while the window goes, could write to it.
  g_signal_handlers_disconnect_by_data(spoken, &told);

  AtkObject* const button = gtk_widget_get_accessible(find("add"));
  EXPECT_STREQ(atk_object_get_description(button), "") << "its tooltip is its name";
  const auto note = +[](AtkObject*, const char*, gboolean, int* times) { ++*times; };
  g_signal_connect(button, "state-change", G_CALLBACK(note), &told);
  for (const bool isOn : {true, true, false, false}) setChecked(find("add"), isOn);
  // told goes on from the 1 of the error. Of the four calls only the first true and the first
  // false change anything: 1 + 2 = 3.
  EXPECT_EQ(told, 3);
  g_signal_handlers_disconnect_by_data(button, &told);
}

/// Composes a word of all letters, and ends it when the field loses the keyboard. As Fcitx does, it may commit the word
/// only a moment later. Chinese ones drop it.
class InputMethod {
 public:
  enum Way { commitsAtOnce, commitsLater, drops };
  // Overwrites functions in the class structure of GtkIMMulticontext, which all its contexts in
  // the process share, including those that exist already. Two of these objects must not overlap,
  // as they would share the word and the way too.
  explicit InputMethod(Way way) {
    way_ = way;
    // A pressed letter from a to z joins the word and is swallowed by TRUE. Releases and other
    // keys return FALSE, so that the field handles them itself.
    type_->filter_keypress = +[](GtkIMContext* field, GdkEventKey* key) -> gboolean {
      if (key->type != GDK_KEY_PRESS || key->keyval < GDK_KEY_a || key->keyval > GDK_KEY_z) return FALSE;
      word_ += char(key->keyval);
      g_signal_emit_by_name(field, "preedit-changed");
      return TRUE;
    };
    // The caller frees the word and the attributes, hence the copy and the new list. Null for
    // looks or caret means that it does not want them.
    type_->get_preedit_string = +[](GtkIMContext*, char** word, PangoAttrList** looks, int* caret) {
      *word = g_strdup(word_.c_str());
      if (looks) *looks = pango_attr_list_new();
      if (caret) *caret = int(word_.size());
    };
    type_->focus_out = +[](GtkIMContext* field) {
      // The word is emptied before the signal, so that whoever asks for the preedit in answer to
      // it finds none, and losing the focus again commits nothing twice.
      const std::string word = std::exchange(word_, "");
      g_signal_emit_by_name(field, "preedit-changed");
      if (word.empty() || way_ == drops) return;
      way_ == commitsAtOnce ? g_signal_emit_by_name(field, "commit", word.c_str())
                            : app::spawn(commitLater(field, word));
    };
  }
  // Puts back the whole class structure, so that contexts behave as before in the tests that
  // follow.
  ~InputMethod() { *type_ = before_; }

 private:
  static app::Task<void> commitLater(GtkIMContext* field, std::string word) {
    // The parameter lives in the coroutine's frame, so its address stays valid across the wait,
    // and GObject sets it to null if the context is destroyed meanwhile.
    auto* const place = reinterpret_cast<gpointer*>(&field);
    g_object_add_weak_pointer(G_OBJECT(field), place);  // it goes with the text field
    co_await app::sleepFor(10ms);
    if (!field) co_return;
    // The frame goes when this task ends. If the context lives longer, GObject would otherwise
    // write null into freed memory.
    g_object_remove_weak_pointer(G_OBJECT(field), place);
    g_signal_emit_by_name(field, "commit", word.c_str());
  }
  // Static, as is way_, because the replaced functions are plain C callbacks without captures and
  // have no object to ask.
  static inline std::string word_;
  static inline Way way_;
  GtkIMContextClass* const type_ = GTK_IM_CONTEXT_CLASS(g_type_class_ref(GTK_TYPE_IM_MULTICONTEXT));
  // Members are initialised in the order of declaration, so type_ is ready to be copied from, and
  // the copy is made before the constructor's body changes the class.
  const GtkIMContextClass before_ = *type_;
};
constexpr auto kInputMethods = {InputMethod::commitsAtOnce, InputMethod::commitsLater, InputMethod::drops};

TEST_F(Widgets, APressFindsAlsoTheWordThatIsStillBeingComposed) {
  for (const auto way : kInputMethods) {
    const InputMethod method(way);
    auto* field = new TextField({.id = "field"});
    auto* area = new TextArea({.id = "area", .hint = "Message"});
    std::vector<std::string> sent;
    const auto send = [&] { sent.push_back(field->value() + ", " + area->value()); };
    show(column(
        0, {field->root(), area->root(), button("Send", "", send).id("send"), button("Mute", "", nullptr).id("mute")}));
    // A press on this button leaves the word being composed, unlike one on Send.
    leavesWord(find("mute"));
    GtkWidget* const hint = gtk_test_find_label(window, "Message");
    for (const char* id : {"field", "area"}) {
      gtk_widget_grab_focus(find(id));
      // The next round takes the focus from this widget and so calls the handler once more, when
      // this variable is out of scope. The shared pointer keeps the flag alive for that.
      const auto isLeft = std::make_shared<bool>(false);  // forms and menus would act on that
      on(find(id), "notify::has-focus", [isLeft] { *isLeft = true; });
      press(window, GDK_KEY_h);
      // In the area the letter hides the hint although it is only being composed and the value is
      // still empty. Composing in the field leaves the hint alone.
      EXPECT_EQ(gtk_widget_get_visible(hint), id == std::string("field"));
      click(find("mute"));
      // The h is in neither value yet. In the second round there is only the "hio" that the field
      // got in the first.
      EXPECT_EQ(field->value() + area->value(), id == std::string("field") ? "" : "hio");  // still being composed
      // Each press of Send ends a word: "hi" at first, then "o", which joins it to "hio".
      for (const guint letter : {GDK_KEY_i, GDK_KEY_o}) {
        press(window, letter);
        sent.clear();
        clickNow(find("send"));
        // With a word that is committed at once, the press acts within the click. Otherwise it is
        // held back until the word is there or is known to be dropped.
        EXPECT_EQ(sent.size(), way == InputMethod::commitsAtOnce);  // which nobody has to wait for
        if (sent.empty()) clickNow(find("send"));                   // a double click
        EXPECT_TRUE(waitFor([&] { return !sent.empty(); }));
      }
      EXPECT_FALSE(*isLeft);
    }
    // Longer than the 10ms of a late commit, so that a second sending by the double click, or a
    // word entered twice, would show by now.
    letPass(100ms);
    EXPECT_EQ(sent, std::vector<std::string>{"hio, hio"});
    EXPECT_EQ(area->value(), "hio");
  }
}

/// As the page of a meeting that ends.
TEST_F(Widgets, WhatGoesWhileAWordEndsTakesNothingElseAlong) {
  for (const auto way : {InputMethod::commitsLater, InputMethod::drops}) {
    for (const char* gone : {"field", "notice"}) {
      const InputMethod method(way);
      auto* field = new TextField({.id = "field"});
      int saved = 0;
      show(column(0, {field->root(), button("Save", "", [&] { ++saved; }).id("save"),
                      button("Notice", "", nullptr).id("notice")}));
      gtk_widget_grab_focus(find("field"));
      press(window, GDK_KEY_h);
      // Notice is pressed before Save, so in its round the widget that goes is itself one that was
      // pressed while the word was ending.
      click(find("notice"));
      clickNow(find("save"));  // before the word is there
      EXPECT_EQ(saved, 0);
      // Save must still act, and just once, whether the field whose word it waits for goes or a
      // button that has nothing to do with it.
      gtk_widget_destroy(gone == std::string("field") ? field->root() : El(find(gone)));
      EXPECT_TRUE(waitFor([&] { return saved == 1; }));
      // The letter is kept even where the input method drops it and commits nothing.
      if (find("field")) EXPECT_EQ(field->value(), "h");
    }
  }
}

/// As the people who fit the name that is typed.
TEST_F(Widgets, APressCountsOnARowThatNoLongerFitsTheWordItEnds) {
  const std::vector<std::string> people{"Ann", "Ben"};
  for (const auto way : kInputMethods) {
    const InputMethod method(way);
    for (const bool isLong : {false, true}) {
      auto* field = new TextField({.id = "field"});
      auto* longList = new LongList;
      const El shortList = column(0);
      std::string chosen;
      const auto refresh = [&] {
        std::vector<std::string> found;
        for (const auto& one : people)
          if (one.starts_with(field->value())) found.push_back(one);
        const auto row = [&](const std::string& one) {
          // The name is captured by value, since found is gone after the refresh while the button
          // may be pressed much later.
          return button(one, "", [&chosen, one] { chosen += one; }).id(one.c_str());
        };
        isLong ? showItems(*longList, found, std::identity(), row) : showItems(shortList, found, std::identity(), row);
        (isLong ? longList->root() : shortList).enabled(!found.empty());  // as a menu that closes
      };
      field->onChange(refresh);
      show(column(0, {field->root(), shortList, scroll(longList->root())}));
      // Setting up tells of no change, so the list is filled by hand. Every name starts with the
      // empty value, so both people are in it.
      refresh();
      ASSERT_TRUE(sees("Ben"));
      gtk_widget_grab_focus(find("field"));
      // No name starts with x. When the press on Ben ends the word, the refresh takes his row away
      // and switches the list off, yet the press must still choose him, and only once.
      press(window, GDK_KEY_x);
      click(find("Ben"));
      EXPECT_TRUE(waitFor([&] { return !chosen.empty(); }));
      EXPECT_TRUE(gone("Ben"));
      EXPECT_EQ(chosen, "Ben");
      EXPECT_EQ(field->value(), "x");
    }
  }
}

TEST_F(Widgets, AnActionThatReturnsATaskRunsOneAtATime) {
  struct Page : Component {
    Page(int& sent, app::Completer<void>& answer) : sent(sent), answer(answer) {
      setRoot(button("Send", "", [this] { return send(); }).id("send"));
    }
    app::Task<void> send() {
      ++sent;
      co_await answer.future();
      ++sent;
    }
    int& sent;
    app::Completer<void>& answer;
  };
  int sent = 0;
  app::Completer<void> answer;
  show(make<Page>(sent, answer));
  click(find("send"));
  // The first task still waits for the answer, so this click must not start a second one.
  click(find("send"));
  EXPECT_EQ(sent, 1);
  answer.complete();
  EXPECT_TRUE(waitFor([&] { return sent == 2; }));
  // The page holds a reference to this variable, so the next run waits on the new completer and
  // not on the one already completed.
  answer = {};
  click(find("send"));
  EXPECT_EQ(sent, 3);
  // The window takes the page along while its task waits. Were the task resumed by the answer, it
  // would count to 4 through a page that is gone.
  gtk_widget_destroy(std::exchange(window, nullptr));
  answer.complete();
  letPass(40ms);
  EXPECT_EQ(sent, 3);  // ended with the page
}

TEST_F(Widgets, WhatRestsForAWhileGetsTheKeyboardBack) {
  const El part = column(0, {button("Send", "", [] {}).id("send"), button("Other", "", [] {}).id("other")});
  show(row(0, {part, button("Outside", "", [] {}).id("outside")}));
  const auto focus = [&] { return gtk_window_get_focus(GTK_WINDOW(window)); };
  gtk_widget_grab_focus(find("other"));
  part.enabled(false);
  EXPECT_NE(focus(), find("other"));
  part.enabled(true);
  // The button that had the keyboard gets it back, not simply the first one in the part.
  EXPECT_EQ(focus(), find("other"));
  part.enabled(false);
  gtk_widget_grab_focus(find("outside"));  // the user has gone on
  part.enabled(true);
  EXPECT_EQ(focus(), find("outside"));
}

/// As "New messages" or the cross of a notice: who was typing types on.
TEST_F(Widgets, AButtonThatGoesByItsPressGivesTheKeyboardBack) {
  const std::pair<const char*, std::function<void(El notice)>> ways[] = {
      {"hidden", [](El notice) { notice.visible(false); }},
      {"removed", [](El notice) { gtk_widget_destroy(notice); }},
      {"removed after it has rested", [](El notice) { gtk_widget_destroy(notice.enabled(false)); }},
      {"removed after a question",
       [&](El notice) {
         openDialog();
         ASSERT_TRUE(sees("two"));
         click(find("two"));
         ASSERT_TRUE(gone("two"));
         gtk_widget_destroy(notice);
       }},
  };
  for (const auto& [how, end] : ways) {
    const El notice = row(0);
    auto* field = new TextField({.id = "field"});
    bool isClosed = false;
    // The press is only noted here, and the notice is ended afterwards, so each way runs outside
    // the button's own handler.
    notice.add(button("Close", "", [&] { isClosed = true; }).id("close"));
    show(column(0, {field->root(), notice}).id("page"));
    gtk_widget_grab_focus(find("field"));
    click(find("close"));
    ASSERT_TRUE(isClosed);
    // The click has moved the keyboard from the field to Close. Whichever way that button goes,
    // the field that had it before must get it back.
    end(notice);
    EXPECT_TRUE(waitFor([&] { return gtk_widget_is_focus(find("field")); })) << how;
  }
}

/// Else Escape would be told nobody.
TEST_F(Widgets, WithoutSomebodyBeforeTheKeyboardStaysWhereTheButtonWas) {
  const El row = button("Remove", "", nullptr).id("remove"), list = column(0, {row}).id("list");
  show(column(0, {list}));
  click(find("remove"));
  // Nothing had the keyboard before this button, so the column that held it has to take it.
  gtk_widget_destroy(row);
  EXPECT_TRUE(waitFor([&] { return focusOf(list) == list; }));
}

TEST_F(Widgets, AHiddenPartStaysHiddenUntilItIsShownWhole) {
  // Hidden before the window is shown: showing the page must not reveal it, and a single
  // visible(true) must bring its contents along.
  const El part = column(0, {text("inside").id("inside")}).visible(false);
  show(column(0, {part}));
  EXPECT_FALSE(find("inside"));
  part.visible(true);
  EXPECT_TRUE(sees("inside"));
}

TEST_F(Widgets, SayWhetherTheyAreOnWhateverAClickDoes) {
  const El camera = button("Camera", "", [] {});
  // The button is put into no window, so its floating reference is turned into one of this test's
  // own, which the last line gives back.
  g_object_ref_sink(camera.as<GObject>());
  const auto isOn = [&] {
    AtkStateSet* states = atk_object_ref_state_set(gtk_widget_get_accessible(camera));
    const bool on = atk_state_set_contains_state(states, ATK_STATE_CHECKED);
    g_object_unref(states);
    return on;
  };
  setChecked(camera, true);
  // Whether it is on follows setChecked alone: a click must not flip it.
  gtk_button_clicked(camera.as<GtkButton>());
  EXPECT_TRUE(isOn());
  setChecked(camera, false);
  EXPECT_FALSE(isOn());
  g_object_unref(camera.as<GObject>());
}

TEST_F(Widgets, AListKeepsTheRowsOfItemsThatStay) {
  struct Person {
    int id;
    std::string name;
    // Lets a change be noticed in an item that keeps its id, as when 2 goes from "b" to "B".
    bool operator==(const Person&) const = default;
  };
  int built = 0;
  const El list = column(0).id("page");
  const auto showAll = [&](const std::vector<Person>& people) {
    showItems(list, people, &Person::id, [&](const Person& person) {
      ++built;
      return button(person.name, "", [] {}).id(person.name.c_str());
    });
    std::string names;
    gtk_container_foreach(
        list.as<GtkContainer>(),
        [](GtkWidget* row, gpointer names) { *static_cast<std::string*>(names) += gtk_widget_get_name(row); }, &names);
    return names;
  };
  show(list);
  EXPECT_EQ(showAll({{1, "a"}, {2, "b"}, {3, "c"}}), "abc");
  gtk_widget_grab_focus(find("b"));
  GtkWidget* kept = find("c");
  EXPECT_EQ(showAll({{3, "c"}, {2, "B"}, {4, "d"}}), "cBd");
  // Three rows at first, then one for the renamed B and one for the new d: 3 + 2. The row of c has
  // moved but is the same widget, as the next check shows.
  EXPECT_EQ(built, 5);
  EXPECT_EQ(find("c"), kept);
  EXPECT_TRUE(waitFor([&] { return gtk_widget_has_focus(find("B")); }));  // it took b's place
  EXPECT_EQ(showAll({}), "");
}

TEST_F(Widgets, APageGoesWholeThoughTheKeyboardWasThere) {
  struct Page : Component {
    // Sets the caller's flag and keeps a reference to it, which the destructor clears. The flag
    // thus tells whether the page object still exists.
    explicit Page(bool& flag) : lives(flag = true) {
      setRoot(column(0, {button("Button", "", [] {}).id("button")}));
    }
    ~Page() override { lives = false; }
    bool& lives;
  };
  bool lives = false;
  const El page = make<Page>(lives), place = column(0, {page});
  show(place.id("page"));
  giveKeyboard(page);
  openDialog();
  ASSERT_TRUE(sees("two"));
  click(find("two"));
  ASSERT_TRUE(waitFor([&] { return answer == 2; }));
  ASSERT_TRUE(find("two"));  // still fades out while the page goes
  // The dialog has yet to give the keyboard back to the page. Remembering that must not keep the
  // page alive.
  place.clear();
  EXPECT_FALSE(lives);

  place.add(make<Page>(lives));
  gtk_widget_show_all(place);
  gtk_widget_grab_focus(find("button"));
  // The same for a button that had the keyboard when it was switched off and would get it back
  // when switched on.
  El(find("button")).enabled(false);
  place.clear();
  EXPECT_FALSE(lives);
}

TEST_F(Widgets, ALimitedWidthFollowsTheTextSize) {
  const auto setTextSize = [](double factor) {
    // The setting counts in 1024ths of a dot per inch, which is PANGO_SCALE. Factor 1 is 96 dpi
    // and 1.5 is 144, so the limit of 100 grows to 150.
    g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", int(96 * PANGO_SCALE * factor), nullptr);
  };
  show(limitWidth(100, text("words").id("words")));
  const auto width = [&] { return gtk_widget_get_allocated_width(find("words")); };
  EXPECT_TRUE(waitFor([&] { return width() == 100; })) << width();
  setTextSize(1.5);
  EXPECT_TRUE(waitFor([&] { return width() == 150; })) << width();
  // The settings belong to the whole process, so this also restores the size for other tests.
  setTextSize(1);
  EXPECT_TRUE(waitFor([&] { return width() == 100; })) << width();
}

TEST_F(Widgets, AFlowBreaksLinesAndMirrorsThem) {
  const El parts = flow(10);
  for (const char* id : {"one", "two", "three"}) parts.add(El(gtk_label_new("")).id(id).size(100, 20));
  show(column(0, {parts.id("page")}), {250, 300});
  const auto at = [&](const char* id) {
    GtkAllocation place;
    gtk_widget_get_allocation(find(id), &place);
    return Rect{place.x, place.y, place.width, place.height};
  };
  // Two parts and the gap take 100 + 10 + 100 = 210 of the 250. A third would need 320, so it
  // starts a new line at 20 + 10 = 30.
  EXPECT_EQ(at("two"), (Rect{110, 0, 100, 20}));
  EXPECT_EQ(at("three"), (Rect{0, 30, 100, 20}));
  gtk_widget_set_direction(find("page"), GTK_TEXT_DIR_RTL);
  gtk_widget_queue_resize(find("page"));
  // Mirrored, a line starts at the right edge: the first part is at 250 - 100 = 150 and the second
  // at 150 - 10 - 100 = 40.
  EXPECT_TRUE(waitFor([&] { return at("two").x == 40; })) << at("two").x;
  EXPECT_EQ(at("three").x, 150);
}

TEST_F(Widgets, WhatIsDrawnOnceFollowsItsChangesAndLetsClicksThrough) {
  int below = 0, above = 0;
  const El words = text("before"), content = row(4, {words, button("Above", "", [&] { ++above; }).id("above")});
  const El once = drawnOnce(content).align(kStart, kStart);
  // The big button fills the page beneath the picture, so a click that the picture lets through is
  // counted in below.
  const El page = (new Custom)->root().add({button("", "", [&] { ++below; }).align(kFill, kFill), once});
  show(page);
  const auto pixels = [](El widget) {
    cairo_surface_t* picture = driver::picture(widget);
    const unsigned char* data = cairo_image_surface_get_data(picture);
    // Copied because the bytes belong to the surface, which is destroyed next.
    const std::vector<int> all(
        data, data + cairo_image_surface_get_stride(picture) * cairo_image_surface_get_height(picture));
    cairo_surface_destroy(picture);
    return all;
  };
  const auto differ = [](const std::vector<int>& one, const std::vector<int>& other) {
    constexpr int kRounding = 8;
    // Bytes that differ by up to 8 count as equal, so slight differences in blending do not look
    // like a change.
    return !std::ranges::equal(one, other, [](int a, int b) { return std::abs(a - b) <= kRounding; });
  };
  // The act has to alter the picture, and the result has to match the content drawn directly. The
  // first check alone would accept a wrong picture, the second alone an act without effect.
  const auto change = [&](auto&& act) {
    const auto before = pixels(once);
    act();
    settle();
    const auto now = pixels(once);
    EXPECT_TRUE(differ(now, before));
    EXPECT_FALSE(differ(now, pixels(content)));  // which is drawn anew each time
  };
  change([&] { words.text("behind"); });
  change([&] { El(find("above")).enabled(false); });
  // The words change while the page is hidden, so the picture must not come back as it was before.
  change([&] {
    page.visible(false);
    words.text("hidden");
    page.visible(true);
  });
  El(find("above")).enabled(true);
  // Plain words want no click, so it reaches the big button beneath, while the button within the
  // picture takes its own.
  click(words);
  click(find("above"));
  EXPECT_EQ(std::pair(below, above), std::pair(1, 1));
}

}  // namespace
