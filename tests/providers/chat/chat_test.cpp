/*
 * Lets several people chat through one practice server and checks that they read the same after
 * losses, edits, deletions, private messages and files. A test acts through someone's ChatNotifier
 * and then waits with comesToRead until the lists agree; later steps rely on that, because a
 * message gets its id from the server. cutOffAnna takes her channel away for a while, so that
 * things happen without her. At the end the chats have to go before releaseKept, which clears what
 * they leave behind.
 */
#include <fstream>

#include "providers/chat/chat_member.h"
#include "support/temp_folder.h"

namespace app {
namespace {

using namespace std::chrono_literals;
using Lines = std::vector<std::string>;

class ChatOfMeeting : public testing::Test {
 protected:
  void SetUp() override { ASSERT_TRUE(anna.isReady() && ben.isReady()); }
  ~ChatOfMeeting() override {
    anna.chat = ben.chat = nullptr;  // they leave something behind
    releaseKept();
  }
  /// She has no channel, and gets none for so long.
  void cutOffAnna(double seconds) {
    // The loss has to be noticed before the test goes on, or what she says next could still go
    // out. With 0 seconds she may connect again at once, which also ends a longer cut.
    server.act("realtime/drop", {{"user", "anna"}, {"seconds", seconds}});
    ASSERT_TRUE(waitFor([&] { return !anna.channel->state().isConnected(); }));
  }

