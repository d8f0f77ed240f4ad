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
