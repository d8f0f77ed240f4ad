#include "ui/widgets/room/chat/chat_field.h"

#include "providers/chat/mentions.h"
#include "support/driver.h"

namespace app {
namespace {

struct ChatFieldTest : driver::UiTest {
  ChatFieldTest() {
    field = new ChatField({.write = [this](std::string text) { written = std::move(text); },
                           .submit = [this] { ++sent; },
                           .paste = [](auto&&) {},
                           .caretMoved = [] {},
                           .isChoosing = [] { return false; },
                           .choose = [](guint) { return false; }});
    show(field->root());
    field->focus();
  }
  void key(GdkEventType type, guint keyval, GdkModifierType state = {}) {
    driver::send(type, gtk_widget_get_window(window), [&](GdkEvent* event) {
      event->key.keyval = keyval;
      event->key.state = state;
    });
  }
  void signal(const char* name) { g_signal_emit_by_name(field->view(), name); }

  ChatField* field;
  std::string written;
  int sent = 0;
};

TEST_F(ChatFieldTest, SendsOnceHoweverLongEnterIsHeld) {
  for (int i = 0; i < 3; ++i) key(GDK_KEY_PRESS, GDK_KEY_Return);
  key(GDK_KEY_RELEASE, GDK_KEY_Return);
  EXPECT_EQ(sent, 1);
  EXPECT_EQ(written, "");
  key(GDK_KEY_PRESS, GDK_KEY_KP_Enter);
  key(GDK_KEY_RELEASE, GDK_KEY_KP_Enter);
  EXPECT_EQ(sent, 2);
  for (const auto modifier : {GDK_SHIFT_MASK, GDK_MOD1_MASK, GDK_CONTROL_MASK, GDK_SUPER_MASK}) {
    key(GDK_KEY_PRESS, GDK_KEY_Return, modifier);
    key(GDK_KEY_RELEASE, GDK_KEY_Return, modifier);
  }
  EXPECT_EQ(sent, 2);
  EXPECT_EQ(written, "\n\n\n\n");
}

TEST_F(ChatFieldTest, ShowsItsFirstLineWhileItGrows) {
  g_object_set(gtk_settings_get_default(), "gtk-enable-animations", TRUE, nullptr);
  resize({360, 600});
  const auto view = GTK_SCROLLABLE(field->view());
  const auto height = [&] { return gtk_widget_get_allocated_height(GTK_WIDGET(view)); };
  const auto down = [&] { return gtk_adjustment_get_value(gtk_scrollable_get_vadjustment(view)); };
  const int before = height();
  for (int word = 0; word < 18; ++word) field->insert("pinned "), driver::settle();
  EXPECT_GT(height(), before);
  EXPECT_EQ(down(), 0);
  field->insert("1\n2\n3\n4\n5\n6\n7");
  EXPECT_TRUE(waitFor([&] { return down() > 50; })) << "the caret is out of sight";
  g_object_set(gtk_settings_get_default(), "gtk-enable-animations", FALSE, nullptr);
}

TEST_F(ChatFieldTest, KeepsAMentionOfALongName) {
  const std::string text = mentionMarkup(std::string(100, 'n'), "u:1") + std::string(100, 'x');
  field->show(text);
  field->insert("!");
  EXPECT_EQ(written, text + "!");
}

TEST_F(ChatFieldTest, KeepsAMentionWhileItIsWhole) {
  const std::string ann = mentionMarkup("Ann", "u:1");
  field->show("Ask " + ann);
  field->insert("!");
  EXPECT_EQ(written, "Ask " + ann + "!") << "what follows is none of it";

  g_signal_emit_by_name(field->view(), "select-all", TRUE);
  signal("cut-clipboard");
  EXPECT_EQ(written, "");
  signal("paste-clipboard");
  EXPECT_TRUE(waitFor([&] { return written == "Ask " + ann + "!"; })) << written;

  for (int i = 0; i < 2; ++i) signal("backspace");
  EXPECT_EQ(written, "Ask @An");
  field->insert("n");
  EXPECT_EQ(written, "Ask @Ann");
}

}  // namespace
}  // namespace app
