/*
 * Tests coroutine tasks and the helpers around them: futures answered through completers, time
 * limits, timers, queued work, tokens that lapse and background threads. Many cases start
 * something, drop an owner or answer late, and then let await or waitFor hold the test until the
 * outcome is there. The order of steps is read from a string that coroutines and callbacks append
 * to by reference, so it is declared before whatever writes to it.
 */
#include <thread>

#include "support/await.h"
#include "toolkit/async/backlog.h"
#include "toolkit/async/latest.h"

using namespace app;
using namespace std::chrono_literals;

namespace {

/// Notes how far its coroutines came.
struct Worker : Lifetime, std::enable_shared_from_this<Worker> {
  explicit Worker(std::string& steps) : steps(steps) {}
  Task<void> load() {
    steps += "load ";
    co_await sleepFor(5ms);
    steps += "loaded ";
  }
  Task<void> outer() {
    // Declared before the first wait, so it lies in the coroutine's frame when that is destroyed.
    // It has its own reference to the string because the worker is already gone when the
    // destructor runs.
    const struct Guard {
      std::string& steps;
      ~Guard() { steps += "cleaned "; }
    } guard{steps};
    co_await load();
    steps += "done ";
  }
  Task<void> mustFinish() {
    // This copy lives in the coroutine's frame and keeps the worker until the frame ends, so the
    // last step may still use the member.
    auto self = shared_from_this();
    co_await sleepFor(5ms);
    steps += "finished ";
  }
  std::string& steps;
};

TEST(Task, EndsWithItsOwnerAtTheNextWaitAndCleansUp) {
  std::string steps;
  auto worker = std::make_shared<Worker>(steps);
  spawn(worker->outer());
  // By now the coroutine has run up to the sleep in load(). The expected text therefore has "load
  // " but neither "loaded " nor "done ".
  worker.reset();
  EXPECT_TRUE(waitFor([&] { return steps == "load cleaned "; })) << steps;
}

TEST(Task, EndsTheCallerThatWaitsForAnOwnerThatIsGone) {
  std::string steps;
  auto worker = std::make_unique<Worker>(steps);
  // Parameters are kept in a coroutine's frame, while captures stay in the lambda object, which
  // may go earlier. This caller has no owner itself: what ends it is the load() it waits for.
  auto caller = [](Worker& worker, std::string& steps) -> Task<void> {
    co_await worker.load();
    steps += "went on";
  };
  auto whole = start(caller(*worker, steps));
  worker.reset();
  EXPECT_THROW(await(whole), Cancelled);
  EXPECT_EQ(steps, "load ");
}

TEST(Task, FinishesWhenItHoldsItsOwner) {
  std::string steps;
  auto worker = std::make_shared<Worker>(steps);
  std::weak_ptr<Worker> alive = worker;
  spawn(worker->mustFinish());
  worker.reset();
  EXPECT_TRUE(waitFor([&] { return steps == "finished "; }));
  EXPECT_TRUE(alive.expired());
}

TEST(Task, LogsUnhandledErrorsAndKeepsRunning) {
  // Static, so that the handler can name it without a capture; a lambda with captures doesn't
  // convert to the C function pointer that GLib takes.
  static std::string log;
  g_log_set_default_handler([](const char*, GLogLevelFlags, const char* text, gpointer) { log += text; }, nullptr);
  auto failing = []() -> Task<void> {
    co_await sleepFor(1ms);
    throw std::runtime_error("no route");
  };
  spawn(failing());
  EXPECT_TRUE(waitFor([&] { return log.contains("no route"); }));
  // The handler holds for the whole process, so later tests would go on writing into this log.
  g_log_set_default_handler(g_log_default_handler, nullptr);
}

TEST(Completer, AnswersFromAnotherThreadOnTheMainThreadAndOnlyOnce) {
  const Completer<std::string> done;
  auto wait = [](Future<std::string> future, std::thread::id& resumed) -> Task<std::string> {
    std::string value = co_await future;
    resumed = std::this_thread::get_id();
    co_return value;
  };
  // The thread gets a copy of the completer, and what the copy answers reaches the futures of the
  // original.
  std::thread other([done] {
    std::this_thread::sleep_for(5ms);
    done.complete("first");
    done.complete("second");
  });
  std::thread::id resumed;
  EXPECT_EQ(await(wait(done.future(), resumed)), "first");
  EXPECT_EQ(resumed, std::this_thread::get_id());
  other.join();
  EXPECT_EQ(await(wait(done.future(), resumed)), "first");  // also for those who come late
}

TEST(Completer, EndsWhoeverWaitsWhenNobodyIsLeftToAnswer) {
  auto forgotten = std::make_unique<Completer<int>>();
  auto future = forgotten->future();
  // The join makes sure that the last completer is gone before anybody waits.
  std::thread([&] { forgotten.reset(); }).join();
  EXPECT_THROW(await(future), Cancelled);
}

TEST(Future, ServesEveryoneWhoJoins) {
  int loads = 0, answers = 0;
  auto load = [](int& loads) -> Task<int> {
    co_await sleepFor(2ms);
    co_return ++loads;
  };
  const auto shared = start(load(loads));
  auto join = [](Future<int> future, int& answers) -> Task<void> { answers += co_await future; };
  // The single load yields 1 for all three, which adds up to 3. A load for each of them would
  // yield 1, 2 and 3, hence 6.
  for (int i = 0; i < 3; ++i) spawn(join(shared, answers));
  EXPECT_TRUE(waitFor([&] { return answers == 3; }));
  EXPECT_EQ(loads, 1);
}

TEST(Future, GivesALargeResultAwayWhereNobodyElseMayWantIt) {
  auto placeOf = [](Future<std::string> future) -> Task<const void*> {
    const std::string received = co_await std::move(future);
    co_return received.data();
  };
  for (const bool isAlone : {true, false}) {
    // Too long for the buffer inside a string object, so the text lies on the heap: a move keeps
    // its address, a copy gets another one.
    std::string large(1000, 'x');
    const void* const place = large.data();
    std::optional<Completer<std::string>> done(std::in_place);
    auto future = done->future();
    done->complete(std::move(large));
    // Without the completer nobody can ask for a further future, so the result may be moved out.
    // Otherwise it has to be copied, for someone may still come.
    if (isAlone) done.reset();
    EXPECT_EQ(await(placeOf(std::move(future))) == place, isAlone);
  }
}

TEST(Within, GivesUpOnSlowTasksAndPassesResultsAndErrorsOn) {
  auto slow = [](std::chrono::milliseconds time) -> Task<int> {
    co_await sleepFor(time);
    co_return 7;
  };
  auto failing = []() -> Task<void> {
    co_await sleepFor(1ms);
    throw std::runtime_error("refused");
  };
  EXPECT_EQ(await(within(20s, slow(1ms))), 7);
  // Running out of time gives an empty optional instead of an exception, which tells it from a
  // task that failed.
  EXPECT_EQ(await(within(1ms, slow(2s))), std::nullopt);
  EXPECT_THROW(await(within(20s, failing())), std::runtime_error);
}

TEST(Timer, RunsOnceUnlessStartedAnewOrGone) {
  std::string calls;
  Timer timer;
  timer.start(1ms, [&] { calls += "dropped "; });
  // Takes the place of the call above, which is still pending.
  timer.start(3ms, [&] {
    calls += "once ";
    timer.start(1ms, [&] { calls += "again "; });  // anew from within
  });
  {
    Timer gone;
    // Due before "once ", so if it outlived its timer it would show up in the text compared below.
    gone.start(1ms, [&] { calls += "gone "; });
  }
  EXPECT_TRUE(waitFor([&] { return calls == "once again "; })) << calls;
  EXPECT_FALSE(timer.running());
}

TEST(Backlog, LetsOthersHaveTheirTurnInAFloodAndKeepsTheOrder) {
  std::string done;
  auto backlog = std::make_unique<Backlog>();
  for (const char piece : {'a', 'b', 'c', 'd'}) {
    backlog->add([&, piece] {
      // Long enough to use up a turn: the first piece runs within add(), the others have to wait.
      g_usleep(70'000);
      done += piece;
      // Destroys the backlog from within a piece that it is running. The piece "d" is still queued
      // then and is dropped with it.
      if (piece == 'c') backlog.reset();
    });
  }
  EXPECT_EQ(done, "a");
  Timer click;
  click.start(0ms, [&] { done += '!'; });
  EXPECT_TRUE(waitFor([&] { return !backlog; }));
  EXPECT_EQ(done, "a!bc");
}

TEST(Latest, CountsAloneAndOnlyUntilItIsDroppedOrGone) {
  std::optional<Latest> answers(std::in_place);
  const auto first = answers->next();
  // Asking for the current token begins no new round, so the first one still counts.
  EXPECT_TRUE(first() && answers->current()());
  const auto second = answers->next();
  EXPECT_TRUE(second() && !first());
  answers->drop();
  EXPECT_FALSE(second());
  // Dropping ends the tokens handed out so far, but one asked for afterwards counts again.
  const auto part = answers->current();
  EXPECT_TRUE(part());
  answers.reset();
  EXPECT_FALSE(part());
}

TEST(InBackground, WorksOffTheMainThreadAndHandsErrorsBack) {
  EXPECT_NE(await(inBackground([] { return std::this_thread::get_id(); })), std::this_thread::get_id());
  EXPECT_THROW(await(inBackground([] { throw std::runtime_error("no"); })), std::runtime_error);
}

}  // namespace
