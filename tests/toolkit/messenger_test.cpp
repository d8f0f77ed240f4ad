/*
 * Checks that a call on a channel is answered by the handler registered for it, with a value or an
 * error, and with kNotImplemented before there is a handler and after it has ended.
 */
#include "toolkit/channel/messenger.h"

#include "support/await.h"

using namespace app;
using namespace std::chrono_literals;

TEST(Messenger, AnswersByChannelUntilItsHandlerEnds) {
  Messenger messenger;
  const auto call = [&](const char* method, Value value = {}) {
    return await(messenger.call("echo", method, std::move(value)));
  };
  EXPECT_EQ(call("say").error().code, kNotImplemented);
  auto handler = messenger.handle("echo", [](std::string method, Value value) -> Task<MethodReply> {
    co_await sleepFor(1ms);
    if (method != "say") co_return std::unexpected(MethodError{"odd", method});
    co_return value;
  });
  EXPECT_EQ(*call("say", ValueMap{{"text", "hello"}})->get<std::string>("text"), "hello");
  EXPECT_EQ(call("shout").error().code, "odd");
  // Overwriting the handle ends the registration, so the same call is refused again.
  handler = {};
  EXPECT_EQ(call("say").error().code, kNotImplemented);
}
