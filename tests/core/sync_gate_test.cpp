/*
 * Tests a gate that lets many callers share one fetch and remembers for a while that the answer is
 * fresh. The fetch hangs until the test answers it, so callers can be made to wait together, and a
 * counter tells how often the server was really asked.
 */
#include "core/utils/sync_gate.h"

#include "support/await.h"
#include "support/clocks.h"

using namespace std::chrono_literals;

namespace app {
namespace {

// Each call counts itself before it waits. Once the answer is complete, later calls return at
// once.
struct Fetching {
  int asked = 0;
  Completer<void> answer;
  Task<void> fetch() {
    ++asked;
    co_await answer.future();
  }
};

TEST(SyncGate, AsksOnceForAllWhoWaitAndAgainWhenForced) {
  SyncGate gate(30s);
  Fetching server;
  const auto fetch = [&] { return server.fetch(); };
  const auto one = start(gate.run(fetch)), other = start(gate.run(fetch));
  EXPECT_EQ(server.asked, 1);
  // Can't share the running fetch, whose answer may be out of date already, so it leads to a
  // second one.
  const auto forced = start(gate.run(fetch, true));  // something has changed since it asked
  server.answer.complete();
  await(one);
  await(other);
  await(forced);
  EXPECT_EQ(server.asked, 2);

  await(gate.run(fetch));
  EXPECT_EQ(server.asked, 2) << "it was fresh";
  await(gate.run(fetch, true));
  EXPECT_EQ(server.asked, 3);
  EXPECT_FALSE(gate.isStale());
  // Far beyond the 30 seconds of the gate. The value is shared with other tests and has to go back
  // to 0.
  timeAsleep += 3600;
  EXPECT_TRUE(gate.isStale());
  timeAsleep = 0;
}

TEST(SyncGate, AFailureReachesAllWhoWaitAndCountsAsAnAnswer) {
  SyncGate gate(30s);
  Fetching server;
  const auto fetch = [&] { return server.fetch(); };
  const auto one = start(gate.run(fetch)), other = start(gate.run(fetch));
  server.answer.fail(std::runtime_error("no network"));
  EXPECT_THROW(await(one), std::runtime_error);
  EXPECT_THROW(await(other), std::runtime_error);
  // A failure keeps the gate closed like a success, so callers don't ask again at once.
  EXPECT_FALSE(gate.isStale());
}

TEST(SyncGate, OpensAgainAfterAFetchThatWasGivenUp) {
  SyncGate gate(30s);
  Fetching server;
  const auto fetch = [&] { return server.fetch(); };
  const auto one = start(gate.run(fetch)), other = start(gate.run(fetch));
  // Replacing the completer destroys the one being waited for, which cancels the waiters. Unlike a
  // failure this is no answer, so the next call asks again.
  server.answer = {};  // whoever was to answer is gone
  EXPECT_THROW(await(one), Cancelled);
  EXPECT_THROW(await(other), Cancelled);
  const auto next = start(gate.run(fetch));
  server.answer.complete();
  await(next);
  EXPECT_EQ(server.asked, 2);
}

}  // namespace
}  // namespace app
