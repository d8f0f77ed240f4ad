/*
 * Shows the tabs of a chat, makes other people write to it, and checks that a press just after the
 * tabs have changed places chooses nobody, while the same press a second later does.
 */
#include "ui/widgets/room/chat/conversation_tabs.h"

#include "look/chat.h"
#include "support/driver.h"

using namespace app;

namespace {

struct ConversationTabsTest : driver::UiTest {
  void hears(const char* who) {
    ChatState chat = shownChat()->state();
    ChatMessageModel said = *chat.messages.back();
    // Counts on from the last message, or from 101 if that has no id.
    said.id = said.id.value_or(100) + 1;
    said.senderChatId = who;
    said.recipientChatId = chat.myChatId;
    chat.messages.push_back(std::make_shared<const ChatMessageModel>(said));
    shownChat()->set(chat);
  }
};

TEST_F(ConversationTabsTest, APressIsNotForWhoHasJustMovedUnderThePointer) {
  show(withChat(longChat(3), [] { return ui::make<ConversationTabs>("standup", nullptr); }), {400, 200});
  for (const char* who : {"u:2", "g:3"}) hears(who);
  letPass(std::chrono::seconds(1));
  hears("u:2");  // and stands where "g:3" was
  driver::click(find("u:2"));
  EXPECT_EQ(shownChat()->state().activePeer, "");
  letPass(std::chrono::seconds(1));
  driver::click(find("u:2"));
  EXPECT_EQ(shownChat()->state().activePeer, "u:2");
}

}  // namespace
