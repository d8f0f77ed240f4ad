/*
 * Exercises how StateNotifier tells its listeners of changes and how Provider shares notifiers,
 * either by key while somebody holds one or kept until releaseKept.
 */
#include "support/await.h"
#include "toolkit/state/provider.h"

using namespace app;

namespace {

struct Counter : StateNotifier<int> {
  explicit Counter(int start = 0) : StateNotifier(start) {}
  void add(int number) { set(state() + number); }
};

TEST(StateNotifier, TellsOnlyOfChangesAndListenersMayEndEachOther) {
  Counter counter;
  std::string heard;
  Subscription second;
  auto first = counter.listen([&](int value) {
    heard += "first " + std::to_string(value) + " ";
    // Runs while the change is being told, before the second listener's turn, which must then be
    // skipped.
    second = {};
  });
  second = counter.listen([&](int) { heard += "second "; });
  counter.add(0);
  counter.add(1);
  EXPECT_EQ(heard, "first 1 ");
}

TEST(StateNotifier, OutlivesAListenerThatDropsItsLastUser) {
  auto counter = std::make_shared<Counter>();
  const std::weak_ptr<Counter> alive = counter;
  auto subscription = counter->listen([&](int) { counter.reset(); });
  // The listener drops the only strong pointer in the midst of add, so the rest goes by this
  // reference.
  Counter& inUse = *counter;
  inUse.add(1);
  EXPECT_EQ(inUse.state(), 1);  // the code that changed it may go on
  EXPECT_TRUE(waitFor([&] { return alive.expired(); }));
}

struct LetterCounter : Counter {
  explicit LetterCounter(const std::string& word) : Counter(int(word.size())) {}
};

TEST(Provider, SharesByKeyForAsLongAsSomebodyHoldsIt) {
  Provider<LetterCounter, std::string> whileUsed;
  auto one = whileUsed("one");
  EXPECT_EQ(one, whileUsed("one"));
  EXPECT_NE(one, whileUsed("two"));
  one->add(1);
  one.reset();
  // The word gives 3, while the instance that was dropped had reached 4.
  EXPECT_EQ(whileUsed("one")->state(), 3);  // made anew

  Provider<Counter> always{Keep::always};
  always()->add(5);
  EXPECT_EQ(always()->state(), 5);
  {
    auto replaced = always.replace([] { return std::make_shared<Counter>(40); });
    EXPECT_EQ(always()->state(), 40);
  }
  // The replacement ends with its handle, and a new counter starts at 0, not at the earlier 5.
  EXPECT_EQ(always()->state(), 0);
  always()->add(1);
  releaseKept();
  EXPECT_EQ(always()->state(), 0);
}

}  // namespace
