#include "toolkit/async/task.h"

#include <gtest/gtest.h>

#include "toolkit/channel/messenger.h"

using namespace app;
using namespace std::chrono_literals;

namespace {

/// Runs the main loop until the task has ended.
void run(Task<void> task) {
  bool done = false;
  auto whole = [&]() -> Task<void> {
    co_await task;
    done = true;
  };
  auto running = whole();
  spawn(std::move(running));
  while (!done) g_main_context_iteration(nullptr, TRUE);
}

TEST(Messenger, AnswersByChannelUntilItsHandlerEnds) {
  Messenger messenger;
  auto test = [&]() -> Task<void> {
    const auto nobody = co_await messenger.call("echo", "say", 1);
    EXPECT_EQ(nobody.error().code, kNotImplemented);
    auto handler = messenger.handle("echo", [](std::string method, Value value) -> Task<MethodReply> {
      co_await sleepFor(1ms);
      if (method != "say") co_return std::unexpected(MethodError{"odd", method});
      co_return value;
    });
    const auto echo = co_await messenger.call("echo", "say", ValueMap{{"text", "hello"}});
    EXPECT_EQ(*echo->get<std::string>("text"), "hello");
    EXPECT_EQ((co_await messenger.call("echo", "shout")).error().code, "odd");
    handler = {};
    EXPECT_EQ((co_await messenger.call("echo", "say")).error().code, kNotImplemented);
  };
  auto task = test();
  run(std::move(task));
}

}  // namespace

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  return RUN_ALL_TESTS();
}