  PracticeServer server;
  ChatMember anna{server, "anna"}, ben{server, "ben"};
};

TEST_F(ChatOfMeeting, IsTheSameForAllAfterALoss) {
  ben.say("one"), ben.say("two"), ben.say("three");
  ASSERT_TRUE(anna.comesToRead({"one", "two", "three"}));
  // Set before the loss, to see at the end that neither the reconnection nor Ben's edit of this
  // message removes the bookmark.
  ASSERT_TRUE(await(anna.chat->toggleBookmark(*anna.find("one")->id, true)));
  ASSERT_TRUE(ben.comesToRead({"one", "two", "three"}));

  cutOffAnna(2);
  anna.say("from afar"), anna.say("and more");
  EXPECT_EQ(anna.reads(), (Lines{"one", "two", "three", "(sending) from afar", "(sending) and more"}));
  // New messages and edits wait for the channel, but a deletion is refused while there is none.
  EXPECT_FALSE(anna.chat->deleteMessage(*anna.find("one")->id));
  ben.say("meanwhile");
  ben.chat->startEdit(ben.find("one"));
  ben.chat->write("ONE");
  ASSERT_TRUE(ben.chat->submit());
  ASSERT_TRUE(ben.chat->deleteMessage(*ben.find("two")->id));

  // Anna wrote her two messages before "meanwhile", yet they stand after it: what counts is when
  // they reached the server.
  const Lines all{"ONE", "(deleted)", "three", "meanwhile", "from afar", "and more"};
  EXPECT_TRUE(anna.comesToRead(all));
  EXPECT_TRUE(ben.comesToRead(all));
  letPass(300ms);  // nothing comes a second time
  EXPECT_EQ(anna.reads(), all);
  EXPECT_EQ(ben.reads(), all);
  EXPECT_TRUE(anna.find("ONE")->bookmarked);
  // The three are Ben's first messages. "meanwhile" came during the loss and isn't counted.
  EXPECT_EQ(anna.chat->state().unreadCount(), 3) << "what was missed raises no badge";
}

TEST_F(ChatOfMeeting, SendsAgainWhatADyingConnectionLost) {
  anna.say("first"), anna.say("second");
  ASSERT_TRUE(anna.comesToRead({"first", "second"}));
  // The channel still looks connected, so the message, the edit and even the deletion are accepted
  // although none of them arrives. Once the drop below reveals the loss, all three have to be sent
  // again.
  server.act("realtime/silence", {{"seconds", 0.5}});  // it seems to be there, and nothing arrives
  anna.say("third");
  anna.chat->startEdit(anna.find("first"));
  anna.chat->write("FIRST");
  EXPECT_TRUE(anna.chat->submit());
  EXPECT_TRUE(anna.chat->deleteMessage(*anna.find("second")->id));
  cutOffAnna(0);
  for (ChatMember* each : {&anna, &ben}) EXPECT_TRUE(each->comesToRead({"FIRST", "(deleted)", "third"}));
}

TEST_F(ChatOfMeeting, ShowsAnEditAtOnceAndBringsItThroughALoss) {
  const auto edit = [](ChatMember& writer, const char* more) {
    const ChatState& chat = writer.chat->state();
    // Starts from the text as shown, with any edit still on its way. So the second call builds on
    // the first: "one", then "one, more", then "one, more and more".
    writer.chat->startEdit(chat.shown(writer.find("one")));
    writer.chat->write(chat.draft().editedText + more);
    EXPECT_TRUE(writer.chat->submit());
  };
  anna.say("one"), anna.say("two");
  ChatMember elsewhere(server, "anna");
  ASSERT_TRUE(anna.comesToRead({"one", "two"}) && elsewhere.comesToRead({"one", "two"}));
  anna.channel->disconnect();
  edit(anna, ", more"), edit(anna, " and more");
  EXPECT_EQ(anna.reads(), (Lines{"(sending) one, more and more", "two"}));
  // The server now holds the text of Anna's first edit without her knowing. Her latest text still
  // has to get through when she is back.
  edit(elsewhere, ", more");  // as if the first had arrived, and nobody had heard of it
  ASSERT_TRUE(ben.comesToRead({"one, more", "two"}));
  anna.channel->connect();
  for (ChatMember* each : {&anna, &ben}) EXPECT_TRUE(each->comesToRead({"one, more and more", "two"}));
}

TEST_F(ChatOfMeeting, GoesOnWhenAGuestHasMadeItsHistoryTooLarge) {
  ben.chat = nullptr;
  const std::string text(900'000, 'x');
  // 38 messages of 900,000 characters make 34.2 million, which is what the history holds when she
  // reconnects. Her question has to go out all the same, hence the long limit.
  for (int i = 0; i < 38; ++i) server.act("member/say", {{"user", "Mira Holm"}, {"text", text}});
  cutOffAnna(1);
  anna.say("my question");
  EXPECT_TRUE(waitFor([&] { return !anna.find("my question")->pending; }, 60s));
}

TEST_F(ChatOfMeeting, TakesFramesWithoutAnId) {
  const auto tell = [&](ValueMap frame) {
    // Goes straight to those who listen to the topic and is not stored, so such a message is
    // missing from the history.
    server.act("realtime/publish", {{"destination", "/topic/meeting/stand-up/chat"}, {"body", std::move(frame)}});
  };
  ben.say("one");
  ASSERT_TRUE(anna.comesToRead({"one"}));
  tell({{"senderChatId", ben.id()}, {"content", "two"}});
  ASSERT_TRUE(anna.comesToRead({"one", "two"}));
  EXPECT_EQ(anna.chat->state().latestUnread->content, "two");
  ben.say("three");
  ASSERT_TRUE(anna.comesToRead({"one", "two", "three"}));
  // On reconnecting, what the history brings is merged into the list. "two" is not in it and has
  // no id, but must not vanish.
  cutOffAnna(0.2);
  ben.say("four");
  ASSERT_TRUE(anna.comesToRead({"one", "two", "three", "four"})) << "the history doesn't have it";

  // After this event the list is replaced by the history instead of merged with it, so "two" goes.
  tell({{"messageType", "SYSTEM"}, {"eventType", "MEETING_STARTED"}});
  EXPECT_TRUE(anna.comesToRead({"one", "three", "four"})) << "only what the history has";
}

TEST_F(ChatOfMeeting, GoesOnWhereItsWriterHasLeft) {
  const TempFolder folder;
  const std::string picture = folder / "a.png";
  std::ofstream(picture) << "picture";
  const auto comesBack = [&] {
    // The old notifier has to be gone before the next is made, so that what it leaves can be
    // picked up. A single assignment would build the new one first.
    anna.chat = nullptr;
    anna.chat = std::make_shared<ChatNotifier>("stand-up",
                                               ChatDependencies{anna.room, anna.channel, anna.device.client, nullptr});
  };
  anna.say("first");
  ASSERT_TRUE(ben.comesToRead({"first"}));
  cutOffAnna(1);
  anna.say("second");
  anna.chat->open(ben.id());
  anna.chat->write("look");
  const auto sending = start(anna.chat->sendFiles({picture}));
  // Written while the file is still being sent with "look". Leaving now breaks that off, and both
  // texts come back as one draft, joined by a line break.
  anna.chat->write("half a sen");
  comesBack();
  EXPECT_EQ(anna.chat->state().draftFor(ben.id()), ChatDraft{.text = "look\nhalf a sen"});
  EXPECT_TRUE(ben.comesToRead({"first", "second"}));
  EXPECT_TRUE(anna.comesToRead({"first", "second"}));
  // Coming back once more must not send "second" again.
  comesBack();
  EXPECT_TRUE(anna.comesToRead({"first", "second"}));

  // Long enough that nothing can go out before she leaves.
  cutOffAnna(60);
  anna.chat->startEdit(anna.find("first"));
  anna.chat->write("FIRST");
  EXPECT_TRUE(anna.chat->submit());
  anna.say("Anyone there?"), anna.say("Hello?");
  await(anna.chat->sendFiles({picture}));
  anna.chat->write("Then n");
  anna.chat = nullptr;
  // With the clock an hour ahead, what waited counts as too old to send. The messages, the file's
  // name and the unfinished text return as one draft instead, while the edit still goes through.
  updateServerClockOffset(std::chrono::system_clock::now() + 1h);
  comesBack();
  EXPECT_EQ(anna.chat->state().draft().text, "Anyone there?\nHello?\na.png\nThen n");
  EXPECT_EQ(anna.chat->state().failedUploads, 1);
  cutOffAnna(0);
  EXPECT_TRUE(anna.isReady());
  EXPECT_TRUE(anna.comesToRead({"FIRST", "second"}));
  // The offset isn't part of the fixture and would otherwise reach later tests.
  updateServerClockOffset(std::chrono::system_clock::now());
}

TEST_F(ChatOfMeeting, KeepsWhatIsPrivateBetweenTwo) {
  ChatMember guest(server, "zoe", true);
  ASSERT_TRUE(guest.isReady());
  std::string heard;
  // Listens to the raw topic beside the guest's chat, so a private text would be noticed even if
  // that chat didn't show it.
  const auto listening =
      guest.channel->subscribe("/topic/meeting/stand-up/chat", [&](const StompFrame& frame) { heard += frame.body; });
  ben.say("to all");
  ASSERT_TRUE(anna.comesToRead({"to all"}));
  anna.say("psst", ben.id());
  ASSERT_TRUE(ben.comesToRead({"to all", "psst"}));
  ben.chat->startReply(ben.find("psst"));
  // Answering a private message opens its conversation without a call to open.
  EXPECT_EQ(ben.chat->state().activePeer, anna.id());

  // A half-written private answer is not there under Everyone, nor what it answers.
  ben.chat->write("half a sec");
  ben.chat->open("");
  EXPECT_EQ(ben.chat->state().draft(), ChatDraft());
  ben.say("hello");
  EXPECT_EQ(ben.find("hello")->replyTo, std::nullopt);
  ben.chat->open(anna.id());
  EXPECT_EQ(ben.chat->state().draft().text, "half a sec");
  // say replaces the text of the draft, but the reply begun with it stays, so this still answers
  // "psst".
  ben.say("half a second", anna.id());
  ASSERT_TRUE(anna.comesToRead({"to all", "psst", "hello", "half a second"}));
  EXPECT_EQ(anna.find("half a second")->replyTo->content, "psst");

  EXPECT_TRUE(guest.comesToRead({"to all", "hello"}));
  EXPECT_FALSE(heard.contains("psst") || heard.contains("half a")) << heard;
  ChatMember late(server, "late", true);
  ASSERT_TRUE(late.isReady());
  EXPECT_EQ(late.reads(), (Lines{"to all", "hello"}));
}

TEST_F(ChatOfMeeting, KeepsTheTextWhenItsMessageIsDeleted) {
  anna.say("first"), anna.say("second");
  ASSERT_TRUE(anna.comesToRead({"first", "second"}));
  const std::int64_t id = *anna.find("second")->id;
  anna.chat->startReply(anna.find("first"));
  anna.chat->startEdit(anna.find("second"));
  anna.chat->write("a long new text");
  for (const std::int64_t each : {*anna.find("first")->id, id}) EXPECT_TRUE(anna.chat->deleteMessage(each));
  ASSERT_TRUE(anna.comesToRead({"(deleted)", "(deleted)"}));
  // The text outlives its message: editing ends and leaves an ordinary draft. The answered message
  // stays attached and is marked as deleted.
  EXPECT_EQ(anna.chat->state().draft().text, "a long new text");
  EXPECT_EQ(anna.chat->state().draft().editing, nullptr);
  EXPECT_TRUE(anna.chat->state().draft().replyTo->deleted);
}

TEST_F(ChatOfMeeting, CountsWhatNobodySawAndTellsWhatWasRead) {
  ben.say("private", anna.id()), ben.say("to all");
  ASSERT_TRUE(anna.comesToRead({"private", "to all"}));
  anna.say("mine");
  ASSERT_TRUE(anna.comesToRead({"private", "to all", "mine"}));
  // Ben's private message and the one to all make two; her own doesn't count.
  EXPECT_EQ(anna.chat->state().unreadCount(), 2);
  EXPECT_EQ(anna.chat->state().latestUnread->content, "to all");
  const auto seen = [&](const char* text, std::chrono::milliseconds limit = 20s) {
    return waitFor([&] { return ben.chat->state().readersOf(*ben.find(text)).size() == 1; }, limit);
  };
  {
    // The panel counts as shown for as long as this handle lives. Behind the block it is closed,
    // and the next message raises the count again.
    const auto panel = anna.chat->showPanel();
    anna.chat->markRead();
    // Everyone is the open conversation, so only "to all" is read and the private one remains.
    EXPECT_EQ(anna.chat->state().unread, (std::map<std::string, int>{{ben.id(), 1}}));
    EXPECT_FALSE(seen("private", 300ms)) << "it lies in another conversation";
    anna.chat->open(ben.id());
    anna.chat->markRead();
    EXPECT_TRUE(seen("private") && seen("to all"));
    ben.say("more", anna.id());
    ASSERT_TRUE(anna.comesToRead({"private", "to all", "mine", "more"}));
    EXPECT_EQ(anna.chat->state().unreadCount(), 0) << "it came before her eyes";
  }
  ben.say("again", anna.id());
  EXPECT_TRUE(waitFor([&] { return anna.chat->state().unreadFor(ben.id()) == 1; }));

  cutOffAnna(0.5);
  anna.chat->markRead();  // can't be told now
  // The mark made without a channel has to be kept and told after the reconnection.
  EXPECT_TRUE(waitFor([&] { return ben.chat->state().readersOf(*ben.find("again")).size() == 1; }));
}

TEST_F(ChatOfMeeting, SendsFilesWithWhatWasWrittenWhenTheyWereChosen) {
  const TempFolder folder;
  const std::string picture = folder / "a.png", missing = folder / "b.pdf";
  std::ofstream(picture) << "picture";
  anna.chat->open(ben.id());
  anna.chat->write("look");
  // The text and the conversation are taken at the call: "look" goes to Ben although "next" is
  // written and Everyone opened meanwhile. The missing file fails alone and doesn't hold up the
  // picture.
  const auto sending = start(anna.chat->sendFiles({picture, missing}));
  anna.chat->write("next");
  anna.chat->open("");
  await(sending);
  ASSERT_TRUE(ben.comesToRead({"look"}));
  EXPECT_EQ(ben.find("look")->recipientChatId, ben.id());
  EXPECT_EQ(ben.find("look")->contentType, "IMAGE");
  EXPECT_EQ(ben.find("look")->attachments.at(0).fileName, "a.png");
  EXPECT_EQ(anna.chat->state().failedUploads, 1);
  EXPECT_EQ(anna.chat->state().draftFor(ben.id()), ChatDraft{.text = "next"});

  // If none can be sent, the text is there again.
  anna.chat->write("see here");
  await(start(anna.chat->sendFiles({missing})));
  EXPECT_EQ(anna.chat->state().draft(), ChatDraft{.text = "see here"});

  // Nor does it go out with a file that is dropped where nobody sees it.
  await(start(anna.chat->sendFiles({picture}, true)));
  // The file goes out with an empty text, so "see here" stays in the draft.
  ASSERT_TRUE(ben.comesToRead({"look", ""}));
  EXPECT_EQ(anna.chat->state().draft(), ChatDraft{.text = "see here"});

  // What is pasted waits for Enter, and can be taken back.
  anna.chat->paste({missing, picture});
  anna.chat->takeBack(missing);
  EXPECT_EQ(anna.chat->state().draft(), (ChatDraft{.text = "see here", .pasted = {picture}}));
  // Without any text, the pasted picture alone is enough to submit.
  anna.chat->write("");
  EXPECT_TRUE(anna.chat->submit());
  ASSERT_TRUE(ben.comesToRead({"look", "", ""}));
  EXPECT_EQ(ben.chat->state().messages.back()->attachments.size(), 1);
  EXPECT_EQ(anna.chat->state().draft(), ChatDraft());

  // Her own message may still lack an id, and a deletion can't be asked for without one.
  ASSERT_TRUE(waitFor([&] { return anna.find("look")->id.has_value(); }));
  ASSERT_TRUE(anna.chat->deleteMessage(*anna.find("look")->id));
  ASSERT_TRUE(ben.comesToRead({"(deleted)", "", ""}));
  EXPECT_TRUE(ben.chat->state().messages.front()->attachments.empty());
}

/// In bytes, as the system counts it: "VmRSS" now, "VmHWM" at its highest.
std::int64_t memory(const std::string& which) {
  std::ifstream status("/proc/self/status");
  // Behind the name and its colon, stoll skips the white space and stops at the unit, which is kB:
  // "VmRSS: 2048 kB" gives 2,097,152. Without such a row the result is 0.
  for (std::string line; std::getline(status, line);)
    if (line.starts_with(which)) return 1024 * std::stoll(line.substr(which.size() + 1));
  return 0;
}

TEST_F(ChatOfMeeting, SendsAFilmWithoutHoldingIt) {
  const TempFolder folder;
  const std::string film = folder / "film.mp4";
  std::ofstream(film) << "film";
  const std::int64_t size = 50'000'000;
  // Sets the length without writing the content, so the test itself needs no 50 million bytes of
  // memory.
  std::filesystem::resize_file(film, size);
  std::ofstream("/proc/self/clear_refs") << 5;  // the highest begins anew
  const std::int64_t before = memory("VmRSS");
  await(start(anna.chat->sendFiles({film})));
  // Holding the whole film would add 50 million bytes, twice what is allowed here.
  EXPECT_LT(memory("VmHWM") - before, size / 2);
  ASSERT_TRUE(ben.comesToRead({""}));
  EXPECT_EQ(ben.chat->state().messages.back()->attachments.at(0).sizeBytes, size);
}

TEST_F(ChatOfMeeting, HasEverythingForWhoJoinsLate) {
  server.act("fill", {{"messages", 450}});
  ChatMember late(server, "late", true);
  EXPECT_TRUE(waitFor([&] { return late.chat->state().messages.size() >= 450; }));
  // However the history arrives, it has to be put together by ascending id. A message without an
  // id must not be among them, as each is dereferenced.
  EXPECT_TRUE(
      std::ranges::is_sorted(late.chat->state().messages, {}, [](const auto& message) { return *message->id; }));
}

}  // namespace
}  // namespace app
